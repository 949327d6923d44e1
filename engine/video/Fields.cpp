#include "engine/video/Fields.h"

#include "engine/video/PixelKernels.h"
#include "engine/video/RenderHelpers.h"
#include "platform/base/Archive.h"

#include <algorithm>

namespace OrvanAV::Cmd::Video {

IMPLEMENT_DYNCREATE(CFieldSplit, CVideoCmd)
IMPLEMENT_DYNCREATE(CFieldWeave, CBlendCmd)
IMPLEMENT_DYNCREATE(CFieldKill, CVideoEffectCmd)
IMPLEMENT_DYNCREATE(CFieldShift, CVideoEffectCmd)
IMPLEMENT_DYNCREATE(CDeInterlaceCmd, CVideoEffectCmd)
IMPLEMENT_DYNCREATE(CReInterlace, CVideoEffectCmd)

namespace {

CRect EmptyWithoutRows(const CRect& rect) {
    return rect.top < rect.bottom ? rect : CRect();
}
// The rows of a field that lie within a part of the whole frame, and back.
CRect ToField(const CRect& rect, Field field) {
    return EmptyWithoutRows({rect.left, (rect.top + 1 - field) >> 1, rect.right, (rect.bottom + 1 - field) >> 1});
}
CRect FromField(const CRect& rect, Field field) {
    return EmptyWithoutRows({rect.left, 2 * rect.top + field, rect.right, 2 * rect.bottom - 1 + field});
}

CFieldInfo::Instant GetTimeOf(Field field, InterlaceType type) {
    return field == WholeFrame             ? CFieldInfo::Both
           : field == GetFirstField(type)  ? CFieldInfo::First
           : field == GetSecondField(type) ? CFieldInfo::Second
                                           : CFieldInfo::Both;
}
CFieldInfo MakeFieldInfo(Field field, CFieldInfo::Instant time) {
    CFieldInfo info;
    info.isWholeFrame = false;
    info.field = field;
    info.time = time;
    return info;
}

bool IsShared(const CVideoFrame& frame) {
    return frame.GetUseCount() > 1;
}
// One like another, with pixels of its own; null when there is no memory for them.
Kernel::CPtr<CVideoFrame> MakeFrame(const CVideoFrame& like, const CRect& logicalRect) {
    const Kernel::CPtr<CVideoFrame> frame = like.Fresh(logicalRect, false);
    return std::as_const(*frame->GetBitmap()).GetBits() ? frame : nullptr;
}

// Makes a frame of some rows of a field; out of the whole frame itself when that is allowed and nobody else uses it.
Kernel::CPtr<CVideoFrame> TakeField(CVideoFrame& whole, Field field, const CRect& rows, bool mayReuse) {
    const CRect source = whole.ToBitmap(FromField(rows, field));
    const bool reuse = mayReuse && !IsShared(whole);
    const Kernel::CPtr<CVideoFrame> frame = reuse ? Kernel::CPtr<CVideoFrame>(&whole) : MakeFrame(whole, rows);
    if (frame) {
        const CRect target(frame->GetValidRect().TopLeft(), rows.Size());
        CopyRows(*frame->GetBitmap(), target.left, target.top, target.Width(), 1, target.Height(), *whole.GetBitmap(),
                 source.left, source.top, 2);
        frame->SetLogicalRect(rows);
        frame->SetValidRect(target);
    }
    return frame;
}

} // namespace

// --- CFieldSplit -----------------------------------------------------------------------------------------------------
void CFieldSplit::Serialize(CArchive& archive) {
    archive << std::int32_t{10};
    CVideoCmd::Serialize(archive);
}

std::unique_ptr<CConfig> CFieldSplit::GetPreConfig(const CPin& output) {
    CPin* const input = GetInputPin(0);
    if (!input->GetPreConfig()) {
        input->QueryPreConfig();
    }
    return std::make_unique<CVideoPreConfig>(
        ToField(GetPreConfigRect(*input), static_cast<Field>(GetIndexOf(&output))));
}

void CFieldSplit::DeriveInputRects(std::span<CRect> inputs, std::span<const CRect> outputs) const {
    inputs[0] = FromField(outputs[UpperField], UpperField) | FromField(outputs[LowerField], LowerField);
}

CmdResult CFieldSplit::Execute() {
    CVideoFrame* const frame = GetInputFrame(0);
    if (!frame) {
        return CmdFailed;
    }
    const CRect all = frame->GetLogicalRect();
    const InterlaceType type = frame->GetFieldInfo().interlacing;
    for (const Field field : {LowerField, UpperField}) { // in this order: the upper one may take the frame's place
        const CRect rows = ClipToOutputRect(ToField(all, field), field);
        const Kernel::CPtr<CVideoFrame> taken = TakeField(*frame, field, rows, field == UpperField);
        if (taken) {
            taken->SetFieldInfo(MakeFieldInfo(field, GetTimeOf(field, type)));
        }
        if (Deliver(field, taken) != CmdDone) {
            return CmdFailed;
        }
    }
    return CmdDone;
}

// --- CFieldWeave -----------------------------------------------------------------------------------------------------
void CFieldWeave::Serialize(CArchive& archive) {
    archive << std::int32_t{11};
    CBlendCmd::Serialize(archive);
    archive << static_cast<std::int32_t>(m_interlacing);
}
void CFieldWeave::CopyFrom(const CCmd& other) {
    if (const auto* const weave = dynamic_cast<const CFieldWeave*>(&other)) {
        CBlendCmd::CopyFrom(other);
        m_interlacing = weave->m_interlacing;
    }
}

void CFieldWeave::GetInputRects(CRect& first, CRect& second, const CRect& output) const {
    first = ToField(output, GetFirstField());
    second = ToField(output, OtherField(GetFirstField()));
}
CRect CFieldWeave::CombineRects(const CRect& first, const CRect& second) const {
    return FromField(first, GetFirstField()) | FromField(second, OtherField(GetFirstField()));
}

CmdResult CFieldWeave::Combine(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& first, CVideoFrame& second) {
    const CRect wanted = ClipToOutputRect(CombineRects(first.GetLogicalRect(), second.GetLogicalRect()), 0);
    const CVideoFrame* const fields[] = {GetFirstField() == UpperField ? &first : &second,
                                         GetFirstField() == UpperField ? &second : &first};
    CRect parts[2];
    bool complete = true;
    for (const Field field : {UpperField, LowerField}) {
        const CRect rows = ToField(wanted, field);
        parts[field] = rows & fields[field]->GetLogicalRect();
        complete &= parts[field] == rows;
    }
    const PixelFormat format = first.GetBitmap()->GetPixelFormat();
    const bool keepsFormat = complete && format == second.GetBitmap()->GetPixelFormat();
    Kernel::CPtr<CBitmap> bitmap;
    if (!GetBitmapAllocator()->CreateBitmap(bitmap, wanted.Width(), wanted.Height(),
                                            keepsFormat ? format : PixelFormat::Bgra32, !complete,
                                            CBitmapAllocator::Any)) {
        return CmdFailed;
    }
    for (int i = 0; i < 2; ++i) {
        const CRect source = fields[i]->ToBitmap(parts[i]);
        CopyRows(*bitmap, parts[i].left - wanted.left, 2 * parts[i].top + i - wanted.top, source.Width(), 2,
                 source.Height(), *fields[i]->GetBitmap(), source.left, source.top, 1);
    }
    output = first.Share();
    output->SetBitmap(bitmap);
    output->SetLogicalRect(wanted);
    output->SetValidRect({CPoint(), wanted.Size()});
    output->SetFieldInfo(m_interlacing);
    return CmdDone;
}

// --- CFieldKill ------------------------------------------------------------------------------------------------------
CString CFieldKill::GetName() const {
    CString name;
    name.Format(u"VKill(%d)", m_kill);
    return name;
}
void CFieldKill::Serialize(CArchive& archive) {
    archive << std::int32_t{10};
    CVideoEffectCmd::Serialize(archive);
    archive << std::int32_t{m_kill};
}
void CFieldKill::CopyFrom(const CCmd& other) {
    if (const auto* const kill = dynamic_cast<const CFieldKill*>(&other)) {
        CVideoEffectCmd::CopyFrom(other);
        m_kill = kill->m_kill;
    }
}

CRect CFieldKill::GetRequiredRect(const CRect& output) const {
    return IsIdentity() ? output : FromField(output, OtherField(m_kill));
}
CRect CFieldKill::GetAffectedRect(const CRect& input) const {
    return IsIdentity() ? input : ToField(input, OtherField(m_kill));
}

CmdResult CFieldKill::ProcessFrame(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& input) {
    const Field kept = OtherField(m_kill);
    const CFieldInfo info = MakeFieldInfo(kept, input.GetFieldInfo().time);
    output = TakeField(input, kept, ClipToOutputRect(GetAffectedRect(input.GetLogicalRect()), 0), true);
    if (!output) {
        return CmdFailed;
    }
    output->SetFieldInfo(info);
    return CmdDone;
}

// --- CFieldShift -----------------------------------------------------------------------------------------------------
void CFieldShift::Serialize(CArchive& archive) {
    archive << std::int32_t{10};
    CVideoEffectCmd::Serialize(archive);
    archive << m_interpolation << std::int32_t{m_field};
}
void CFieldShift::CopyFrom(const CCmd& other) {
    if (const auto* const shift = dynamic_cast<const CFieldShift*>(&other)) {
        CVideoEffectCmd::CopyFrom(other);
        m_interpolation = shift->m_interpolation;
        m_field = shift->m_field;
    }
}

// Always into another bitmap: the rows above are still needed for those below.
CmdResult CFieldShift::ProcessFrame(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& input) {
    const CRect wanted = ClipToOutputRect(input.GetLogicalRect(), 0);
    output = MakeFrame(input, wanted);
    if (!output) {
        return CmdFailed;
    }
    const CRect source = input.ToBitmap(wanted), &valid = input.GetValidRect();
    const int above = m_field == UpperField ? 1 : 0;
    InterpolateFieldRows(*output->GetBitmap(), 0, 0, wanted.Width(), 1, wanted.Height(), *input.GetBitmap(),
                         source.left, source.top - above, 1, 1, m_interpolation, valid.top, valid.bottom);
    output->SetFieldInfo(CFieldInfo());
    return CmdDone;
}

// --- CDeInterlaceCmd -------------------------------------------------------------------------------------------------
CString CDeInterlaceCmd::GetName() const {
    CString name;
    name.Format(u"DeInterlace Deint(%d)\\nVKeep(%d), Line Double(%d)", m_method, m_keptField, m_lineDouble);
    return name;
}
void CDeInterlaceCmd::Serialize(CArchive& archive) {
    archive << std::int32_t{10};
    CVideoEffectCmd::Serialize(archive);
    archive << static_cast<std::int32_t>(m_method) << std::int32_t{m_keptField} << m_interpolation << m_lineDouble;
}
void CDeInterlaceCmd::CopyFrom(const CCmd& other) {
    if (const auto* const deInterlace = dynamic_cast<const CDeInterlaceCmd*>(&other)) {
        CVideoEffectCmd::CopyFrom(other);
        m_method = deInterlace->m_method;
        m_keptField = deInterlace->m_keptField;
        m_interpolation = deInterlace->m_interpolation;
        m_lineDouble = deInterlace->m_lineDouble;
    }
}

CRect CDeInterlaceCmd::GetRequiredRect(const CRect& output) const {
    CRect rect = output;
    if (m_method == DeInterlace_BlendNormal) { // whole pairs
        rect.top &= ~1;
        rect.bottom = (rect.bottom + 1) & ~1;
    } else if (m_method == DeInterlace_FieldMedian) { // from a row that stays to another one
        rect.top -= (rect.top + GetKeptRows()) & 1;
        rect.bottom += (rect.bottom - 1 + GetKeptRows()) & 1;
    }
    return rect;
}

CmdResult CDeInterlaceCmd::ProcessFrame(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& input) {
    const CRect wanted = ClipToOutputRect(input.GetLogicalRect(), 0);
    const CRect area = GetRequiredRect(wanted) & input.GetLogicalRect();
    const CFieldInfo::Instant time = GetTimeOf(m_keptField, input.GetFieldInfo().interlacing);
    output = &input;
    if (IsShared(input)) {
        output = MakeFrame(input, area);
        if (!output) {
            return CmdFailed;
        }
        const CRect source = input.ToBitmap(area);
        CopyRows(*output->GetBitmap(), 0, 0, area.Width(), 1, area.Height(), *input.GetBitmap(), source.left,
                 source.top, 1);
    }

    CBitmap& bitmap = *output->GetBitmap();
    const CRect rows = output->ToBitmap(area);
    const int keptAt = (area.top + GetKeptRows()) & 1; // the first row that stays, and the first that is made
    const int kept = rows.top + keptAt, made = rows.top + 1 - keptAt;
    const int keptCount = (rows.bottom - kept + 1) / 2, madeCount = (rows.bottom - made + 1) / 2;
    const int end = kept + 2 * keptCount - 1;
    if (m_method == DeInterlace_BlendNormal) {
        AverageFieldRows(bitmap, rows.left, kept, rows.Width(), 2, (rows.bottom - kept) / 2, bitmap, rows.left, kept, 2,
                         1);
    }
    if (keptCount > 0 && m_method == DeInterlace_FieldMedian) {
        MedianFieldRows(bitmap, rows.left, made, rows.Width(), 2, madeCount, bitmap, rows.left, made, 2, 1, kept, end);
    } else if (keptCount > 0) {
        InterpolateFieldRows(bitmap, rows.left, made, rows.Width(), 2, madeCount, bitmap, rows.left, made - 1, 2, 2,
                             m_interpolation, kept, end);
    }
    output->SetValidRect(output->ToBitmap(wanted));
    output->SetLogicalRect(wanted);
    output->SetFieldInfo(m_method == DeInterlace_BlendNormal ? CFieldInfo() : MakeFieldInfo(WholeFrame, time));
    return CmdDone;
}

// --- CReInterlace ----------------------------------------------------------------------------------------------------
void CReInterlace::Serialize(CArchive& archive) {
    archive << std::int32_t{10};
    CVideoEffectCmd::Serialize(archive);
    archive << m_mode;
}
void CReInterlace::CopyFrom(const CCmd& other) {
    if (const auto* const reInterlace = dynamic_cast<const CReInterlace*>(&other)) {
        CVideoEffectCmd::CopyFrom(other);
        m_mode = reInterlace->m_mode;
    }
}

// Three rows at least: the one that the move uncovers is taken from the next one of its field.
CRect CReInterlace::GetRequiredRect(const CRect& output) const {
    return m_mode == 1
               ? CRect(output.left, std::min(output.top - 1, output.bottom - 3), output.right, output.bottom - 1)
           : m_mode == 2 ? CRect(output.left, output.top + 1, output.right, std::max(output.bottom + 1, output.top + 3))
                         : output;
}
CRect CReInterlace::GetAffectedRect(const CRect& input) const {
    return {input.left, input.top - (m_mode == 2), input.right, input.bottom + (m_mode == 1)};
}

CmdResult CReInterlace::ProcessFrame(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& input) {
    const CRect wanted = ClipToOutputRect(GetAffectedRect(input.GetLogicalRect()), 0);
    const CPoint shift(0, m_mode == 1 ? 1 : m_mode == 2 ? -1 : 0);
    const CRect covered = (input.GetLogicalRect() + shift) & wanted;
    CRect valid = input.ToBitmap(wanted - shift);
    output = &input;
    if (IsShared(input) || (valid & CRect(CPoint(), input.GetBitmap()->Size())) != valid) {
        output = MakeFrame(input, wanted);
        if (!output) {
            return CmdFailed;
        }
        valid = output->GetValidRect();
        const CRect source = input.ToBitmap(covered - shift);
        CopyRows(*output->GetBitmap(), covered.left - wanted.left, covered.top - wanted.top, source.Width(), 1,
                 source.Height(), *input.GetBitmap(), source.left, source.top, 1);
    }
    output->SetLogicalRect(wanted);
    output->SetValidRect(valid);

    const bool isBottomOpen = wanted.bottom == covered.bottom + 1, isTopOpen = wanted.top + 1 == covered.top;
    if (valid.Height() > 2 && (isBottomOpen || isTopOpen)) {
        const int open = isBottomOpen ? valid.bottom - 1 : valid.top;
        CBitmap& bitmap = *output->GetBitmap();
        CopyRows(bitmap, valid.left, open, valid.Width(), 1, 1, bitmap, valid.left, open + (isBottomOpen ? -2 : 2), 1);
    }
    return CmdDone;
}

} // namespace OrvanAV::Cmd::Video
