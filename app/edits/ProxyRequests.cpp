#include "app/edits/ProxyRequests.h"

#include "app/document/VideoObjects.h"
#include "app/program/BackgroundTasks.h"
#include "ui/program/AppAttributesMgr.h"

#include <map>

using namespace OrvanAV;

namespace {

std::map<std::pair<CString, int>, UINT> tasks; // by file and stream; most are done by now

} // namespace

void RequestProxies(const SourceSelection& clips) {
    constexpr int MostPixels = 768 * 576; // that play smoothly as they are
    if (!GetAppAttributesMgr().GetBool(u"Use Proxy Files")) {
        return;
    }
    std::set<std::pair<CString, int>> large;
    for (const Timeline::CSource* const clip : clips) {
        const auto* const film = dynamic_cast<const Timeline::CVideoFileSource*>(clip);
        const CVideoStreamInfo* const stream = film ? film->GetStreamInfo() : nullptr;
        if (stream && !stream->IsStatic() && stream->GetMinerType() != MinerType_ImageList &&
            !IsDrawnWithAlpha(stream->GetDIBFormat().GetPixelFormat()) && // a proxy has none
            stream->GetDIBFormat().GetWidth() * stream->GetDIBFormat().GetHeight() > MostPixels) {
            large.emplace(film->GetFileName(), film->GetStreamIndex());
        }
    }
    for (const auto& [path, stream] : large) {
        if (const UINT task = GetBackgroundTasks().AddProxyTask(path, stream)) {
            tasks[{path, stream}] = task;
        }
    }
}

void RevokeOtherProxies(const std::set<CString>& files) {
    std::erase_if(tasks, [&](const auto& task) {
        const bool isNeeded = files.contains(task.first.first);
        if (!isNeeded) {
            GetBackgroundTasks().RevokeTask(task.second);
        }
        return !isNeeded;
    });
}
