#include "engine/video/VideoCommand.h"

#include <cstdlib>

namespace OrvanAV::Cmd::Video {

IMPLEMENT_DYNAMIC(CVideoData, CData)
IMPLEMENT_DYNAMIC(CVideoCmd, CAVCmd)
IMPLEMENT_DYNAMIC(CVideoEffectCmd, CVideoCmd)
IMPLEMENT_DYNAMIC(CVideoSourceCmd, CVideoCmd)
IMPLEMENT_DYNAMIC(CBlendCmd, CVideoCmd)

bool CVideoPreConfig::IsEqual(const CConfig& other) const {
    const auto* const video = dynamic_cast<const CVideoPreConfig*>(&other);
    return video && (video->m_rect == m_rect || (video->m_rect.IsRectEmpty() && m_rect.IsRectEmpty()));
}

void CVideoPreConfig::Merge(const CConfig& other) {
    if (const auto* const video = dynamic_cast<const CVideoPreConfig*>(&other)) {
        m_rect |= video->m_rect;
    }
}

CData* CVideoData::Clone() const {
    auto* const clone = new CVideoData(m_frame->Clone());
    if (IsValid()) {
        clone->SetValid();
    }
    return clone;
}

// --- All video commands --------------------------------------------------------------------------------------------
CVideoCmd::CVideoCmd(int inputCount, int outputCount) : CAVCmd(inputCount, outputCount) {
    SetPinDataClass(RUNTIME_CLASS(CVideoData));
}

void CVideoCmd::CopyFrom(const CCmd& other) {
    if (const auto* const video = dynamic_cast<const CVideoCmd*>(&other)) {
        CAVCmd::CopyFrom(other);
        SetMine(video->GetMine());
        SetThreadCount(video->GetThreadCount());
        m_allocator = video->m_allocator;
    }
}

CRect CVideoCmd::GetRect(const CPin* pin) {
    const auto* const config = dynamic_cast<const CVideoConfig*>(pin->GetConfig());
    return config ? config->GetRect() : CRect();
}

int CVideoCmd::GetOutputFormat(int index) const {
    const auto* const config = dynamic_cast<const CVideoConfig*>(GetOutputPin(index)->GetConfig());
    return config ? config->GetFormat() : CVideoConfig::AnyFormat;
}

CRect CVideoCmd::GetPreConfigRect(const CPin& input) {
    const CVideoPreConfig* const offer = AsVideo(input.GetPreConfig());
    return offer ? offer->GetRect() : CRect();
}

static double GetArea(const CRect& rect) {
    return std::abs(static_cast<double>(rect.Width()) * rect.Height());
}

double CVideoCmd::GetInputArea() const {
    double area = 0;
    for (int i = 0; i < GetInputCount(); ++i) {
        area += GetArea(GetInputRect(i));
    }
    return area;
}

double CVideoCmd::GetOutputArea() const {
    double area = 0;
    for (int i = 0; i < GetOutputCount(); ++i) {
        area += GetArea(GetOutputRect(i));
    }
    return area;
}

void CVideoCmd::DeriveInputConfigs(int) {
    std::vector<CRect> outputRects, inputRects(static_cast<std::size_t>(GetInputCount()));
    std::vector<int> outputFormats, inputFormats(inputRects.size(), CVideoConfig::AnyFormat);
    for (int i = 0; i < GetOutputCount(); ++i) {
        outputRects.push_back(GetOutputRect(i));
        outputFormats.push_back(GetOutputFormat(i));
    }
    DeriveInputRects(inputRects, outputRects);
    DeriveInputFormats(inputFormats, outputFormats);
    for (std::size_t i = 0; i < inputRects.size(); ++i) {
        GetInputPin(static_cast<int>(i))
            ->SetConfigQuiet(std::make_unique<CVideoConfig>(inputRects[i], inputFormats[i]));
    }
}

void CVideoCmd::DeriveInputRects(std::span<CRect> inputs, std::span<const CRect> outputs) const {
    std::fill(inputs.begin(), inputs.end(), outputs[0]);
}

void CVideoCmd::DeriveInputFormats(std::span<int> inputs, std::span<const int>) const {
    std::fill(inputs.begin(), inputs.end(), CVideoConfig::AnyFormat);
}

CVideoFrame* CVideoCmd::GetInputFrame(int index) const {
    const auto* const data = dynamic_cast<const CVideoData*>(GetInputPin(index)->GetData());
    return data ? data->GetFrame() : nullptr;
}

CmdResult CVideoCmd::Deliver(int index, CVideoFrame* frame) {
    if (!frame) {
        return CmdFailed;
    }
    const Kernel::CPtr<CData> data(new CVideoData(frame));
    return GetOutputPin(index)->SetData(data) ? CmdDone : CmdFailed;
}

Kernel::CPtr<CVideoFrame> CVideoCmd::CreateEmptyFrame() const {
    Kernel::CPtr<CBitmap> bitmap;
    if (!GetBitmapAllocator()->CreateBitmap(bitmap, 0, 0, PixelFormat::Bgra32, true, CBitmapAllocator::Any)) {
        return nullptr;
    }
    const Kernel::CPtr<CVideoFrame> frame(new CVideoFrame);
    frame->SetBitmap(bitmap);
    return frame;
}

// Both frames keep a use that nobody gives back.
Kernel::CPtr<CVideoFrame> CVideoCmd::ShareRect(CVideoFrame& frame, const CRect& logicalRect, const CRect& validRect) {
    const Kernel::CPtr<CVideoFrame> shared(frame.Share());
    frame.AddUse();
    shared->AddUse();
    shared->SetLogicalRect(logicalRect);
    shared->SetValidRect(validRect);
    return shared;
}

// --- One into one --------------------------------------------------------------------------------------------------
std::unique_ptr<CConfig> CVideoEffectCmd::GetPreConfig(const CPin&) {
    const CVideoPreConfig* const offer = AsVideo(GetInputPin(0)->QueryPreConfig());
    return std::make_unique<CVideoPreConfig>(offer ? GetAffectedRect(offer->GetRect()) : CRect());
}

void CVideoEffectCmd::DeriveInputRects(std::span<CRect> inputs, std::span<const CRect> outputs) const {
    inputs[0] = GetRequiredRect(outputs[0]);
}

CmdResult CVideoEffectCmd::Execute() {
    CVideoFrame* const input = GetInputFrame(0);
    if (!input) {
        return CmdFailed;
    }
    if (IsIdentity()) {
        return GetOutputPin(0)->SetData(GetInputPin(0)->GetData()) ? CmdDone : CmdFailed;
    }
    Kernel::CPtr<CVideoFrame> output;
    const CmdResult result = ProcessFrame(output, *input);
    return result == CmdDone ? Deliver(0, output) : result;
}

// --- Sources -------------------------------------------------------------------------------------------------------
std::unique_ptr<CConfig> CVideoSourceCmd::GetPreConfig(const CPin&) {
    return std::make_unique<CVideoPreConfig>(GetSourceRect());
}

CmdResult CVideoSourceCmd::Execute() {
    Kernel::CPtr<CVideoFrame> frame;
    const CmdResult result = ProduceFrame(frame);
    return result == CmdDone ? Deliver(0, frame) : result;
}

// --- Two into one --------------------------------------------------------------------------------------------------
std::unique_ptr<CConfig> CBlendCmd::GetPreConfig(const CPin&) {
    const CVideoPreConfig* const first = AsVideo(GetInputPin(0)->QueryPreConfig());
    const CVideoPreConfig* const second = AsVideo(GetInputPin(1)->QueryPreConfig());
    const bool isKnown = first && second;
    return std::make_unique<CVideoPreConfig>(isKnown ? CombineRects(first->GetRect(), second->GetRect()) : CRect());
}

void CBlendCmd::DeriveInputRects(std::span<CRect> inputs, std::span<const CRect> outputs) const {
    GetInputRects(inputs[0], inputs[1], outputs[0]);
}

CmdResult CBlendCmd::Execute() {
    CVideoFrame* const first = GetInputFrame(0);
    CVideoFrame* const second = GetInputFrame(1);
    if (!first || !second) {
        return CmdFailed;
    }
    Kernel::CPtr<CVideoFrame> output;
    const CmdResult result = Combine(output, *first, *second);
    return result == CmdDone ? Deliver(0, output) : result;
}

} // namespace OrvanAV::Cmd::Video
