#include "app/timeline/PosterFrames.h"

#include "app/document/DrawObjects.h"
#include "app/document/FilmPicture.h"
#include "app/document/VideoObjects.h"
#include "app/timeline/BaseTimelineControl.h"
#include "app/timeline/Colours.h"
#include "app/timeline/Texts.h"
#include "engine/foundation/PictureUtilities.h"
#include "engine/playback/RenderEngine.h"
#include "engine/servers/PosterRequest.h"
#include "platform/uikit/Fonts.h"
#include "platform/windows/DC.h"
#include "platform/windows/Picture.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/AppAttributesMgr.h"
#include "ui/program/ImageLists.h"

#include <cmath>
#include <map>

namespace TimelineUI {

using namespace OrvanAV;

namespace {

constexpr int Gap = 6;                     // around each frame
constexpr int LeastSize = 10;              // of a clip that shows any
constexpr int BandTop = 9, BandBottom = 8; // from the edges of the strip

CSize GetUprightSize(const CVideoStreamInfo& stream) { // in square pixels
    return MakeUpright(stream).GetDIBFormat().GetSquarePixelSize();
}

class PosterFrames : public MediaDisplay {
public:
    void Draw(CDC& dc, const CRect& body) override;
    bool KeepVisible(const CRect& strip) override;
    CRect OnReceived(const Delivery& delivery, const CRect& strip) override;
    void ShowFrames(std::vector<std::int64_t> frames) override { m_chosen = std::move(frames); }

protected:
    struct Slot {
        std::int64_t frame; // at a variable rate, its time
        double x;           // where that frame lies on the axis
        CRect rect;
    };

    PosterFrames(BaseTimelineControl& control, const Timeline::CSource& clip, Extent extent,
                 const CVideoStreamInfo& stream)
        : MediaDisplay(control, clip, extent), m_stream(stream), m_server(GetPosterServer(*control.GetRenderEngine())) {
    }

    virtual std::int64_t GetFrameCount() const = 0; // 0: all frames are the same
    virtual bool IsReversed() const { return false; }
    virtual bool HasEmptyEnds() const { return false; } // its first and last frames would show nothing
    virtual std::unique_ptr<CPosterRequest> CreateRequest(std::int64_t frame) const = 0;
    virtual void DrawSlot(CDC& dc, const Slot& slot);
    virtual void DrawMark(CDC&, const Slot&) const {} // of the frame's own place

    const CVideoStreamInfo m_stream;
    const Kernel::CPtr<CPosterServer> m_server;
    std::map<std::int64_t, std::unique_ptr<CPosterRequest>> m_requests; // by frame

private:
    std::vector<Slot> PlaceSlots(const CRect& area) const; // those between its sides; its bottom is that of the strip
    std::vector<Slot> PlaceChosen(const CSize& size, double left, double right) const;

    std::vector<std::int64_t> m_chosen; // none: at equal distances
    CSize m_size;                       // that was asked for
};

std::vector<PosterFrames::Slot> PosterFrames::PlaceSlots(const CRect& area) const {
    const CTRange range = GetRange();
    const double left = TimeToX(range.GetLeft()), right = TimeToX(range.GetRight());
    const int height = area.bottom - BandBottom - BandTop;
    const CSize picture = GetUprightSize(m_stream);
    if (right - left < LeastSize || height < LeastSize || picture.cy <= 0) {
        return {};
    }
    const int width = std::max(static_cast<int>(1.0 * picture.cx / picture.cy * height), 1);
    if (!m_chosen.empty()) {
        return PlaceChosen({width, height}, left, right);
    }
    const std::int64_t frames = GetFrameCount();
    const double first = left + Gap, room = right - Gap - width - first;
    // With no room for a second frame, as much of the last one follows as there is room for.
    std::int64_t count =
        std::max<std::int64_t>(static_cast<std::int64_t>(room / (width + Gap)) + 1, room > Gap ? 2 : 1);
    count = frames > 0 ? std::min(count, frames) : count;
    const double step = std::max<double>(count > 1 ? room / static_cast<double>(count - 1) : 0, width + Gap);

    std::vector<Slot> slots;
    const auto begin = static_cast<std::int64_t>(std::max(std::ceil((area.left - 1 - width - first) / step), 0.0));
    for (std::int64_t i = begin; i < count && first + static_cast<double>(i) * step <= area.right; ++i) {
        const double part = HasEmptyEnds()
                                ? (static_cast<double>(i) + 0.5) / static_cast<double>(count)
                                : static_cast<double>(i) / static_cast<double>(std::max<std::int64_t>(count - 1, 1));
        const std::int64_t frame = frames > 0 ? std::llround(part * static_cast<double>(frames - 1)) : 0;
        const double x =
            left + (right - left) * (static_cast<double>(frame) + 0.5) / static_cast<double>(frames + !frames);
        const CPoint corner(static_cast<int>(std::lround(first + static_cast<double>(i) * step)), BandTop);
        slots.push_back(
            {IsReversed() && frames > 0 ? frames - 1 - frame : frame, x, CRect(corner, CSize(width, height))});
    }
    return slots;
}

// As many as there is room for: of several that lie close together the first one.
std::vector<PosterFrames::Slot> PosterFrames::PlaceChosen(const CSize& size, double left, double right) const {
    std::vector<Slot> slots;
    double free = left;
    for (const std::int64_t frame : m_chosen) {
        const double x = left + (right - left) * static_cast<double>(frame) / static_cast<double>(GetFrameCount());
        if (x >= free) {
            slots.push_back({frame, x, CRect(CPoint(static_cast<int>(std::lround(x)) + Gap, BandTop), size)});
            free = x + size.cx + Gap;
        }
    }
    return slots;
}

void PosterFrames::Draw(CDC& dc, const CRect& body) {
    CRect area;
    dc.GetClipBox(&area);
    area.bottom = body.bottom + 2;
    const bool showsPosters = GetAppAttributesMgr().GetBool(u"Show Posters");
    for (const Slot& slot : PlaceSlots(area)) {
        if (std::exchange(m_size, slot.rect.Size()) != slot.rect.Size()) {
            m_requests.clear();
        }
        if (showsPosters) {
            DrawSlot(dc, slot);
        } else {
            dc.FillSolidRect(&slot.rect, RGB(0, 0, 0));
        }
        DrawMark(dc, slot);
    }
}

void PosterFrames::DrawSlot(CDC& dc, const Slot& slot) {
    auto& request = m_requests[slot.frame];
    if (!request) {
        request = CreateRequest(slot.frame);
    }
    const auto* const file = dynamic_cast<const Timeline::CFileSource*>(&m_clip);
    const bool isMissing = file && file->IsOffline(); // its frames would pass for black ones
    if (const auto frame = isMissing ? nullptr : request->Order(slot.rect.Size(), GetClient().parameter, &m_control)) {
        dc.FillSolidRect(&slot.rect, RGB(0, 0, 0)); // behind titles
        frame->BlendToDevice(dc, slot.rect);
        CRect outline = slot.rect;
        outline.InflateRect(1, 1);
        DrawFrame(dc, outline, RGB(80, 80, 80), 1);
    } else if (isMissing || request->IsBroken()) {
        dc.DrawPixels(LoadPicture(Resources::Picture::Bitmap, IDB_NO_POSTER)->GetPixels(), slot.rect);
    }
}

bool PosterFrames::KeepVisible(const CRect& strip) {
    const std::vector<Slot> slots = PlaceSlots(strip);
    std::erase_if(m_requests,
                  [&](const auto& request) { return std::ranges::count(slots, request.first, &Slot::frame) == 0; });
    return !slots.empty();
}

// Places that still wait are drawn again too: the new frame may be nearer to them than what they show meanwhile.
CRect PosterFrames::OnReceived(const Delivery& delivery, const CRect& strip) {
    const auto received = m_requests.find(delivery.place);
    if (received == m_requests.end() || !received->second->Awaits(delivery.order)) {
        return {};
    }
    received->second->OnReceived();
    CRect changed;
    for (const Slot& slot : PlaceSlots(strip)) {
        const auto request = m_requests.find(slot.frame);
        if (request == received || (request != m_requests.end() && request->second->IsWaiting())) {
            changed |= slot.rect;
        }
    }
    changed.InflateRect(1, 1);
    return changed;
}

// --- The clip as a little film of its own ----------------------------------------------------------------------------
class TrackStripPosterFrames : public PosterFrames {
public:
    TrackStripPosterFrames(BaseTimelineControl& control, const Timeline::CSource& clip)
        : PosterFrames(control, clip, Clip, GetPosterFormat(clip)), m_film(m_server->GetVideoRenderUser()) {
        GetPicture().RenderVideoAlone(m_film, false, false);
    }
    ~TrackStripPosterFrames() override {
        m_requests.clear(); // they point to the film
        m_server->ReleaseVideoRenderUser(m_film);
    }

private:
    const Timeline::CVideoObject& GetPicture() const {
        return static_cast<const Timeline::CVideoObject&>(*m_clip.GetMediaObject());
    }
    std::int64_t GetFrameCount() const override {
        const CVideoStreamInfo* const own = GetPicture().GetStreamInfo();
        const std::int64_t frames = FrameAt(CTPos(m_clip.GetTimelineRange().Size()), m_stream.GetFrameRate());
        return own && own->IsStatic() && dynamic_cast<const Timeline::CFileSource*>(&m_clip)
                   ? 0
                   : std::max<std::int64_t>(frames, 1);
    }
    bool HasEmptyEnds() const override { return m_clip.GetChild() != nullptr; } // the texts of a title fade in and out
    std::unique_ptr<CPosterRequest> CreateRequest(std::int64_t frame) const override {
        return std::make_unique<CVRUPosterRequest>(m_server, m_film, m_stream, frame);
    }

    CVideoRenderUser* const m_film;
};

// --- The file as it is, with the numbers of its frames ---------------------------------------------------------------
class SourceStripPosterFrames : public PosterFrames {
public:
    SourceStripPosterFrames(BaseTimelineControl& control, const Timeline::CVideoFileSource& clip)
        : PosterFrames(control, clip, WholeFile, *clip.GetStreamInfo()), m_file(clip) {}

private:
    std::int64_t GetFrameCount() const override { return m_stream.GetMediaEnd().GetSamples(); }
    bool IsReversed() const override { return m_file.IsReversed(); }
    std::unique_ptr<CPosterRequest> CreateRequest(std::int64_t frame) const override {
        return std::make_unique<CFilePosterRequest>(m_server, m_file.GetFileName(), frame, &m_stream);
    }
    void DrawSlot(CDC& dc, const Slot& slot) override {
        PosterFrames::DrawSlot(dc, slot);
        if (slot.rect.Height() > 30 && !m_stream.IsVariableRate()) {
            CFont* const font = dc.SelectObject(&GetSmallFont());
            DrawLabel(dc, FormatText(u" %d ", static_cast<int>(slot.frame)), slot.rect + CPoint(0, -2),
                      DT_CENTER | DT_BOTTOM);
            dc.SelectObject(font);
        }
    }
    void DrawMark(CDC& dc, const Slot& slot) const override {
        if (GetFrameCount() > 0 && slot.x > slot.rect.left - 3 && slot.x < slot.rect.right + 3) {
            const auto& marks = GetImageLists().GetTinyArrows();
            marks.Draw(dc, 0, static_cast<int>(slot.x) - marks.GetWidth() / 2, slot.rect.top - 1 - marks.GetHeight());
        }
    }

    const Timeline::CFileSource& m_file;
};

} // namespace

// Where there are two, the first is that of the galleries.
CPosterServer* GetPosterServer(const CRenderEngine& engine) {
    return engine.GetPosterServer(engine.GetPosterServerCount() - 1);
}

CVideoStreamInfo GetPosterFormat(const Timeline::CSource& clip) {
    CVideoStreamInfo format = *GetDocumentVideoStreamInfo();
    const auto* const file = dynamic_cast<const Timeline::CVideoFileSource*>(&clip);
    if (file && file->GetStreamInfo()) {
        format.GetDIBFormat().SetFrameSize(GetUprightSize(*file->GetStreamInfo()));
        format.GetDIBFormat().SetPixelAspectRatio(1);
    }
    if (dynamic_cast<const Timeline::CDrawSource*>(&clip)) { // a title lies over something
        format.GetDIBFormat().SetPixelFormat(PixelFormat::Bgra32);
    }
    format.SetInterlacingType(Interlace_None);
    return format;
}

std::unique_ptr<MediaDisplay> CreatePosterFrames(BaseTimelineControl& control, const Timeline::CSource& clip,
                                                 MediaDisplay::Extent extent) {
    if (extent == MediaDisplay::Clip) {
        return std::make_unique<TrackStripPosterFrames>(control, clip);
    }
    const auto& file = static_cast<const Timeline::CVideoFileSource&>(clip);
    return file.GetStreamInfo() ? std::make_unique<SourceStripPosterFrames>(control, file) : nullptr;
}

} // namespace TimelineUI
