#pragma once

#include "engine/video/VideoCommand.h"

namespace OrvanAV::Cmd::Video {

// Takes a frame apart into its two fields.
class CFieldSplit : public CVideoCmd {
    DECLARE_DYNCREATE(CFieldSplit)
public:
    CFieldSplit() : CVideoCmd(1, 2) {}

protected:
    CmdResult Execute() override;
};

// Makes a frame of two fields, which come in the order of their time.
class CFieldWeave : public CBlendCmd {
    DECLARE_DYNCREATE(CFieldWeave)
public:
    InterlaceType m_interlacing = Interlace_BottomFirst;

protected:
    CmdResult Combine(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& first, CVideoFrame& second) override;
};

// Leaves the rows of one field.
class CFieldKill : public CVideoEffectCmd {
    DECLARE_DYNCREATE(CFieldKill)
public:
    int m_kill = 2; // the field that goes: 0, 1, or 2 for none

protected:
    CmdResult ProcessFrame(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& input) override;
};

// Moves the rows of a field to where those of the other one lie.
class CFieldShift : public CVideoEffectCmd {
    DECLARE_DYNCREATE(CFieldShift)
public:
    int m_interpolation = 3; // 0 copies rows, 1 linear, 2 cubic, 3 sharp cubic
    int m_field = 2;         // whose rows the output has

protected:
    CmdResult ProcessFrame(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& input) override;
};

// Makes one instant of a frame with two.
class CDeInterlaceCmd : public CVideoEffectCmd {
    DECLARE_DYNCREATE(CDeInterlaceCmd)
public:
    DeInterlaceMethod m_method = DeInterlace_FieldInterpolate;
    int m_keptField = 2;
    int m_interpolation = 3; // as in CFieldShift
    bool m_lineDouble = true;

protected:
    CmdResult ProcessFrame(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& input) override;
};

// Moves a frame by one row, so that its fields change places.
class CReInterlace : public CVideoEffectCmd {
    DECLARE_DYNCREATE(CReInterlace)
public:
    int m_mode = 0; // 1 moves it down, 2 up

protected:
    CmdResult ProcessFrame(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& input) override;
};

} // namespace OrvanAV::Cmd::Video
