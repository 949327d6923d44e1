#include "engine/capture/CaptureManager.h"

#include "engine/servers/ShotDetector.h"
#include "platform/media/MediaFile.h"
#include "platform/media/tests/SoundServer.h"

#include <csignal>
#include <gtest/gtest.h>
#include <sys/resource.h>

namespace OrvanAV {
namespace {

// A person who records with the camera and the microphone of the tests.
class CaptureManagerTest : public testing::Test, private WindowProcedure {
protected:
    static void SetUpTestSuite() {
        const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe");
        setenv("GST_PLUGIN_PATH", (program.parent_path() / "test-devices").c_str(), 1);
        setenv("GST_REGISTRY", "registry.bin", 1);
        soundServer = new SoundServer(SoundServer::Microphones);
        CShotDetector::Instance().Initialise(CString::FromUtf8((std::filesystem::current_path() / "shots").string()));
    }
    ~CaptureManagerTest() override { RemoveWindow(m_window); }

    LRESULT WindowMessage(HWND, UINT message, WPARAM wParam, LPARAM lParam) override {
        m_messages.push_back({message, wParam, lParam});
        return 0;
    }
    void WaitFor(UINT message) {
        const auto isThere = [=](const Told& one) { return one.message == message; };
        for (int i = 0; i < 6'000 && std::ranges::none_of(m_messages, isThere); ++i) {
            Sleep(10);
            DispatchWaitingMessages();
        }
        ASSERT_TRUE(std::ranges::any_of(m_messages, isThere)) << message;
    }

    void WaitForDevices() {
        for (int i = 0; i < 6'000 && !m_manager.GetCapturer().IsRunning(); ++i) {
            Sleep(10);
        }
    }

    static inline SoundServer* soundServer = nullptr;

    struct Told {
        UINT message;
        WPARAM wParam;
        LPARAM lParam;
    };
    std::vector<Told> m_messages;
    const HWND m_window = AddWindow(*this);
    CCaptureManager m_manager{m_window};
};

double GetShortestStream(const CString& path) { // seconds
    MediaFileFacts facts;
    CString reason;
    return ReadMediaFile(path, false, facts, reason) && !facts.streams.empty()
               ? std::ranges::min(facts.streams, {}, &MediaStreamFacts::duration).duration
               : 0;
}

TEST_F(CaptureManagerTest, RecordsEachTypeOfFile) {
    constexpr struct {
        CExportOptions::FileType type;
        const char16_t* file;
        bool hasPictures;
    } Cases[] = {{CExportOptions::Wav, u"recorded.wav", false},
                 {CExportOptions::WindowsMediaVideo, u"recorded.wmv", true},
                 {CExportOptions::Avi, u"recorded.avi", true}};
    WaitFor(WM_CAPTURE_DEVICE_CHANGE);
    for (const auto& [type, file, hasPictures] : Cases) {
        CaptureSettings settings{.microphone = m_manager.GetDevices(CaptureKind::Microphone).front().name};
        if (hasPictures) {
            settings.camera = m_manager.GetDevices(CaptureKind::Camera).front().name;
            settings.picture = {{640, 480}, 30};
        }
        ASSERT_TRUE(m_manager.Open(settings)) << m_manager.GetReason().ToUtf8();
        WaitForDevices();
        m_messages.clear();
        ASSERT_TRUE(m_manager.GetReady(type, file)) << m_manager.GetReason().ToUtf8();
        const DWORD start = GetTickCount();
        m_manager.Record();
        const CString crashed = CString(u"crashed-") + file; // what a crash would leave
        double kept = 0;
        for (int i = 0; i < 600 && kept <= 0.5; ++i) {
            Sleep(100);
            std::error_code hasGrown; // meanwhile; the next time it succeeds
            std::filesystem::copy_file(CString(file).ToUtf8(), crashed.ToUtf8(),
                                       std::filesystem::copy_options::overwrite_existing, hasGrown);
            kept = GetShortestStream(crashed);
        }
        EXPECT_GT(kept, 0.5) << type;
        const double length = (GetTickCount() - start) / 1'000.0;
        m_manager.Stop();
        WaitFor(WM_CAPTURE_STOPPED);
        EXPECT_EQ(m_messages.back().wParam, 0u) << m_manager.GetReason().ToUtf8();
        EXPECT_EQ(m_messages.back().lParam, 0);
        EXPECT_EQ(m_manager.GetState(), CCaptureManager::Stopped);

        MediaFileFacts facts;
        CString reason;
        ASSERT_TRUE(ReadMediaFile(file, false, facts, reason)) << reason.ToUtf8();
        ASSERT_EQ(facts.streams.size(), hasPictures ? 2u : 1u);
        if (hasPictures) { // their scenes are known without looking through them
            std::vector<ShotChange> scenes;
            const int pictures = facts.streams[0].isVideo ? 0 : 1;
            EXPECT_EQ(CShotDetector::Instance().GetShots(file, pictures, scenes, false), S_OK);
            EXPECT_EQ(scenes.size(), 0u); // all is green
        }
        for (const MediaStreamFacts& stream : facts.streams) {
            EXPECT_NEAR(stream.duration, length, 0.18) << type; // sound ends with a whole block of its codec
        }
    }
}

TEST_F(CaptureManagerTest, KeepsWhatWasRecordedWhenTheMicrophoneIsPulledOut) {
    WaitFor(WM_CAPTURE_DEVICE_CHANGE);
    ASSERT_TRUE(m_manager.Open({.microphone = m_manager.GetDevices(CaptureKind::Microphone)[0].name}));
    WaitForDevices();
    ASSERT_TRUE(m_manager.GetReady(CExportOptions::Wav, u"pulled.wav"));
    m_manager.Record();
    Sleep(500);
    SoundServer::Run("pactl unload-module $(pactl list short modules | grep source_name=one | cut -f1)");
    WaitFor(WM_CAPTURE_PREVIEW_ABORT);
    WaitFor(WM_CAPTURE_STOPPED);
    EXPECT_EQ(m_manager.GetReason(), u"\"Microphone\" has been disconnected.");
    EXPECT_FALSE(m_manager.IsOpen());
    MediaFileFacts facts;
    CString reason;
    ASSERT_TRUE(ReadMediaFile(u"pulled.wav", false, facts, reason)) << reason.ToUtf8();
    EXPECT_GT(facts.streams[0].duration, 0.45);
}

TEST_F(CaptureManagerTest, FindsMicrophonesAgainWhenTheSoundServerWasAway) {
    const auto waitForMicrophone = [this](bool isThere) {
        const auto isRight = [&] {
            const auto& all = m_manager.GetDevices(CaptureKind::Microphone);
            return (!all.empty() && all[0].name.Left(10) == u"Microphone") == isThere;
        };
        for (int i = 0; i < 6'000 && !isRight(); ++i) {
            Sleep(10);
            DispatchWaitingMessages();
        }
        EXPECT_TRUE(isRight()) << isThere;
    };
    waitForMicrophone(true);
    ASSERT_TRUE(m_manager.Open({.microphone = m_manager.GetDevices(CaptureKind::Microphone)[0].name}));
    soundServer->Stop();
    waitForMicrophone(false);
    Sleep(1'500);
    soundServer->Start();
    waitForMicrophone(true);
}

TEST_F(CaptureManagerTest, KeepsWhatFitsOnTheDisk) {
    WaitFor(WM_CAPTURE_DEVICE_CHANGE);
    ASSERT_TRUE(m_manager.Open({.microphone = m_manager.GetDevices(CaptureKind::Microphone).front().name}));
    WaitForDevices();
    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    const rlimit oneSecond{192'000, before.rlim_max};
    std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &oneSecond);
    ASSERT_TRUE(m_manager.GetReady(CExportOptions::Wav, u"full.wav"));
    m_manager.Record();
    WaitFor(WM_CAPTURE_STOPPED);
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_LT(static_cast<HRESULT>(m_messages.back().wParam), 0);
    MediaFileFacts facts;
    CString reason;
    ASSERT_TRUE(ReadMediaFile(u"full.wav", false, facts, reason)) << reason.ToUtf8();
    EXPECT_GT(facts.streams[0].duration, 0.45);
}

TEST_F(CaptureManagerTest, SaysWhyAFileCannotBeWritten) {
    WaitFor(WM_CAPTURE_DEVICE_CHANGE);
    ASSERT_TRUE(m_manager.Open({.microphone = m_manager.GetDevices(CaptureKind::Microphone).front().name}));
    WaitForDevices();
    ASSERT_TRUE(m_manager.GetReady(CExportOptions::Wav, u"/nowhere/recorded.wav"));
    WaitFor(WM_CAPTURE_STOPPED);
    EXPECT_LT(static_cast<HRESULT>(m_messages.back().wParam), 0);
    EXPECT_NE(m_manager.GetReason(), u"");
    EXPECT_EQ(m_manager.GetState(), CCaptureManager::Stopped);
}

} // namespace
} // namespace OrvanAV
