// What an earlier run has written is read again: data/parameters.bin holds an envelope of each
// class, and is never made anew.

#include "engine/parameters/CropParams.h"
#include "engine/parameters/MotionParams.h"
#include "engine/parameters/NumberEnvelope.h"
#include "platform/base/File.h"

#include <gtest/gtest.h>

using namespace OrvanAV;

namespace {

template<class V>
std::unique_ptr<CEnvelope<V>> Read(CArchive& archive) {
    CEnvelope<V>* envelope = nullptr;
    archive >> envelope;
    return std::unique_ptr<CEnvelope<V>>(envelope);
}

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
