// Files that are played in the place of what the film describes. The red of a pixel is the number of its frame.

#include "engine/exporting/PreviewFileManager.h"
#include "engine/exporting/ProxyManager.h"
#include "engine/playback/PreviewFileFinder.h"
#include "engine/video/tests/MemoryEngine.h"
#include "engine/video/tests/Scene.h"

#include <fstream>
#include <gtest/gtest.h>

using namespace OrvanAV;

namespace {

class Substitutes : public testing::Test {
protected:
    int GetRed(const Rec::CRecList& film, int frame) {
        return std::as_const(*RenderFrame(engine, film, engine.format, frame)->GetBitmap()).GetBits(CPoint(9, 9))[2];
    }
    MemoryEngine engine{CSize(64, 48)};
};

// Has one stretch, from its start on, behind 100 other frames.
class OnePreviewFile : public CPreviewFileManager {
public:
    bool LookUp(const CTRange&, const std::vector<Segment>& segments, CString& path,
                std::int64_t& frame) const override {
        m_hash = m_hash.value_or(segments[0].hash);
        path = u"rendered";
        frame = 100 + segments[0].part.GetLeft().GetSamplesAtRate(25);
        return segments.size() == 1 && segments[0].hash == m_hash;
    }

private:
    mutable std::optional<std::uint32_t> m_hash; // the one asked for first
};

} // namespace

TEST_F(Substitutes, APreviewFileServesItsClipWhereverThatStands) {
    Rec::AV::Video::CRecTree film;
    Place(film, 0, u"a", 0, 0, 2);
    Place(film, 2, u"b", 0, 0, 2);
    Place(film, 6, u"a", 0, 0, 2);
    const PreviewFileFinder finder(*film.GetRecList(), engine.format);
    const OnePreviewFile files;
    for (const auto& [frame, inFile] : {std::pair(7, 107), {49, 149}, {50, 0}, {110, 0}, {153, 103}, {200, 0}}) {
        const Kernel::CPtr<Rec::CRecList> substitute = finder.Find(frame, files);
        EXPECT_EQ(substitute ? GetRed(*substitute, frame) : 0, inFile) << frame;
    }
}

TEST_F(Substitutes, AProxyFollowsItsMedia) {
    std::ofstream("proxy");
    engine.AddFile(u"proxy", [](int, int) { return 0xC80000; });
    CProxyManager::Instance().Register({u"large", 0}, {u"proxy", 0});
    Rec::AV::Video::CRecTree film;
    Place(film, 0, u"large", 0, 0, 2);
    EXPECT_EQ(GetRed(*film.GetRecList(), 7), 200);
    EXPECT_TRUE(CProxyManager::Instance().OnSourcePathChanged(u"large", u"/elsewhere/large"));
    EXPECT_EQ(GetRed(*film.GetRecList(), 7), 7);
}
