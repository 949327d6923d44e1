#pragma once

// What all commands that make pictures share. Each is told which rectangle its reader needs, in the coordinates of the
// frame that it delivers, and makes no more than that.

#include "engine/foundation/BitmapAllocator.h"
#include "engine/foundation/MediaFrame.h"
#include "engine/video/Command.h"

#include <span>

namespace OrvanAV::Cmd::Video {

// What a command can deliver.
class CVideoPreConfig : public CConfig {
public:
    explicit CVideoPreConfig(const CRect& rect = {}) : m_rect(rect) {}
    const CRect& GetRect() const { return m_rect; }

    bool IsEqual(const CConfig& other) const override;
    std::unique_ptr<CConfig> Clone() const override { return std::make_unique<CVideoPreConfig>(*this); }
    void Merge(const CConfig& other) override;

private:
    CRect m_rect;
};

// A frame under way. Its uses are those of the frame: two objects with one frame see each other.
class CVideoData : public CData {
    DECLARE_DYNAMIC(CVideoData)
public:
    explicit CVideoData(CVideoFrame* frame) : m_frame(frame) {} // never null

    CVideoFrame* GetFrame() const { return m_frame; }
    CData* Clone() const override;
    void AddUse() const override { m_frame->AddUse(); }
    void ReleaseUse() const override { m_frame->ReleaseUse(); }
    bool IsShared() const override { return m_frame->GetUseCount() > 1; }

private:
    const Kernel::CPtr<CVideoFrame> m_frame;
};

class CVideoCmd : public CAVCmd {
    DECLARE_DYNAMIC(CVideoCmd)
public:
    void CopyFrom(const CCmd& other) override;
    double GetOwnCost() const override { return 2.0 * GetOutputArea(); }

    void SetBitmapAllocator(CBitmapAllocator* allocator) { m_allocator = allocator; }
    CBitmapAllocator* GetBitmapAllocator() const { return m_allocator; }

    // The rectangles that the readers need; empty before they said so.
    CRect GetInputRect(int index) const { return GetRect(GetInputPin(index)); }
    CRect GetOutputRect(int index) const { return GetRect(GetOutputPin(index)); }
    int GetOutputFormat(int index) const;
    CRect ClipToOutputRect(const CRect& rect, int index) const { return rect & GetOutputRect(index); }
    double GetInputArea() const; // in pixels, of all inputs
    double GetOutputArea() const;

protected:
    CVideoCmd(int inputCount, int outputCount);

    void DeriveInputConfigs(int output) override;
    // What is needed of the inputs for the given parts of the outputs.
    virtual void DeriveInputRects(std::span<CRect> inputs, std::span<const CRect> outputs) const;
    virtual void DeriveInputFormats(std::span<int> inputs, std::span<const int> outputs) const;

    CVideoFrame* GetInputFrame(int index) const; // null when there is none
    CmdResult Deliver(int index, CVideoFrame* frame);
    Kernel::CPtr<CVideoFrame> CreateEmptyFrame() const; // without any pixels; null when there is no memory
    // Another part of the same picture, without copying. From then on nobody writes into its pixels.
    static Kernel::CPtr<CVideoFrame> ShareRect(CVideoFrame& frame, const CRect& logicalRect, const CRect& validRect);
    static CRect GetPreConfigRect(const CPin& input); // what the producer said it can deliver; empty when it did not
    static const CVideoPreConfig* AsVideo(const CConfig* config) {
        return dynamic_cast<const CVideoPreConfig*>(config);
    }

private:
    static CRect GetRect(const CPin* pin);

    CBitmapAllocator* m_allocator = nullptr;
};

// Makes one picture out of one.
class CVideoEffectCmd : public CVideoCmd {
    DECLARE_DYNAMIC(CVideoEffectCmd)
public:
    std::unique_ptr<CConfig> GetPreConfig(const CPin& output) override;
    virtual CRect GetRequiredRect(const CRect& output) const { return output; } // of the input
    virtual CRect GetAffectedRect(const CRect& input) const { return input; }   // of the output

protected:
    CVideoEffectCmd() : CVideoCmd(1, 1) {}

    void DeriveInputRects(std::span<CRect> inputs, std::span<const CRect> outputs) const override;
    CmdResult Execute() override;
    // The frame that comes in may be shared: see CContextCount.
    virtual CmdResult ProcessFrame(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& input) = 0;
};

// Makes a picture out of nothing, or out of a file.
class CVideoSourceCmd : public CVideoCmd {
    DECLARE_DYNAMIC(CVideoSourceCmd)
public:
    std::unique_ptr<CConfig> GetPreConfig(const CPin& output) override;
    virtual CRect GetSourceRect() const { return {}; } // all that it can deliver

protected:
    CVideoSourceCmd() : CVideoCmd(0, 1) {}

    CmdResult Execute() override;
    virtual CmdResult ProduceFrame(Kernel::CPtr<CVideoFrame>& frame) = 0;
};

// Makes one picture out of two.
class CBlendCmd : public CVideoCmd {
    DECLARE_DYNAMIC(CBlendCmd)
public:
    std::unique_ptr<CConfig> GetPreConfig(const CPin& output) override;
    virtual void GetInputRects(CRect& first, CRect& second, const CRect& output) const { first = second = output; }
    virtual CRect CombineRects(const CRect& first, const CRect& second) const { return first | second; }

protected:
    CBlendCmd() : CVideoCmd(2, 1) {}

    void DeriveInputRects(std::span<CRect> inputs, std::span<const CRect> outputs) const override;
    CmdResult Execute() override;
    virtual CmdResult Combine(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& first, CVideoFrame& second) = 0;
};

} // namespace OrvanAV::Cmd::Video
