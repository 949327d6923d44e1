#include "app/storyboard/Posters.h"

#include "app/document/DrawObjects.h"
#include "app/document/EnvelopeKinds.h"
#include "app/document/FilmPicture.h"
#include "app/document/KestravaDoc.h"
#include "app/timeline/PosterFrames.h"
#include "app/timeline/Texts.h"
#include "engine/foundation/PictureUtilities.h"
#include "engine/playback/RenderEngine.h"
#include "engine/servers/PosterRequest.h"
#include "platform/windows/DC.h"
#include "platform/windows/Picture.h"

#include <ranges>

namespace Storyboard {

using namespace OrvanAV;
using namespace Timeline;

namespace {

// As it is seen in the film: cropped, moved, turned, and with its effects. Only the curve of its opacity is left out:
// who comes out of the dark would be a dark cell.
void Describe(const CVideoObject& picture, CVideoRenderUser& user) {
    const CEnvelopeGroup& envelopes = *picture.GetEnvelopeGroup();
    std::vector<const CVideoEnvelope*> shown;
    for (int kind = 0; kind < CEnvelopeGroup::SlotCount && !envelopes.IsMuted(); ++kind) {
        const auto* const envelope = envelopes.GetEnvelope(kind);
        if (dynamic_cast<const CKeyframeEnvelope*>(envelope)) {
            shown.push_back(dynamic_cast<const CVideoEnvelope*>(envelope));
            shown.back()->Push(&user);
        }
    }
    picture.RenderVideoAlone(&user, true, false);
    for (const CVideoEnvelope* const envelope : shown | std::views::reverse) {
        envelope->Pop(&user);
    }
}

} // namespace

class Posters::Poster {
public:
    explicit Poster(const CSource& clip)
        : m_server(TimelineUI::GetPosterServer(*GetRenderEngine())), m_film(m_server->GetVideoRenderUser()) {
        Describe(static_cast<const CVideoObject&>(*clip.GetMediaObject()), *m_film);
        CVideoStreamInfo format = *GetDocumentVideoStreamInfo();
        format.GetDIBFormat().SetPixelFormat(PixelFormat::Bgra32); // a title lies over something
        format.SetInterlacingType(Interlace_None);
        const std::int64_t frames = FrameAt(CTPos(clip.GetTimelineRange().Size()), format.GetFrameRate());
        const bool isTitle = dynamic_cast<const CDrawSource*>(&clip); // its texts have not come in at its start
        request = std::make_unique<CVRUPosterRequest>(m_server, m_film, format, isTitle ? frames / 2 : 0);
    }
    ~Poster() {
        request.reset(); // it points to the film
        m_server->ReleaseVideoRenderUser(m_film);
    }

    std::unique_ptr<CPosterRequest> request;

private:
    const Kernel::CPtr<CPosterServer> m_server;
    CVideoRenderUser* const m_film;
};

Posters::Posters() = default;
Posters::~Posters() = default;

void Posters::Draw(CDC& dc, const CRect& rect, const CSource& clip, const CWnd& window) {
    std::unique_ptr<Poster>& poster = m_posters[&clip];
    if (!poster) {
        poster = std::make_unique<Poster>(clip);
    }
    const auto* const file = dynamic_cast<const CFileSource*>(&clip);
    const bool isMissing = file && file->IsOffline(); // its frames would pass for black ones
    const auto parameter = reinterpret_cast<LPARAM>(&clip);
    if (const auto frame = isMissing ? nullptr : poster->request->Order(rect.Size(), parameter, &window)) {
        frame->BlendFitted(dc, rect, true);
    } else if (isMissing || poster->request->IsBroken()) {
        dc.DrawPixels(LoadPicture(Resources::Picture::Bitmap, TimelineUI::IDB_NO_POSTER)->GetPixels(), rect);
    }
}

bool Posters::OnReceived(LPARAM clip, std::int32_t order) {
    const auto found = m_posters.find(reinterpret_cast<const CSource*>(clip));
    if (found == m_posters.end() || !found->second->request->Awaits(order)) {
        return false;
    }
    found->second->request->OnReceived();
    return true;
}

void Posters::KeepOnly(const std::function<bool(const CSource*)>& isWanted) {
    std::erase_if(m_posters, [&](const auto& poster) { return !isWanted(poster.first); });
}

void Posters::Clear() {
    m_posters.clear();
}

} // namespace Storyboard
