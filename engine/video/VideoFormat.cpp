#include "engine/video/VideoFormat.h"

#include "engine/video/PixelKernels.h"
#include "platform/base/Archive.h"

#include <algorithm>

namespace OrvanAV::Cmd::Video {

IMPLEMENT_DYNCREATE(CVideoFormat, CVideoEffectCmd)

void CVideoFormat::CopyFrom(const CCmd& other) {
    if (const auto* const format = dynamic_cast<const CVideoFormat*>(&other)) {
        CVideoEffectCmd::CopyFrom(other);
        m_formats = format->m_formats;
        m_topDown = format->m_topDown;
    }
}

void CVideoFormat::Serialize(CArchive& archive) {
    archive << std::int32_t{10};
    CVideoEffectCmd::Serialize(archive);
    archive << static_cast<std::int32_t>(m_formats.size());
    for (const PixelFormat format : m_formats) {
        archive << static_cast<BYTE>(format);
    }
    archive << static_cast<BYTE>(m_topDown);
}

CString CVideoFormat::GetName() const {
    CString name;
    name.Format(u"Format. Pix %d, origin %d", m_formats.front(), m_topDown);
    return name;
}

bool CVideoFormat::Accepts(PixelFormat format) const {
    return std::find(m_formats.begin(), m_formats.end(), format) != m_formats.end();
}

// Asks for no pixels: those of a decoded frame are made only when somebody wants to see them.
bool CVideoFormat::IsReady(const CVideoFrame& frame, const CRect& wanted) const {
    const CBitmap& bitmap = *frame.GetBitmap();
    if (bitmap.GetPixelFormat() == PixelFormat::Dv) {
        return (frame.GetLogicalRect() & wanted) == wanted;
    }
    return Accepts(bitmap.GetPixelFormat()) && frame.GetLogicalRect() == wanted && bitmap.Size() == wanted.Size() &&
           (m_topDown == CBitmapAllocator::Any || bitmap.IsTopDown() == (m_topDown == 1));
}

CmdResult CVideoFormat::ProcessFrame(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& input) {
    const CRect wanted = GetOutputRect(0);
    const CBitmap& from = *std::as_const(input).GetBitmap();
    if (IsReady(input, wanted)) {
        output = &input;
        return CmdDone;
    }
    const PixelFormat format = Accepts(from.GetPixelFormat()) ? from.GetPixelFormat() : m_formats.front();
    const CRect shared = wanted & input.GetLogicalRect();
    Kernel::CPtr<CBitmap> bitmap;
    if (!GetBitmapAllocator()->CreateBitmapConstrained(bitmap, wanted.Width(), wanted.Height(), format,
                                                       shared != wanted, m_topDown)) {
        return CmdFailed;
    }
    const CPoint to = (shared - wanted.TopLeft()).TopLeft(), at = input.ToBitmap(shared).TopLeft();
    if (from.GetPicture() && input.GetLogicalRect() == wanted && from.Size() == wanted.Size()) {
        bitmap->SetPicture(from.GetPicture()); // in its own format, also when that is decided later
    } else if (IsDrawnWithAlpha(from.GetPixelFormat()) && !IsDrawnWithAlpha(format)) {
        BlendBitmapToBlack(*bitmap, to.x, to.y, shared.Width(), shared.Height(), from, at.x, at.y);
    } else {
        CopyRows(*bitmap, to.x, to.y, shared.Width(), 1, shared.Height(), from, at.x, at.y, 1);
    }
    output = new CVideoFrame;
    output->SetBitmap(bitmap);
    output->SetLogicalRect(wanted);
    output->SetValidRect(CRect(CPoint(), wanted.Size()));
    output->SetFieldInfo(input.GetFieldInfo());
    for (int i = 0; i < input.GetTagCount(); ++i) {
        output->AttachTag(input.GetTag(i)->Clone());
    }
    return CmdDone;
}

} // namespace OrvanAV::Cmd::Video
