#pragma once

// Inside this folder: a drive that writes discs, ours alone as long as the object lives. Only the engine's thread.

#include "platform/discs/ImageSource.h"

namespace burn {
struct burn_drive;
struct burn_drive_info;
} // namespace burn

class Recorder {
public:
    static std::vector<OrvanBurnAS::CDeviceInfo> List();

    // Throws a DiscFailure when the drive can't be had, as while its disc is mounted. "stdio:/path" stands for a
    // rewritable DVD, which is the file: so it can be tried without a drive.
    explicit Recorder(const CString& address);
    ~Recorder();
    Recorder(const Recorder&) = delete;
    Recorder& operator=(const Recorder&) = delete;

    OrvanBurnAS::CMediaInfo GetMediaInfo() const;
    std::vector<int> GetSpeeds() const; // 4 for 4x, rising; 1 when the drive doesn't tell

    void CheckMedium(ULONGLONG size) const; // throws a DiscFailure unless so much can be written to the disc in it
    void Write(ImageSource& source, int speed, DiscTask& task);
    void Erase(DiscTask& task); // can't be stopped

private:
    int GetProfile() const;
    bool IsRandomAccess() const;
    bool HasFiles() const;
    double GetSingleSpeed() const; // kB in a second
    std::vector<int> ListSpeeds() const;
    void WaitUntilIdle(const std::function<void()>& onWait) const;
    void ThrowFailure(const char16_t* what) const;

    burn::burn_drive_info* m_info = nullptr;
    burn::burn_drive* m_drive = nullptr;
};
