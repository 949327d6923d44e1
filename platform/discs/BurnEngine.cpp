#include "platform/discs/BurnEngine.h"

#include "platform/base/Messages.h"

namespace OrvanBurnAS {

namespace {

void PostProgress(HWND window, const CProgressInfo& info) {
    auto posted = std::make_unique<CProgressInfo>(info);
    if (PostMessage(window, CProgressInfo::Message, 0, reinterpret_cast<LPARAM>(posted.get()))) {
        posted.release(); // now the receiver's
    }
}

// Nothing can be built or written yet.
void Refuse(HWND window) {
    PostProgress(window, {.type = CProgressInfo::Failed, .message = u"Discs can't be written here."});
}

} // namespace

std::unique_ptr<CProgressInfo> TakeProgress(LPARAM lParam) {
    return std::unique_ptr<CProgressInfo>(reinterpret_cast<CProgressInfo*>(lParam));
}

CBurnEngine& CBurnEngine::Instance() {
    static CBurnEngine engine;
    return engine;
}

bool CBurnEngine::StartUp() {
    return true;
}
void CBurnEngine::ShutDown() {}
void CBurnEngine::StartLogging(const CString&) {}

std::vector<CDeviceInfo> CBurnEngine::GetDevices() {
    return {};
}
std::optional<CMediaInfo> CBurnEngine::GetMediaInfo(const CDeviceInfo&) {
    return std::nullopt;
}
std::vector<int> CBurnEngine::GetSpeeds(const CDeviceInfo&) {
    return {};
}

void CBurnEngine::BuildProjectToDisc(const CDiscProject&, const CDeviceInfo&, int, HWND window) {
    Refuse(window);
}
void CBurnEngine::BuildISOToDisc(const CString&, const CDeviceInfo&, int, HWND window) {
    Refuse(window);
}
void CBurnEngine::BuildProjectToFolder(const CDiscProject&, const CString&, HWND window) {
    Refuse(window);
}
void CBurnEngine::BuildProjectToISO(const CDiscProject&, const CString&, HWND window) {
    Refuse(window);
}
void CBurnEngine::EraseDisc(const CDeviceInfo&, HWND window) {
    Refuse(window);
}
void CBurnEngine::AbortOperation() {}

} // namespace OrvanBurnAS
