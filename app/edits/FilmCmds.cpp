#include "app/edits/FilmCmds.h"

#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/document/VideoObjects.h"
#include "app/edits/Texts.h"
#include "engine/foundation/PictureUtilities.h"
#include "ui/program/Program.h"

#include <cmath>

using namespace OrvanAV;
using namespace Timeline;

CDocSettingsCmd::CDocSettingsCmd(CKestravaDoc& document, const CAudioStreamInfo* audio, const CVideoStreamInfo* video)
    : m_document(document) {
    if (audio) {
        auto stereo = audio->Clone();
        stereo->GetPCMFormat().SetBitsPerSample(16);
        stereo->GetPCMFormat().SetChannelCount(2);
        m_audio = std::move(stereo);
    }
    if (video) {
        auto steady = video->Clone();
        if (std::fabs(video->GetFrameRate()) <= 1e-6 || video->IsVariableRate()) {
            steady->SetFrameRate(document.GetTimeline()->GetVideoMaster()->GetStreamInfo()->GetFrameRate());
        }
        m_video = std::move(steady);
    }
}

CString CDocSettingsCmd::GetDescription(int) const {
    return LoadResourceString(Text_ProjectSettings);
}

bool CDocSettingsCmd::IsNoOp() const {
    const CTimeline& timeline = *m_document.GetTimeline();
    return (!m_audio || *m_audio == *timeline.GetAudioMaster()->GetStreamInfo()) &&
           (!m_video || *m_video == *timeline.GetVideoMaster()->GetStreamInfo());
}

void CDocSettingsCmd::Change() {
    SwapFormats();
    if (!m_video) {
        return;
    }
    // Measured from the frame for which its values were made, each is as it was when the old frame comes back.
    struct Scaler : CEnvelopeTraverser {
        Scaler(SavedValues<CKeyframeEnvelope, double>& scales, const CDIBFormat& from, const CDIBFormat& to)
            : scales(scales), from(from), to(to) {}
        Visit_Result VisitKeyframeEnvelope(CKeyframeEnvelope* envelope) override {
            scales.Keep(envelope, envelope->GetSpatialScale());
            const CDIBFormat& made = envelope->GetReferenceFormat();
            envelope->MultiplyScale(GetScaleForVideoFormat(made, to) / GetScaleForVideoFormat(made, from));
            return Visit_Continue;
        }
        SavedValues<CKeyframeEnvelope, double>& scales;
        const CDIBFormat &from, &to;
    };
    CVideoMaster* const master = m_document.GetTimeline()->GetVideoMaster();
    const auto& old = static_cast<const CVideoStreamInfo&>(*m_video);
    Scaler(m_scales, old.GetDIBFormat(), master->GetStreamInfo()->GetDIBFormat()).Traverse(master);
}

void CDocSettingsCmd::Exchange() {
    SwapFormats();
    m_scales.Exchange([](const CKeyframeEnvelope& envelope) { return envelope.GetSpatialScale(); },
                      [](CKeyframeEnvelope& envelope, double scale) { envelope.SetSpatialScale(scale); });
}

void CDocSettingsCmd::SwapFormats() {
    const CTimeline& timeline = *m_document.GetTimeline();
    const auto swap = [](CMediaObject& master, std::unique_ptr<CMediaStreamInfo>& other) {
        if (other) {
            auto old = master.GetStreamInfo()->Clone();
            master.SetStreamInfo(*other);
            other = std::move(old);
        }
    };
    swap(*timeline.GetAudioMaster(), m_audio);
    swap(*timeline.GetVideoMaster(), m_video);
}

void CDocSettingsCmd::TellBefore() const {
    Notify(Hint_BeforeFormatChange);
}
void CDocSettingsCmd::TellAfter() const {
    Notify(Hint_FormatChanged);
}

MoveCaretCmd::MoveCaretCmd(CTPos target) : m_from(GetOpenDocument()->GetCaret()), m_to(target) {}

void MoveCaretCmd::Exchange() {
    if (GetOpenDocument()->GetCaret() == m_from) {
        GetOpenDocument()->Seek(m_to);
        m_to = GetOpenDocument()->GetCaret(); // on a frame
    }
    std::swap(m_from, m_to);
}

CString CGalleryCmd::GetDescription(int) const {
    return LoadResourceString(Text_MediaPane);
}
