#pragma once

// Builds discs and images, writes them and erases discs, on a thread of its own. One task runs at a time.
//
// A task posts CProgressInfo::Message to its window: how far it is, and at the end whether it is done or has failed.
// After AbortOperation it has always failed.
//
// Called on the user-interface thread. What asks a drive waits for the answer, which for a new disc can take 20
// seconds; meanwhile messages sent by other threads are let through.

#include "platform/discs/DiscProject.h"

#include <memory>

namespace OrvanBurnAS {

// lParam of the message. Who receives it deletes it: see TakeProgress.
struct CProgressInfo {
    static constexpr UINT Message = 0x500;
    enum Type { Progress, Failed, Done };

    Type type = Progress;
    int percent = 0;
    int secondsRemaining = -1; // -1: unknown
    CString message = {};      // for the user; of a failure, why
};
std::unique_ptr<CProgressInfo> TakeProgress(LPARAM lParam);

// A drive that can write discs.
struct CDeviceInfo {
    CString GetName() const { return vendor + u"\\ " + product + u" " + revision; } // it is kept in the settings

    CString address; // "/dev/sr0"
    CString vendor = {}, product = {}, revision = {};

    friend bool operator==(const CDeviceInfo& a, const CDeviceInfo& b) { return a.address == b.address; }
};

// The disc in a drive.
struct CMediaInfo {
    enum Kind { None, CD, DVD, Other };

    Kind kind = None;
    bool isBlank = false;
    bool isErasable = false;
    bool suitsDVD = false; // a film on DVD can be written to it
    bool suitsCD = false;
    ULONGLONG freeBytes = 0;
};

class CBurnEngine {
public:
    static CBurnEngine& Instance();

    // Counted: the engine runs until it has been shut down as often as it was started. One time too many does nothing.
    bool StartUp();
    void ShutDown();
    void StartLogging(const CString& path); // until it is shut down

    // --- Drives. An empty answer when a drive can't be asked ---
    std::vector<CDeviceInfo> GetDevices();
    std::optional<CMediaInfo> GetMediaInfo(const CDeviceInfo& device);
    std::vector<int> GetSpeeds(const CDeviceInfo& device); // for the disc in it: 4 for 4x, rising

    // --- Tasks. The files of a project stay where they are until its task has ended ---
    void BuildProjectToDisc(const CDiscProject& project, const CDeviceInfo& device, int speed, HWND window);
    void BuildISOToDisc(const CString& imagePath, const CDeviceInfo& device, int speed, HWND window);
    void BuildProjectToFolder(const CDiscProject& project, const CString& folder, HWND window); // into one of its label
    void BuildProjectToISO(const CDiscProject& project, const CString& imagePath, HWND window);
    void EraseDisc(const CDeviceInfo& device, HWND window);
    void AbortOperation(); // returns at once; an erase goes on to its end

private:
    class Worker;

    CBurnEngine();
    ~CBurnEngine() = delete; // it lives as long as the program

    Worker& m_worker;
    int m_startCount = 0;
};

} // namespace OrvanBurnAS
