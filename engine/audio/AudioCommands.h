#pragma once

// The commands that make a buffer of sound. Each delivers a CAudioData for its range, in samples of the render.

#include "engine/audioeffects/AudioEffect.h"
#include "engine/audioeffects/MaskEffect.h"
#include "engine/video/Command.h"

namespace OrvanAV {
class CAudioLevelsCache;
}

namespace OrvanAV::Cmd::Audio {

class CAudioData : public CData {
    DECLARE_DYNAMIC(CAudioData)
public:
    explicit CAudioData(CAudioFrame* frame) : m_frame(frame) {}
    CData* Clone() const override { return new CAudioData(Kernel::CPtr<CAudioFrame>(m_frame->Clone())); }

    CAudioFrame* GetFrame() const { return m_frame; }

private:
    Kernel::CPtr<CAudioFrame> m_frame;
};

class CAudioCmd : public CAVCmd {
    DECLARE_DYNAMIC(CAudioCmd)
public:
    void Serialize(CArchive& archive) override; // the range

    CTRange m_range;
    int m_channelCount = 2;

protected:
    explicit CAudioCmd(int inputCount) : CAVCmd(inputCount, 1) {}
    CmdResult Execute() override;
    // The output; null: failed. The frame that comes in may be handed on.
    virtual Kernel::CPtr<CAudioFrame> Produce() = 0;
    CAudioFrame* GetInput(int index) const;                   // or null
    Kernel::CPtr<CAudioFrame> GetChangeable(int index) const; // a copy when others hold the input too
};

class CNullSource : public CAudioCmd {
    DECLARE_DYNCREATE(CNullSource)
public:
    CNullSource() : CAudioCmd(0) {}

protected:
    Kernel::CPtr<CAudioFrame> Produce() override;
};

class CAdd : public CAudioCmd {
    DECLARE_DYNCREATE(CAdd)
public:
    explicit CAdd(int inputCount = 2) : CAudioCmd(inputCount) {}

protected:
    Kernel::CPtr<CAudioFrame> Produce() override;
};

class CMask : public CAudioCmd {
    DECLARE_DYNCREATE(CMask)
public:
    explicit CMask(const CMaskEffect* effect = nullptr) : CAudioCmd(1), m_effect(effect) {}
    void Serialize(CArchive& archive) override;

protected:
    Kernel::CPtr<CAudioFrame> Produce() override;

private:
    const Kernel::CPtr<const CMaskEffect> m_effect;
};

// From the first input to the second as the envelope says: 0 to 1.
class CMix : public CAudioCmd {
    DECLARE_DYNCREATE(CMix)
public:
    explicit CMix(std::unique_ptr<CEnvelope<double>> envelope = nullptr,
                  const Kernel::CPtr<SoundReadAhead>& readAhead = nullptr)
        : CAudioCmd(2), m_envelope(std::move(envelope)), m_readAhead(readAhead) {}
    void Serialize(CArchive& archive) override;

protected:
    Kernel::CPtr<CAudioFrame> Produce() override;

private:
    Kernel::CPtr<CAudioFrame> TakeInput();

    const std::unique_ptr<CEnvelope<double>> m_envelope;
    const Kernel::CPtr<SoundReadAhead> m_readAhead; // of the first input
};

class CAudioProcEffect : public CAudioCmd {
    DECLARE_DYNCREATE(CAudioProcEffect)
public:
    explicit CAudioProcEffect(const CAudioEffectEnvelopeWrapper* wrapper = nullptr)
        : CAudioCmd(1), m_wrapper(wrapper) {}
    void Serialize(CArchive& archive) override;

protected:
    Kernel::CPtr<CAudioFrame> Produce() override;

private:
    const Kernel::CPtr<const CAudioEffectEnvelopeWrapper> m_wrapper;
    Kernel::CPtr<CAudioEffectOp> m_op;
};

// Lets the sound through and notes how loud it is.
class CMeter : public CAudioCmd {
    DECLARE_DYNCREATE(CMeter)
public:
    static constexpr std::uint32_t Master = 0; // the source that stands for all of the film

    explicit CMeter(CAudioLevelsCache* levels = nullptr, std::uint32_t source = Master);
    ~CMeter() override;

    int m_sampleRate = 48'000; // of the range

protected:
    Kernel::CPtr<CAudioFrame> Produce() override;

private:
    const Kernel::CPtr<CAudioLevelsCache> m_levels;
    const std::uint32_t m_source;
};

// In the form that devices and files take: interleaved.
class CTerminateCmd : public CAudioCmd {
    DECLARE_DYNCREATE(CTerminateCmd)
public:
    CTerminateCmd() : CAudioCmd(1) {}

    CPCMFormat m_format;

protected:
    Kernel::CPtr<CAudioFrame> Produce() override;
};

} // namespace OrvanAV::Cmd::Audio
