// Files that are played in the place of what the film describes. The red of a pixel is the number of its frame.

#include "engine/mining/ProxyManager.h"
#include "engine/playback/PreviewFileFinder.h"
#include "engine/playback/PreviewFileManager.h"
#include "engine/video/tests/MemoryEngine.h"
#include "engine/video/tests/Scene.h"
#include "platform/base/File.h"
#include "platform/base/Path.h"
#include "platform/common/FileName.h"

#include <fstream>
#include <gtest/gtest.h>
#include <unistd.h>

using namespace OrvanAV;

namespace {

class Substitutes : public testing::Test {
protected:
    int GetRed(const Rec::CRecList& film, int frame) {
        return std::as_const(*RenderFrame(engine, film, engine.format, frame)->GetBitmap()).GetBits(CPoint(9, 9))[2];
    }
    MemoryEngine engine{CSize(64, 48)};
};

} // namespace

TEST_F(Substitutes, APreviewFileServesItsClipWhereverThatStands) {
    Rec::AV::Video::CRecTree film;
    Place(film, 0, u"a", 0, 0, 2);
    Place(film, 2, u"b", 0, 0, 2);
    Place(film, 6, u"a", 0, 0, 2);
    Place(film, 8.02, u"a", 0, 0, 2); // between two frames
    // The file begins within the first clip and ends within the second.
    HashedFilm hashed(*film.GetRecList(), engine.format);
    const CTRange rendered(FrameStart(10, 25), FrameStart(60, 25));
    const Kernel::CPtr<CPreviewFile> file(new CPreviewFile(25, rendered, hashed.GetStretches(rendered)));
    std::ofstream("rendered.prv");
    file->SetPath(u"rendered.prv");
    CPreviewFileManager files;
    files.Add(file);

    PreviewFileFinder finder(*film.GetRecList(), engine.format);
    const std::pair<int, int> cases[] = {{7, -1},  {10, 0},   {49, 39}, {50, 40},  {59, 49},
                                         {60, -1}, {159, -1}, {160, 0}, {199, 39}, {210, -1}};
    for (const auto& [frame, inFile] : cases) {
        const Kernel::CPtr<Rec::CRecList> substitute = finder.Find(frame, files, Interlace_None);
        EXPECT_EQ(substitute ? GetRed(*substitute, frame) : -1, inFile) << frame;
    }
    CVideoStreamInfo other = engine.format;
    other.GetDIBFormat().SetFrameSize({32, 24});
    EXPECT_FALSE(PreviewFileFinder(*film.GetRecList(), other).Find(10, files, Interlace_None))
        << "it has other pictures";
}

TEST_F(Substitutes, AProxyFollowsItsMedia) {
    std::ofstream("large");
    std::ofstream("proxy");
    CFileStatus source;
    CFile::GetStatus(u"large", source);
    engine.format.SetFileVersion(FileVersion(source));
    engine.AddFile(u"proxy", [](int, int) { return 0xC80000; });
    CProxyManager::FileTime time = CProxyManager::GetTime(u"large");
    CProxyManager::Instance().Add({u"large", 0}, time, {u"proxy", 0});
    Rec::AV::Video::CRecTree film;
    Place(film, 0, u"large", 0, 0, 2);
    EXPECT_EQ(GetRed(*film.GetRecList(), 7), 200);
    engine.format.GetDIBFormat().SetPixelFormat(PixelFormat::Bgra32);
    EXPECT_EQ(GetRed(*film.GetRecList(), 7), 7) << "the copy lacks its transparency";
    engine.format.GetDIBFormat().SetPixelFormat(PixelFormat::Bgr32);
    EXPECT_TRUE(CProxyManager::Instance().OnSourcePathChanged(u"large", u"/elsewhere/large"));
    EXPECT_EQ(GetRed(*film.GetRecList(), 7), 7);
    CProxyManager::Instance().OnSourcePathChanged(u"/elsewhere/large", u"large");
    engine.format.SetFileVersion(
        {FILETIME::FromValue(source.m_mtime.Value() - 100'000'000), 0}); // an older film in its place
    EXPECT_EQ(GetRed(*film.GetRecList(), 7), 7);
    engine.format.SetFileVersion(FileVersion(source));
    CProxyManager::Instance().Add({u"large", 0}, time - std::chrono::seconds(10), {u"proxy", 0});
    EXPECT_EQ(GetRed(*film.GetRecList(), 7), 7) << "the copy was begun before the film was complete";
}

TEST_F(Substitutes, AProxyIsKnownAgainWhenItsDiskHasBeenMissingForARun) {
    std::filesystem::create_directory("disk");
    std::ofstream("disk/proxy");
    std::ofstream("recording");
    CFileStatus source;
    CFile::GetStatus(u"recording", source);
    {
        CProxyManager run;
        run.Load(u"list");
        run.Add({u"recording", 0}, CProxyManager::GetTime(u"recording"), {u"disk/proxy", 0});
    }
    std::filesystem::rename("disk", "unplugged");
    {
        CProxyManager run;
        run.Load(u"list");
        run.EnableProxy(u"another", false); // writes the list
    }
    std::filesystem::rename("unplugged", "disk");
    CProxyManager run;
    run.Load(u"list");
    CProxyManager::Stream proxy;
    EXPECT_TRUE(run.LookUp({u"recording", 0}, true, source.m_mtime, proxy));
    EXPECT_EQ(proxy.path, u"disk/proxy");
    std::filesystem::remove_all("disk");
}

TEST_F(Substitutes, AProxyStaysWhileItsRecordingMayComeBack) {
    const std::filesystem::path card = "/dev/shm/card-" + std::to_string(getpid());
    const struct {
        std::filesystem::path folder;
        bool isDeleted;
    } recordings[] = {
        {"proxies", true},
        {"mount", false}, // it is empty: perhaps a disk was there
        {card, false},    // perhaps of another one, which has a folder of that name, too
    };
    std::filesystem::create_directory(card);
    std::ofstream(card / "other");
    CProxyManager manager;
    manager.SetFolder(FullPath(u"proxies"));
    for (const auto& [folder, isDeleted] : recordings) {
        std::filesystem::create_directory(folder);
        std::ofstream(folder / "film") << "film";
        const CString film = FullPath(FromNative((folder / "film").native())),
                      proxy = manager.GetNewProxyFileName(film);
        std::ofstream(ToNative(proxy)) << "proxy";
        manager.Add({film, 0}, CProxyManager::GetTime(film), {proxy, 0});
        std::filesystem::remove(folder / "film");
        manager.DeleteUnused();
        EXPECT_EQ(OCFileName::Exists(proxy), !isDeleted) << folder;
    }
    for (const auto& [folder, isDeleted] : recordings) {
        std::filesystem::remove_all(folder);
    }
}
