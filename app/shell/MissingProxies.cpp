// A film that is opened gets the small copies that it lacks: the program has ended before they were written, or the
// film comes from another computer. Those of the film before it are not waited for.

#include "app/document/FileSource.h"
#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/edits/ProxyRequests.h"
#include "engine/mining/LateFiles.h"
#include "platform/common/KnownFiles.h"
#include "platform/windows/WinApp.h"
#include "platform/windows/Wnd.h"
#include "ui/program/BaseCmdTarget.h"

namespace {

void Request(HWND, UINT, UINT_PTR timer, DWORD) {
    const CWnd* const frame = AfxGetMainWnd();
    if (frame && (!frame->IsWindowEnabled() || OrvanAV::LateFiles::IsAnyBeingRead())) {
        return; // the user is being asked where missing media are, or somebody waits for the pictures of others
    }
    ::KillTimer(nullptr, timer);
    if (CKestravaDoc* const film = frame ? GetOpenDocument() : nullptr) {
        const std::set<CString> files = film->GetMediaFiles();
        KnownFiles::AskForAll(files);
        SourceSelection clips;
        for (Timeline::CFileSource* const file : film->GetTimeline()->GetFileSources()) {
            if (auto* const clip = dynamic_cast<Timeline::CSource*>(file);
                clip && !file->IsOffline() && KnownFiles::Recall(file->GetFileName()).state == KnownFiles::There) {
                clips.Add(clip);
            }
        }
        RevokeOtherProxies(files);
        RequestProxies(clips);
    }
}

class OpenedFilmTarget : public BaseCmdTarget {
    void OnHint(HintObject& hint) override {
        constexpr UINT UntilItIsOpen = 1'000; // milliseconds
        if (hint.GetID() == Hint_NewDocument) {
            ::SetTimer(nullptr, 0, UntilItIsOpen, Request);
        }
    }
};

const BaseCmdTarget::Add<OpenedFilmTarget> add(BaseCmdTarget::File);

} // namespace
