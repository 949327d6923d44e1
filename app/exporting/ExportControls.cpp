#include "app/exporting/ExportControls.h"

#include "app/document/ExportRecord.h"
#include "app/exporting/Texts.h"
#include "engine/foundation/PictureUtilities.h"
#include "engine/foundation/TimeText.h"
#include "platform/base/Translation.h"
#include "platform/uikit/Fonts.h"
#include "platform/windows/DC.h"
#include "platform/windows/Look.h"
#include "ui/controls/UiHelpers.h"
#include "ui/program/Program.h"

#include <algorithm>
#include <cmath>

using namespace OrvanAV;

namespace {

CString FormatShape(const CDIBFormat& format) {
    switch (GetFrameAspectRatio(format)) {
    case Aspect_4x3:
        return u"4:3";
    case Aspect_16x9:
        return u"16:9";
    default:
        break;
    }
    const double shape = format.GetSquareWidth() / format.GetHeight();
    return std::abs(shape - 9.0 / 16) < 0.01 ? CString(u"9:16") : FormatText(u"%.3g:1", shape); // as telephones record
}

CString CodecText(const CString& name) {
    return name.IsEmpty() ? LoadResourceString(Text_Uncompressed) : name;
}

} // namespace

ULONGLONG GetEstimatedSize(CTDur duration, int bitRate) {
    return static_cast<ULONGLONG>(std::max(duration.GetSeconds() * bitRate / 8, 0.0));
}

CString GetEstimatedSizeUIString(CTDur duration, int bitRate) {
    return bitRate < 0 ? CString() : FormatFileSize(GetEstimatedSize(duration, bitRate));
}

CString FormatFileSize(ULONGLONG bytes) {
    const double megabytes = static_cast<double>(bytes) / (1 << 20);
    return megabytes < 1'000 ? LoadAndFormat(Text_Megabytes, std::max(megabytes, 0.1))
                             : LoadAndFormat(Text_Gigabytes, megabytes / 1'024);
}

// --- CManufactureQualityCombo ----------------------------------------------------------------------------------------
// The best comes first: people rarely want less.
void CManufactureQualityCombo::Populate() {
    for (int quality = ExportRecord::BestQuality; quality >= 0; --quality) {
        AddString(LoadResourceString(Text_QualityDraft + static_cast<UINT>(quality)));
    }
}

int CManufactureQualityCombo::GetQuality() const {
    return ExportRecord::BestQuality - std::max(GetCurSel(), 0);
}

void CManufactureQualityCombo::SetQuality(int quality) {
    SetCurSel(ExportRecord::BestQuality - std::clamp(quality, 0, ExportRecord::BestQuality));
}

// --- ExportSummaryWnd ------------------------------------------------------------------------------------------------
BEGIN_MESSAGE_MAP(ExportSummaryWnd, CStatic)
ON_MESSAGE(WM_PAINT, OnPaint)
END_MESSAGE_MAP()

void ExportSummaryWnd::SetSummary(const CString& name, const ExportSummary& summary, CTDur duration) {
    m_name = name;
    m_refusal = summary.refusal;
    m_rows.clear();
    if (summary.video) {
        const CDIBFormat& format = summary.video->GetDIBFormat();
        const auto fields = static_cast<UINT>(std::clamp<int>(summary.video->GetInterlacingType(), 0, 2));
        m_rows = {{Text_VideoSummary, CodecText(summary.videoCodec)},
                  {0, LoadAndFormat(Text_PictureSummary, format.GetWidth(), format.GetHeight(), FormatShape(format))},
                  {0, LoadAndFormat(Text_RateSummary, summary.video->GetFrameRate())},
                  {0, LoadResourceString(Text_Progressive + fields)}};
    }
    if (summary.audio) {
        const CPCMFormat& format = summary.audio->GetPCMFormat();
        m_rows.push_back({Text_AudioSummary, CodecText(summary.audioCodec)});
        m_rows.push_back(
            {0, LoadAndFormat(Text_SoundSummary, format.GetSampleRate() / 1e3,
                              LoadResourceString(format.GetChannelCount() == 1 ? Text_Mono : Text_Stereo))});
    }
    if (summary.bitRate > 0) {
        m_rows.push_back({Text_BitRateSummary, summary.bitRate < 2'000'000
                                                   ? FormatText(Translated(u"%d kbit/s"), summary.bitRate / 1'000)
                                                   : FormatText(Translated(u"%.1f Mbit/s"), summary.bitRate / 1e6)});
    }
    if (!m_rows.empty()) {
        m_rows.push_back({Text_DurationSummary, FormatTPos(CTPos() + duration, 0)});
    }
    Invalidate();
}

void ExportSummaryWnd::OnPaint() {
    CPaintDC dc(this);
    CRect rest;
    GetClientRect(&rest);
    const int lineHeight = OCGuiFont::Instance().GetFontHeight() + 2;
    int labelWidth = FromDialogUnits({0, 0, 42, 0}).right;
    for (const Row& row : m_rows) {
        labelWidth = std::max<int>(labelWidth, OCGuiFont::Instance().GetTextSize(LoadResourceString(row.label)).cx + 8);
    }
    constexpr UINT OneLine = DT_SINGLELINE | DT_NOPREFIX | DT_END_ELLIPSIS;
    dc.FillSolidRect(&rest, GetSysColor(COLOR_BTNFACE));
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(GetSysColor(COLOR_BTNTEXT));
    dc.SelectObject(&OCBoldGuiFont::Instance());
    dc.DrawText(m_name, &rest, OneLine);
    rest.top += lineHeight + 4;
    dc.SelectObject(&OCGuiFont::Instance());
    dc.DrawText(m_refusal, &rest, DT_WORDBREAK | DT_NOPREFIX);
    for (const Row& row : m_rows) {
        CRect value = rest;
        value.left += labelWidth;
        dc.DrawText(LoadResourceString(row.label), &rest, OneLine);
        dc.DrawText(row.value, &value, OneLine);
        rest.top += lineHeight;
    }
}
