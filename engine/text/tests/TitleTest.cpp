#include "engine/effects/TextParams.h"
#include "engine/foundation/StreamInfo.h"
#include "engine/text/Animators.h"
#include "engine/text/TextAttributes.h"
#include "engine/text/TextZoomFadeParams.h"
#include "engine/text/tests/AnimatorNames.h"
#include "engine/text/tests/Pictures.h"
#include "platform/base/File.h"
#include "platform/drawing/FilterManager.h"
#include "platform/story/Commands.h"

#include <thread>

namespace OrvanAV::Sources {
namespace {

using namespace OrvanGDI;
using Story::GlyphAtt;
using Story::GlyphInt;
using Title = Kernel::CPtr<CTextParams>;
using Titles = WithFonts;

const CRect Frame(0, 0, 320, 120);

Title MakeTitle(const CString& text, int points = 36) {
    const Title title = new CTextParams;
    title->SetDIBFormat(CDIBFormat(Frame.Size()));
    title->SetText(text, points);
    return title;
}

template<class Kind, class Value>
void Style(const Title& title, Kind kind, const Value& value, int first = 0, int count = -1) {
    Story::CStory& story = *title->GetWritableColumn()->GetStory();
    story.Apply(first, count < 0 ? story.GetLength() + 1 : count, Story::CGlyphAttsDelta(kind, value));
}

CTextPenAtt* MakeOutline(double width, COLORREF colour, bool behind) {
    CPen pen(width, colour);
    pen.GetLineStyle()->SetBehindFill(behind);
    return new CTextPenAtt(pen, {});
}

Title MakeRichTitle() {
    const Title title = MakeTitle(u"Rich title\nin two lines", 30);
    title->GetWritableColumn()->GetStory()->Apply(0, 0, Story::CParaAttsDelta{{}, Story::Right});
    Style(title, Story::GlyphBool::Bold, true, 0, 4);
    Style(title, GlyphInt::Underline, 1, 5, 5);
    Style(title, Story::GlyphBool::Italic, true, 11, 2);
    Style(title, Story::GlyphString::Face, CString(u"Liberation Serif"), 14, 9);
    Style(title, GlyphAtt::Fill, new CTextFillAtt(MakeGradient<CFillLinear>(RGB(255, 220, 0), RGB(255, 0, 90)), {}));
    Style(title, GlyphAtt::Transparency, new CTextTransAtt(CTransparencyFlat(150), {}), 18, 5);
    Style(title, GlyphAtt::Pen, MakeOutline(3000, RGB(0, 0, 120), true), 0, 10);
    Style(title, GlyphAtt::Effects, new CTextEffectsAtt(MakeShadow(4, 3, 0.8)));
    return title;
}

Kernel::CPtr<CBitmap> Render(const CTextParams& title, const CAnimatorParams* animator = nullptr,
                             const CRect& rect = Frame) {
    const Kernel::CPtr<CSourceOp> operation = static_cast<CSourceOp*>(title.CreateTarget());
    title.SetIntoTarget(operation);
    if (animator) {
        animator->SetIntoTarget(operation);
    }
    CBitmapAllocator allocator;
    Kernel::CPtr<CVideoFrame> frame;
    EXPECT_EQ(operation->Render(frame, &allocator, {}, rect), CmdDone);
    return frame->GetBitmap();
}

std::vector<BYTE> Store(const Title& title) {
    CSharedFile file;
    CArchive archive(&file, CArchive::store);
    archive << title;
    archive.Close();
    std::vector<BYTE> bytes(file.GetLength());
    file.SeekToBegin();
    file.Read(bytes.data(), static_cast<UINT>(bytes.size()));
    return bytes;
}

Title Load(const std::vector<BYTE>& bytes) {
    CSharedFile file;
    file.Write(bytes.data(), static_cast<UINT>(bytes.size()));
    file.SeekToBegin();
    CArchive archive(&file, CArchive::load);
    Title title;
    archive >> title;
    title->SetDIBFormat(CDIBFormat(Frame.Size()));
    return title;
}

TEST_F(Titles, LookAsTheirReferencePictures) {
    const Title scripts = MakeTitle(u"Ωμέγα שלום مرحبا 12", 22);
    Style(scripts, Story::GlyphString::Face, CString(u"DejaVu Sans"));
    Style(scripts, GlyphAtt::Fill, new Story::CColorRGBAtt(RGB(255, 0, 0)), 13, 3); // within a word, which stays joined
    const Title turned = MakeTitle(u"Turned");
    Style(turned, GlyphAtt::Effects, new CTextEffectsAtt(MakeShadow(8, 2)));
    Style(turned, GlyphAtt::Pen, MakeOutline(1000, RGB(0, 160, 0), false));
    turned->SetSourceTransform(O2DLtTranslate(-160, -50) + O2DLtRotate(2500) + O2DLtTranslate(160, 60));

    for (const auto& [name, title] : {std::pair{"rich", MakeRichTitle()}, {"scripts", scripts}, {"turned", turned}}) {
        const Kernel::CPtr<CBitmap> picture = Render(*title);
        ExpectReference(*picture, name, 30);
        const CRect promised = title->GetSourceRect(nullptr);
        EXPECT_EQ(promised | GetPainted(*picture), promised) << name;
    }
}

TEST_F(Titles, StandWithTheirBaselineOnTheMiddleOfTheFrame) {
    const Title title = MakeTitle(u"HIH");
    const CRect painted = GetPainted(*Render(*title));
    EXPECT_NEAR(painted.left + painted.right, Frame.Width(), 1);
    EXPECT_EQ(painted.bottom, Frame.Height() / 2);
    EXPECT_EQ(GetPixel(*Render(*title), 160, 50), 0xFFFFFFFF); // white, to be seen on an empty film
    EXPECT_EQ(title->GetTextRect(), painted);

    double x = 0.5, y = 0.5;
    title->DoScale(x, y);
    EXPECT_NEAR(GetPainted(*Render(*title)).Width(), painted.Width() / 2, 2);
}

TEST_F(Titles, LookTheSameInEveryPartAndPlace) {
    const Title title = MakeRichTitle();
    const Kernel::CPtr<CBitmap> whole = Render(*title);
    EXPECT_EQ(CountDifferences(*Render(*title, nullptr, {100, 50, 200, 100}), *whole, {100, 50}), 0);
    title->SetSourceTransform(O2DLtTranslate(7, -3));
    EXPECT_EQ(CountDifferences(*Render(*title, nullptr, Frame + CPoint(7, -3)), *whole), 0);

    Style(title, GlyphInt::Size, 20000); // the picture that was kept is of no use now
    EXPECT_GT(CountDifferences(*Render(*title, nullptr, Frame + CPoint(7, -3)), *whole), 500);
}

TEST_F(Titles, ShareTheirTextUntilItIsWritten) {
    const Title typed = MakeTitle(u"One");
    const Title copy = typed->Clone(), again = typed->Clone(), ofCopy = copy->Clone();
    EXPECT_FALSE(*copy == *typed);
    EXPECT_TRUE(*again == *copy); // describing a film clones no text that has not changed
    EXPECT_TRUE(*ofCopy == *copy);

    const CTextColumn* const edited = typed->GetColumn();
    typed->SetText(u" more", 36);
    ofCopy->SetText(u"No ", 36);
    EXPECT_EQ(typed->GetColumn(), edited); // undo steps point at its story
    EXPECT_EQ(Title(typed->Clone())->GetColumn()->GetStory()->GetText(), u"One more");
    EXPECT_EQ(ofCopy->GetColumn()->GetStory()->GetText(), u"No One");
    EXPECT_EQ(copy->GetColumn()->GetStory()->GetText(), u"One");
    EXPECT_GT(typed->GetTextRect().Width(), 2 * copy->GetTextRect().Width());
}

TEST_F(Titles, AreReadAsTheyWereWrittenOrRefused) {
    const Title title = MakeRichTitle();
    const std::vector<BYTE> bytes = Store(title);
    EXPECT_EQ(Store(Load(bytes)), bytes); // though its letters no longer share their attributes
    EXPECT_EQ(CountDifferences(*Render(*Load(bytes)), *Render(*title)), 0);
    EXPECT_EQ(Load(Store(MakeTitle(u"", 72)))->GetColumn()->GetStory()->GetContent().GetAtts(0).Get(GlyphInt::Size),
              72000);
    EXPECT_FALSE(Load(Store(new CTextParams))->GetColumn());

    const Title small = MakeTitle(u"a\nb", 8);
    Style(small, GlyphAtt::Pen, MakeOutline(500, 0, true));
    Style(small, GlyphAtt::Effects, new CTextEffectsAtt(MakeShadow(2, 1)), 0, 1);
    const std::vector<BYTE> sound = Store(small);
    for (std::size_t i = 0; i < sound.size(); ++i) {
        std::vector<BYTE> damaged = sound;
        damaged[i] ^= i % 2 ? 0x3F : 0xC1;
        try {
            Render(*Load(damaged), nullptr, {150, 50, 170, 70});
        } catch (CException* refusal) {
            refusal->Delete();
        }
    }
}

TEST_F(Titles, TakeOverTheTransformsThatTheyCanDraw) {
    const O2DLtPlanar turn = O2DLtScale(2, 3) + O2DLtRotate(3000),
                      leaning = Kernel::CMatrix{1, 0, 0, 0, 1, 0, 0, 1e-3, 1};
    const struct {
        GlyphAtt kind;
        Kernel::CPtr<const Story::CAtt> att;
        bool leans;
        O2DLtPlanar ofTurn;
    } cases[] = {{GlyphAtt::Fill, new CTextFillAtt(CFillSolid(RGB(1, 2, 3)), {}), true, turn},
                 {GlyphAtt::Fill, new CTextFillAtt(MakeGradient<CFillRadial>(0, 1), {}), false, turn},
                 {GlyphAtt::Transparency, new CTextTransAtt(MakeGradient<CTransparencyLinear>(0, 1), {}), false, turn},
                 {GlyphAtt::Pen, new CTextPenAtt, true, turn},
                 {GlyphAtt::Pen, MakeOutline(10, 0, false), false, turn},
                 {GlyphAtt::Effects, new CTextEffectsAtt(MakeShadow(1, 1)), false, O2DLtScale(2, 3)}};
    for (const auto& [kind, att, leans, ofTurn] : cases) {
        const Title title = MakeTitle(u"abc");
        Style(title, kind, att, 1, 1);
        O2DLtPlanar accepted;
        EXPECT_EQ(Title(title->Clone())->DoTransform(leaning, accepted), leans);
        EXPECT_TRUE(title->DoTransform(turn, accepted) && accepted.IsAlmostEqual(ofTurn, 1e-9));
    }
}

TEST_F(Titles, OfTheFirstFilmsFindTheirAlignedPlace) {
    const Title title = MakeTitle(u"Hg");
    CTextParams::CData data;
    data.SetAlignH(data.AlignH_Right);
    data.SetAlignV(data.AlignV_Top);
    data.SetAlignPoint({0.75, 0.25});
    data.SetScroll(Scroll_Up);
    title->SetData(data);
    title->SetSourceTransform(title->ConvertAlignment());
    const CRect painted = GetPainted(*Render(*title));
    EXPECT_NEAR(painted.right, 240, 1);
    EXPECT_NEAR(painted.top, 30, 1);

    O2DDblPoint anchor, point;
    title->SetProgress(0.25);
    title->GetAlignPoints(anchor, point, true);
    EXPECT_EQ(anchor, O2DDblPoint(1, 0.25));
    EXPECT_EQ(point, O2DDblPoint(0.75, 0.75));
}

TEST_F(Titles, ZoomAndFadeInPieceByPiece) {
    using Animator = Animators::CTextZoomFadeParams;
    const Title title = MakeTitle(u"ab cd\nef", 24);
    title->SetSourceTransform(O2DLtTranslate(-60, 0)); // an animated title keeps its place
    const Kernel::CPtr<CBitmap> resting = Render(*title);
    const CRect all = GetPainted(*resting);
    const auto at = [&](Animator::TextUnit unit, double scale, double progress) {
        Animator animator;
        animator.SetUnit(unit);
        animator.SetScale(scale);
        animator.SetProgress(progress);
        const Kernel::CPtr<CBitmap> picture = Render(*title, &animator);
        EXPECT_EQ(title->GetSourceRect(&animator) | GetPainted(*picture), title->GetSourceRect(&animator));
        return picture;
    };
    EXPECT_TRUE(GetPainted(*at(Animator::Unit_All, 2, 0)).IsRectEmpty());
    EXPECT_NEAR(GetPainted(*at(Animator::Unit_All, 2, 0.5)).Width(), all.Width() * 1.5, 2);
    int before = 0;
    for (const auto unit : {Animator::Unit_Character, Animator::Unit_Word, Animator::Unit_Line}) {
        EXPECT_EQ(CountDifferences(*at(unit, 2, 1), *resting), 0);
        const CRect first = GetPainted(*at(unit, 1, 0.1));
        EXPECT_GT(first.Width(), std::exchange(before, first.Width()) + 10);
        EXPECT_LE(first.bottom, 61);
    }
}

Kernel::CPtr<CBitmap> RenderAt(const Title& title, CAnimatorParams& animator, double progress) {
    animator.SetProgress(progress);
    const Kernel::CPtr<CBitmap> picture = Render(*title, &animator);
    EXPECT_EQ(title->GetSourceRect(&animator) | GetPainted(*picture), title->GetSourceRect(&animator));
    return picture;
}

TEST_F(Titles, ComeFromNothingToRestWithEveryAnimator) {
    using Animator = Animators::CTextAnimatorParams;
    const Title title = MakeRichTitle();
    const Kernel::CPtr<CBitmap> resting = Render(*title), nothing = MakeBitmap(Frame.Width(), Frame.Height());
    for (const std::string name : AnimatorNames) {
        const Kernel::CPtr<Animator> animator = CreateAnimator(name);
        for (const auto unit : {Animator::Unit_Character, Animator::Unit_All}) {
            SCOPED_TRACE(name + " " + std::to_string(unit));
            animator->SetUnit(unit);
            const CBitmap& last = animator->IsInOrOutAnimation() ? *resting : *nothing;
            EXPECT_LT(CountDifferences(*RenderAt(title, *animator, 0), *nothing), 1);
            EXPECT_LT(CountDifferences(*RenderAt(title, *animator, 1e-4), *nothing), name == "Type" ? 1000 : 1);
            EXPECT_LT(CountDifferences(*RenderAt(title, *animator, 1 - 1e-4), last), 50);
            EXPECT_LT(CountDifferences(*RenderAt(title, *animator, 1), last), 20); // where neighbours overlap
            const Kernel::CPtr<CBitmap> between = RenderAt(title, *animator, 0.45);
            EXPECT_GT(std::min(CountDifferences(*between, *nothing), CountDifferences(*between, *resting)), 50);
        }
    }
}

TEST_F(Titles, MoveTheWayThatIsSet) {
    using namespace Animators;
    const Title title = MakeTitle(u"H", 20);
    const CRect rest = GetPainted(*Render(*title));
    const auto side = [&](CTextAnimatorParams& animator, double progress) { // of its place
        const CSize by = GetPainted(*RenderAt(title, animator, progress)).CenterPoint() - rest.CenterPoint();
        return CSize(std::clamp(by.cx / 3, -1, 1), std::clamp(by.cy / 3, -1, 1));
    };
    for (const auto& [direction, way] : {std::pair(Direction::Left, CSize(-1, 0)), {Direction::Down, {0, 1}}}) {
        CTextSlideParams slide;
        slide.SetDirection(direction);
        EXPECT_EQ(side(slide, 0.5), -way);
        CTextScrollParams scroll;
        scroll.SetDirection(direction);
        EXPECT_EQ(side(scroll, 0.8), way);
    }
    CTextRainParams rain;
    rain.SetDirection(Direction::Up);
    EXPECT_EQ(side(rain, 0.7), CSize(0, 1));
    CTextSpiralParams spiral; // from twelve o'clock
    EXPECT_EQ(side(spiral, 0.25), CSize(1, 0));
    CTextPopUpParams popUp;
    EXPECT_EQ(GetPainted(*RenderAt(title, popUp, 0.2)).bottom, rest.bottom);
}

TEST_F(Titles, GlowInTheirColourAndKeepTheirShadow) {
    const Title title = MakeTitle(u"H", 20);
    const CRect letter = GetPainted(*Render(*title));
    Style(title, GlyphAtt::Effects, new CTextEffectsAtt(MakeShadow(80, 0)));
    Animators::CTextGlowParams glow;
    glow.SetColour(0xFF8000);
    const Kernel::CPtr<CBitmap> picture = RenderAt(title, glow, 0.5);
    EXPECT_EQ(GetPixel(*picture, letter.left - 3, letter.CenterPoint().y) & 0xFFFFFF, 0xFF8000u);
    EXPECT_NEAR(GetPainted(*picture).right, letter.right + 80, 1);
}

TEST_F(Titles, AreDrawnByManyThreadsWhileTheyAreTyped) {
    const Title typed = MakeRichTitle();
    const Title shared = typed->Clone();
    std::vector<std::jthread> threads;
    std::vector<Kernel::CPtr<CBitmap>> pictures(4);
    for (Kernel::CPtr<CBitmap>& picture : pictures) {
        threads.emplace_back([&] { picture = Render(*Title(shared->Clone())); });
    }
    typed->SetText(u"more", 12);
    threads.clear();
    for (const Kernel::CPtr<CBitmap>& picture : pictures) {
        EXPECT_EQ(CountDifferences(*picture, *Render(*MakeRichTitle())), 0);
    }
}

} // namespace
} // namespace OrvanAV::Sources
