#include "discdesigner/burning/BurnStatus.h"

#include "discdesigner/burning/BurnUI.h"
#include "discdesigner/design/BurnDoc.h"
#include "discdesigner/design/Texts.h"
#include "platform/common/FileName.h"
#include "ui/controls/UiHelpers.h"

using namespace OrvanBurnAS;

namespace {

CString DescribeExport(const BurnProject& job) {
    const std::optional<int> number = job.GetExportedChapter();
    if (!number) {
        return LoadResourceString(Text_Exporting);
    }
    const BurnDoc& document = *BurnUI::Instance()->GetDoc();
    const CString& name = document.GetChapterPoint(*number)->text;
    return *number < 0 ? LoadAndFormat(Text_ExportingIntro, name)
                       : LoadAndFormat(Text_ExportingChapter, name, *number + 1, document.GetNumChapters());
}

// Whoever writes the image of a Video CD like one of a DVD gets a disc that no player reads.
CString DescribeSuccess(const BurnProject& job) {
    const bool hasCueSheet =
        job.IsImageWritten() && job.GetDiscImageType() == BurnProject::DiscImageType::ISO && !job.IsDVD();
    return hasCueSheet ? LoadAndFormat(Text_VideoCdFinished, OCFileName::GetTitle(job.GetDiscImagePath()) + u".cue")
                       : LoadResourceString(Text_Finished);
}

CString DescribeFailure(const BurnProject& job) {
    using enum BurnProject::ErrorCode;
    CString text = LoadResourceString(job.WasCancelled() ? UINT{Text_Cancelled} : UINT{Text_Failed});
    switch (job.WasCancelled() ? NoError : job.GetLastErrorCode()) {
    case ExportError:
        text += u" - " + LoadResourceString(Text_ExportingFailed);
        break;
    case EraseError:
        text += u" - " + LoadResourceString(Text_ErasingFailed);
        break;
    case RenderError:
        text += u" - " + LoadResourceString(Text_RenderingFailed);
        break;
    case BurnError:
        text += u" - " + LoadResourceString(Text_WritingFailed);
        break;
    default:
        break;
    }
    return job.GetErrorDetail().IsEmpty() ? text : text + u"\n\"" + job.GetErrorDetail() + u"\"";
}

} // namespace

CString DescribeAction(const BurnProject& job) {
    using enum BurnProject::State;
    switch (job.GetState()) {
    case Idle:
        return job.IsWritten() ? DescribeSuccess(job) : LoadResourceString(Text_Idle);
    case Erasing:
        return LoadResourceString(Text_ErasingDisc);
    case ExportCancelled:
    case RenderCancelled:
    case BurnCancelling:
    case EraseCancelling:
        return LoadResourceString(Text_Cancelling);
    case Failed:
        return DescribeFailure(job);
    case ExportingIntroAudio:
    case ExportingIntroVideo:
    case ExportingStages:
        return DescribeExport(job);
    case Rendering:
        return job.HasMenus() ? LoadAndFormat(Text_RenderingPage, job.GetRenderedPage() + 1,
                                              BurnUI::Instance()->GetDoc()->GetNumPages())
                              : LoadResourceString(Text_Rendering);
    case Burning:
        return LoadResourceString(Text_Writing) +
               (job.GetBurnMessage().IsEmpty() ? CString() : u" - " + job.GetBurnMessage());
    }
    return {};
}

CString DescribeTimeLeft(const BurnProject& job) {
    const int seconds = job.IsWritten() ? 0 : job.GetSecondsRemaining();
    return seconds < 0 ? LoadResourceString(Text_Unknown)
                       : FormatText(u"%02d:%02d:%02d", seconds / 3600, seconds % 3600 / 60, seconds % 60);
}

CString DescribeDisc(const CMediaInfo& disc, std::optional<bool> wantsDVD) {
    struct Texts {
        UINT none, wrong, erasable, full;
    };
    constexpr Texts Any{Text_NoDisc, Text_NoDisc, Text_DiscNotEmpty, Text_DiscFull};
    constexpr Texts ForDvd{Text_NoDVD, Text_WantsDVD, Text_DVDNotEmpty, Text_DVDFull};
    constexpr Texts ForCd{Text_NoCD, Text_WantsCD, Text_CDNotEmpty, Text_CDFull};
    const Texts& texts = !wantsDVD ? Any : *wantsDVD ? ForDvd : ForCd;
    const bool suits = (disc.suitsDVD && wantsDVD.value_or(true)) || (disc.suitsCD && !wantsDVD.value_or(false));
    return LoadResourceString(disc.kind == CMediaInfo::None ? texts.none
                              : !suits                      ? texts.wrong
                              : disc.isBlank                ? UINT{Text_DiscReady}
                              : disc.isErasable             ? texts.erasable
                                                            : texts.full);
}
