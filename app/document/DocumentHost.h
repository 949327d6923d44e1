#pragma once

// What the document asks of the windows around it. Without windows, in tests and exports, every answer is neutral.

#include "engine/playback/Playable.h"
#include "platform/base/String.h"

#include <memory>
#include <vector>

class CCmdSession;
class CMediaBasket;
class OCFileHunter;

namespace Timeline {
class CAnimation;
class CDrawObject;
class CDrawSource;
class CVideoTransition;
} // namespace Timeline

class DocumentHost {
public:
    DocumentHost() = default;
    virtual ~DocumentHost();
    DocumentHost(const DocumentHost&) = delete;
    DocumentHost& operator=(const DocumentHost&) = delete;

    static DocumentHost& Get();
    void Install() { s_installed = this; } // until it is destroyed

    virtual void RememberFolder(const CString& /*folder*/) {} // of the film: others are probably there
    virtual void ShowStatusText(const CString&, int /*milliseconds*/) {}
    // What the media pane shows; null when there is no pane, and the film keeps its own.
    virtual std::unique_ptr<CMediaBasket> CreateBasket();
    virtual void ShowBasket(const CMediaBasket&) {} // in place of what it shows
    virtual void ShowMediaBin() {}                  // rather than the library
    // True when one of these has moved. As an edit it can be undone.
    virtual bool LocateShownMedia(OCFileHunter&, bool /*isEdit*/) { return false; }
    // Of new video clips, as the user has chosen it; null for a cross-fade.
    virtual const Timeline::CVideoTransition* GetDefaultVideoTransition() const { return nullptr; }
    // The title that the preview draws by itself while it is edited; null: all is as in the film.
    virtual Timeline::CDrawSource* GetEditedTitle() const { return nullptr; }
    // Which object of a title gets an animation, and at which end of it; false: none.
    virtual bool AskForAnimationPlace(const std::vector<Timeline::CDrawObject*>&, const Timeline::CAnimation&,
                                      Timeline::CDrawObject*& /*object*/, bool& /*out*/) {
        return false;
    }
    // Where a missing file is now; empty for "not found". Set `noToAll` to be asked no more.
    virtual CString AskForFile(const CString& /*path*/, const CString& /*title*/, bool& /*noToAll*/) { return {}; }
    // An open dialog has changes that it has not given to the film yet. A copy of the film gets them; then they are
    // taken back.
    virtual bool HasOpenWork() const { return false; }
    virtual void AddOpenWork(CCmdSession&) {}
    virtual void SaveArrangement() {} // of the windows
    // A NotifyMsg of the engine. Called on its threads, so it only posts messages.
    virtual void OnEngineNotify(OrvanAV::NotifyMsg, std::int64_t /*value*/) {}

private:
    static DocumentHost* s_installed;
};
