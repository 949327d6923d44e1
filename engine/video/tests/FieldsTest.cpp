#include "engine/video/Fields.h"

#include <gtest/gtest.h>

using namespace OrvanAV;
using namespace OrvanAV::Cmd;
using namespace OrvanAV::Cmd::Video;

namespace {

// Delivers a frame: one whose rows hold their number times ten, or another one's.
class NumberedRows : public CVideoSourceCmd {
public:
    explicit NumberedRows(const CVideoFrame& other) : frame(other.Clone()) {}
    explicit NumberedRows(const CRect& rect, InterlaceType type = Interlace_None) : frame(new CVideoFrame) {
        frame->SetBitmap(new CBitmap);
        frame->GetBitmap()->Create(rect.Width(), rect.Height(), 24);
        for (int y = rect.top; y < rect.bottom; ++y) {
            frame->GetBitmap()->Clear(static_cast<DWORD>(y) * 0x0A0A0A,
                                      {0, y - rect.top, rect.Width(), y + 1 - rect.top});
        }
        frame->SetLogicalRect(rect);
        frame->SetValidRect({CPoint(), rect.Size()});
        frame->SetFieldInfo(type);
    }
    CRect GetSourceRect() const override { return frame->GetLogicalRect(); }

    const Kernel::CPtr<CVideoFrame> frame;

private:
    CmdResult ProduceFrame(Kernel::CPtr<CVideoFrame>& output) override { return output = frame, CmdDone; }
};

std::vector<int> GetRows(const CVideoFrame& frame) {
    std::vector<int> rows;
    const CRect& valid = frame.GetValidRect();
    for (int y = valid.top; y < valid.bottom; ++y) {
        const BYTE* const first = frame.GetBitmap()->GetBits(CPoint(valid.left, y));
        const BYTE* const last = frame.GetBitmap()->GetBits(CPoint(valid.right - 1, y));
        rows.push_back(first[0] == last[2] ? first[0] : -1);
    }
    return rows;
}

const CVideoFrame& GetOutput(const CCmd& command, int index = 0) {
    return *static_cast<const CVideoData*>(command.GetOutputPin(index)->GetData())->GetFrame();
}

// Lets a command work on such frames. Whether somebody else uses these must not show.
void PullThrough(CVideoCmd& command, const std::vector<Kernel::CPtr<NumberedRows>>& sources, const CRect& wanted,
                 bool shared) {
    static CBitmapAllocator allocator;
    command.SetBitmapAllocator(&allocator);
    std::vector<CContextPtr<CVideoFrame>> others;
    for (std::size_t i = 0; i < sources.size(); ++i) {
        if (shared) {
            others.emplace_back(sources[i]->frame);
        }
        ConnectPins(sources[i]->GetOutputPin(0), command.GetInputPin(static_cast<int>(i)));
    }
    for (int i = 0; i < command.GetOutputCount(); ++i) {
        const CVideoConfig config(wanted);
        command.GetOutputPin(i)->SetConfig(&config);
    }
    const std::vector<int> before = GetRows(*sources[0]->frame);
    ASSERT_EQ(command.Pull(), CmdDone);
    if (shared) {
        EXPECT_EQ(GetRows(*sources[0]->frame), before);
    }
    command.DisconnectAll();
}

constexpr CRect All(0, -100, 3, 100);
using Rows = std::vector<int>;

class FieldsTest : public testing::TestWithParam<bool> {};
INSTANTIATE_TEST_SUITE_P(AloneAndShared, FieldsTest, testing::Bool());

TEST_P(FieldsTest, SplitAndWovenAgain) {
    for (const InterlaceType type : {Interlace_TopFirst, Interlace_BottomFirst}) {
        const Kernel::CPtr<CFieldSplit> split(new CFieldSplit);
        PullThrough(*split, {new NumberedRows(CRect(0, 1, 3, 6), type)}, All, GetParam());
        const CVideoFrame &even = GetOutput(*split, 0), &odd = GetOutput(*split, 1);
        EXPECT_EQ(GetRows(even), Rows({20, 40}));
        EXPECT_EQ(even.GetLogicalRect(), CRect(0, 1, 3, 3));
        EXPECT_EQ(GetRows(odd), Rows({10, 30, 50}));
        EXPECT_EQ(odd.GetLogicalRect(), CRect(0, 0, 3, 3));
        EXPECT_EQ(even.GetFieldInfo().time, type == Interlace_TopFirst ? CFieldInfo::First : CFieldInfo::Second);
        EXPECT_EQ(odd.GetFieldInfo().time, type == Interlace_TopFirst ? CFieldInfo::Second : CFieldInfo::First);

        const Kernel::CPtr<CFieldWeave> weave(new CFieldWeave);
        weave->m_interlacing = type;
        const Kernel::CPtr<NumberedRows> first = new NumberedRows(type == Interlace_TopFirst ? even : odd);
        const Kernel::CPtr<NumberedRows> second = new NumberedRows(type == Interlace_TopFirst ? odd : even);
        PullThrough(*weave, {first, second}, All, GetParam());
        EXPECT_EQ(GetRows(GetOutput(*weave)), Rows({10, 20, 30, 40, 50}));
        EXPECT_EQ(GetOutput(*weave).GetLogicalRect(), CRect(0, 1, 3, 6));
        EXPECT_EQ(GetOutput(*weave).GetFieldInfo().interlacing, type);
    }
}

TEST_P(FieldsTest, WovenFramesAreEmptyWhereAFieldEnds) {
    const Kernel::CPtr<CFieldWeave> weave(new CFieldWeave);
    PullThrough(*weave, {new NumberedRows(CRect(0, 1, 3, 4)), new NumberedRows(CRect(0, 1, 3, 2))}, All, GetParam());
    EXPECT_EQ(GetOutput(*weave).GetBitmap()->GetPixelFormat(), PixelFormat::Bgra32);
    EXPECT_EQ(GetRows(GetOutput(*weave)), Rows({10, 10, 0, 20, 0, 30}));
}

TEST_P(FieldsTest, OneFieldIsKept) {
    const struct {
        Field kill;
        CRect wanted;
        Rows rows;
    } cases[] = {{UpperField, All, {10, 30, 50}},
                 {LowerField, All, {20, 40}},
                 {WholeFrame, All, {10, 20, 30, 40, 50}},
                 {UpperField, {0, 1, 3, 2}, {30}}};
    for (const auto& [kill, wanted, rows] : cases) {
        const Kernel::CPtr<CFieldKill> command(new CFieldKill);
        command->m_kill = kill;
        PullThrough(*command, {new NumberedRows(CRect(0, 1, 3, 6))}, wanted, GetParam());
        EXPECT_EQ(GetRows(GetOutput(*command)), rows) << kill;
    }
}

TEST_P(FieldsTest, FieldsAreShiftedByHalfARow) {
    const struct {
        Field field;
        int interpolation;
        Rows rows;
    } cases[] = {{LowerField, 1, {5, 15, 25, 35, 45, 50}},
                 {UpperField, 1, {0, 5, 15, 25, 35, 45}},
                 {LowerField, 3, {5, 15, 25, 35, 45, 50}},
                 {UpperField, 0, {0, 10, 20, 30, 40, 50}}};
    for (const auto& [field, interpolation, rows] : cases) {
        const Kernel::CPtr<CFieldShift> command(new CFieldShift);
        command->m_field = field;
        command->m_interpolation = interpolation;
        PullThrough(*command, {new NumberedRows(CRect(0, 0, 3, 6))}, All, GetParam());
        EXPECT_EQ(GetRows(GetOutput(*command)), rows) << field << " " << interpolation;
    }
}

TEST_P(FieldsTest, OneInstantOfTwo) {
    const struct {
        DeInterlaceMethod method;
        Field kept;
        CRect wanted;
        Rows rows; // of 0, 10, 20, 30, 40, 50, 60, with row 3 from another moment
    } cases[] = {
        {DeInterlace_FieldInterpolate, UpperField, All, {0, 10, 20, 30, 40, 50, 60}},
        {DeInterlace_FieldInterpolate, LowerField, All, {10, 10, 105, 200, 125, 50, 50}},
        {DeInterlace_FieldMedian, UpperField, All, {0, 10, 20, 40, 40, 50, 60}},
        {DeInterlace_FieldMedian, UpperField, {0, 3, 3, 6}, {40, 40, 50}},
        {DeInterlace_BlendNormal, LowerField, All, {5, 58, 110, 78, 45, 53, 60}},
        {DeInterlace_BlendNormal, LowerField, {0, 3, 3, 5}, {78, 45}},
        {DeInterlace_None, UpperField, All, {0, 10, 20, 200, 40, 50, 60}},
    };
    for (const auto& [method, kept, wanted, rows] : cases) {
        const Kernel::CPtr<CDeInterlaceCmd> command(new CDeInterlaceCmd);
        command->m_method = method;
        command->m_keptField = kept;
        command->m_interpolation = 1;
        const Kernel::CPtr<NumberedRows> source(new NumberedRows(CRect(0, 0, 3, 7), Interlace_BottomFirst));
        source->frame->GetBitmap()->Clear(0xC8C8C8, {0, 3, 3, 4});
        PullThrough(*command, {source}, wanted, GetParam());
        EXPECT_EQ(GetRows(GetOutput(*command)), rows) << method << " " << kept;
        if (method == DeInterlace_FieldInterpolate) {
            EXPECT_EQ(GetOutput(*command).GetFieldInfo().time,
                      kept == UpperField ? CFieldInfo::Second : CFieldInfo::First);
        }
    }
}

TEST_P(FieldsTest, FieldsChangePlaces) {
    const struct {
        int mode;
        CRect wanted;
        Rows rows;
    } cases[] = {{1, {0, 0, 3, 5}, {10, 0, 10, 20, 30}},
                 {1, {0, 0, 3, 9}, {10, 0, 10, 20, 30, 40}},
                 {2, {0, 0, 3, 5}, {10, 20, 30, 40, 30}},
                 {0, {0, 0, 3, 5}, {0, 10, 20, 30, 40}}};
    for (const auto& [mode, wanted, rows] : cases) {
        const Kernel::CPtr<CReInterlace> command(new CReInterlace);
        command->m_mode = mode;
        PullThrough(*command, {new NumberedRows(CRect(0, 0, 3, 5))}, wanted, GetParam());
        EXPECT_EQ(GetRows(GetOutput(*command)), rows) << mode;
    }
}

} // namespace
