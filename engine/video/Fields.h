#pragma once

// A field is a frame of its own here, and rectangles of fields count their own rows.

#include "engine/video/VideoCommand.h"

namespace OrvanAV::Cmd::Video {

// Takes a frame apart into its two fields.
class CFieldSplit : public CVideoCmd {
    DECLARE_DYNCREATE(CFieldSplit)
public:
    CFieldSplit() : CVideoCmd(1, 2) {}

    CString GetName() const override { return u"Field Split"; }
    void Serialize(CArchive& archive) override;
    std::unique_ptr<CConfig> GetPreConfig(const CPin& output) override;

protected:
    void DeriveInputRects(std::span<CRect> inputs, std::span<const CRect> outputs) const override;
    CmdResult Execute() override;
};

// Makes a frame of two fields, which come in the order of their time.
class CFieldWeave : public CBlendCmd {
    DECLARE_DYNCREATE(CFieldWeave)
public:
    InterlaceType m_interlacing = Interlace_BottomFirst;

    CString GetName() const override { return u"Weave"; }
    void Serialize(CArchive& archive) override;
    void CopyFrom(const CCmd& other) override;
    void GetInputRects(CRect& first, CRect& second, const CRect& output) const override;
    CRect CombineRects(const CRect& first, const CRect& second) const override;

protected:
    CmdResult Combine(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& first, CVideoFrame& second) override;

private:
    // Of the first input.
    Field GetFirstField() const { return m_interlacing == Interlace_TopFirst ? UpperField : LowerField; }
};

// Leaves the rows of one field.
class CFieldKill : public CVideoEffectCmd {
    DECLARE_DYNCREATE(CFieldKill)
public:
    Field m_kill = WholeFrame; // the field that goes; WholeFrame: none

    CString GetName() const override;
    void Serialize(CArchive& archive) override;
    void CopyFrom(const CCmd& other) override;
    bool IsIdentity() const override { return m_kill == WholeFrame; }
    CRect GetRequiredRect(const CRect& output) const override;
    CRect GetAffectedRect(const CRect& input) const override;

protected:
    CmdResult ProcessFrame(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& input) override;
};

// Moves the rows of a field to where those of the other one lie.
class CFieldShift : public CVideoEffectCmd {
    DECLARE_DYNCREATE(CFieldShift)
public:
    int m_interpolation = 3;    // 0 copies rows, 1 linear, 2 cubic, 3 sharp cubic
    Field m_field = WholeFrame; // whose rows the output has; WholeFrame leaves them

    CString GetName() const override { return u"Field Shift"; }
    void Serialize(CArchive& archive) override;
    void CopyFrom(const CCmd& other) override;
    bool IsIdentity() const override { return m_interpolation == 0 || m_field == WholeFrame; }

protected:
    CmdResult ProcessFrame(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& input) override;
};

// Makes one instant of a frame with two: the rows of one field stay, those between them are made anew.
class CDeInterlaceCmd : public CVideoEffectCmd {
    DECLARE_DYNCREATE(CDeInterlaceCmd)
public:
    DeInterlaceMethod m_method = DeInterlace_FieldInterpolate;
    Field m_keptField = WholeFrame; // which is treated as UpperField
    int m_interpolation = 3;        // as in CFieldShift
    bool m_lineDouble = true;

    CString GetName() const override;
    void Serialize(CArchive& archive) override;
    void CopyFrom(const CCmd& other) override;
    bool IsIdentity() const override { return m_method == DeInterlace_None; }
    CRect GetRequiredRect(const CRect& output) const override;

protected:
    CmdResult ProcessFrame(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& input) override;

private:
    int GetKeptRows() const { return m_method != DeInterlace_BlendNormal && m_keptField == LowerField ? 1 : 0; }
};

// Moves a frame by one row, so that its fields change places.
class CReInterlace : public CVideoEffectCmd {
    DECLARE_DYNCREATE(CReInterlace)
public:
    int m_mode = 0; // 1 moves it down, 2 up

    CString GetName() const override { return u"Re-Interlace"; }
    void Serialize(CArchive& archive) override;
    void CopyFrom(const CCmd& other) override;
    CRect GetRequiredRect(const CRect& output) const override;
    CRect GetAffectedRect(const CRect& input) const override;

protected:
    CmdResult ProcessFrame(Kernel::CPtr<CVideoFrame>& output, CVideoFrame& input) override;
};

} // namespace OrvanAV::Cmd::Video
