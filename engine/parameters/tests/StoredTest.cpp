// What an earlier run has written is read again: data/parameters.bin holds an envelope of each
// class, and is never made anew.

#include "engine/parameters/tests/Stored.h"
#include "engine/parameters/CropParams.h"
#include "engine/parameters/MotionParams.h"
#include "engine/parameters/NumberEnvelope.h"
#include "engine/parameters/Settings.h"

#include <gtest/gtest.h>

using namespace OrvanAV;

namespace {

template<class V>
std::unique_ptr<CEnvelope<V>> Read(CArchive& archive) {
    CEnvelope<V>* envelope = nullptr;
    archive >> envelope;
    return std::unique_ptr<CEnvelope<V>>(envelope);
}

// A class as it was, and after it has got more settings.
template<class Self>
struct Glow : WithSettings<Self, CParams> {
    CParamsTarget* CreateTarget() const override { return nullptr; }
};
struct FirstGlow : Glow<FirstGlow> {
    SETTING(double, Radius, 1)
    STORED(m_Radius)
};
struct LaterGlow : Glow<LaterGlow> {
    SETTING(double, Radius, 1)
    SETTING_SINCE(11, double, Strength, 0.5)
    SWITCH_SINCE(13, Round, true)
    STORED(m_Radius, m_Strength, m_Round)
};

} // namespace

TEST(StoredParameters, AreWhatTheyWere) {
    CMotionParams motion;
    motion.SetPosX(0.25);
    motion.SetRotation(7);
    motion.SetS(O2DLtScale(0.5, 2));
    CCropParams crop;
    crop.SetMode(CCropParams::CropNormal);

    CFile file(CString::FromUtf8(TEST_DATA "/parameters.bin"), CFile::modeRead);
    CArchive archive(&file, CArchive::load);
    EXPECT_TRUE(*Kernel::CPtr<CMotionParams>(Read<CMotionParams*>(archive)->Evaluate(Seconds(2))) == motion);
    EXPECT_TRUE(*Kernel::CPtr<CCropParams>(Read<CCropParams*>(archive)->Evaluate(Seconds(2))) == crop);
    EXPECT_EQ(Read<double>(archive)->Evaluate(Seconds(1)), 0.25);
}

TEST(StoredParameters, AreReadByClassesThatHaveGotMore) {
    FirstGlow first;
    first.SetRadius(7);
    LaterGlow later, loaded;
    later.SetStrength(3);
    later.SetRound(false);
    WriteAndRead(
        [&](CArchive& archive) {
            first.Serialize(archive);
            later.Serialize(archive);
        },
        [&](CArchive& archive) {
            loaded.Serialize(archive);
            EXPECT_EQ(loaded.GetRadius(), 7);
            EXPECT_EQ(loaded.GetStrength(), 0.5);
            EXPECT_TRUE(loaded.IsRound());
            loaded.Serialize(archive);
            EXPECT_TRUE(loaded == later);
        });
}
