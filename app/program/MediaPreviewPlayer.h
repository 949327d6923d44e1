#pragma once

// Plays single media and presets in small places, such as the cell under the pointer, and makes the pictures of cells.
// It has an engine of its own, so the film's is never disturbed. User-interface thread only.
//
//   player.AttachPreviewRect(&rect, window);
//   if (player.OpenDescription()) {
//       describe on GetVideoRenderUser() and GetAudioRenderUser()
//       player.CloseDescription(range, size);
//       player.Play();
//   }
//   the window hands WM_PREVIEW_ENDED to OnEndReached; at last DetachPreviewRect(&rect)

#include "engine/foundation/TimeRange.h"
#include "platform/base/Rect.h"
#include "platform/kernel/RefCount.h"

#include <atomic>
#include <functional>

class CWnd;
namespace OrvanAV {
class CAudioRenderUser;
class CBitmap;
class CPlayable;
class CRenderEngine;
class CVideoPreviewRect;
class CVideoRenderUser;
enum class NotifyMsg : std::int32_t;
} // namespace OrvanAV

class MediaPreviewPlayer {
public:
    explicit MediaPreviewPlayer(const CWnd& frame); // which hears when it plays: WM_ENGINE_STATE
    ~MediaPreviewPlayer();

    // Made when it is first needed: with all its threads it would make the program's start late and large.
    OrvanAV::CRenderEngine* GetEngine();

    // --- Where it shows. One place at a time, which must have its parent (OnParentCreate) and outlive its use ---
    void AttachPreviewRect(OrvanAV::CVideoPreviewRect* rect, const CWnd* notifyWindow);
    void DetachPreviewRect(const OrvanAV::CVideoPreviewRect* rect); // stops, if it is that one; null: whichever

    // --- What it shows ---
    bool OpenDescription(); // false when it does not stop soon: then describe nothing
    OrvanAV::CVideoRenderUser* GetVideoRenderUser() const { return m_video; } // while the description is open
    OrvanAV::CAudioRenderUser* GetAudioRenderUser() const { return m_audio; }
    // Shows the first frame. An empty range discards the description; without a size there is only sound.
    void CloseDescription(const OrvanAV::CTRange& range, CSize sourceSize);
    void FitIntoRect(CSize sourceSize); // again, when the place has another size

    void Play();
    void Pause();
    void Stop(); // waits a moment for it, and lets go of the files
    bool IsPlaying() const;
    bool IsStopping() const;
    void OnEndReached(WPARAM wParam, LPARAM = 0); // begins again
    void OnAudioDeviceChange();

    // Describes pictures and says which time they cover; false: there are none.
    using Describer = std::function<bool(OrvanAV::CVideoRenderUser& pictures, OrvanAV::CTRange& span)>;
    static constexpr CSize PosterSize{80, 60};
    // The picture at that fraction of the span, made while the caller waits; null when there is none.
    Kernel::CPtr<OrvanAV::CBitmap> RenderPoster(const Describer& describe, double fraction);

    // The largest part of a place that has a picture's shape, in its middle.
    static CRect Fit(CSize place, double aspect);

private:
    static void OnEngineNotify(OrvanAV::CPlayable*, OrvanAV::NotifyMsg message, std::int64_t value, std::uintptr_t key);

    const CWnd& m_frame;
    Kernel::CPtr<OrvanAV::CRenderEngine> m_engine;
    std::atomic<HWND> m_frameWindow = nullptr; // these two are read by the engine's threads
    std::atomic<HWND> m_notifyWindow = nullptr;
    OrvanAV::CVideoPreviewRect* m_rect = nullptr;
    OrvanAV::CTRange m_range;
    OrvanAV::CVideoRenderUser* m_video = nullptr;
    OrvanAV::CAudioRenderUser* m_audio = nullptr;
};

MediaPreviewPlayer* GetMediaPreviewPlayer(); // the main window's; null while there is none
