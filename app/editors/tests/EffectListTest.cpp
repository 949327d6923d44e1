// The effects of a clip in the Properties pane.

#include "app/editors/tests/PropertiesTest.h"
#include "app/edits/Selected.h"
#include "engine/description/Recorders.h"

#include <gmock/gmock.h>

using namespace Timeline;

namespace {

class EffectList : public PropertiesTest {
protected:
    EffectList() {
        for (const char* effect : {"Invert", "Greyscale", "Threshold"}) {
            Choose(effect, [] { Effects().Press("Add Effect..."); });
        }
    }
    static DialogUser Effects() { return Page(Page_Effects); }
    static CListBox& List() { return dynamic_cast<CListBox&>(*FindPage(Page_Effects)->GetDlgItem(100)); }
    static void SelectLine(int line) {
        List().SetCurSel(line);
        NotifyParentOfChange(List(), CN_LIST_CHOSEN);
    }
    static std::string Listed() { // the selected one in brackets
        std::string text;
        for (int line = 0; line < List().GetCount(); ++line) {
            const std::string name = List().GetText(line).ToUtf8();
            text += (line ? ", " : "") + (line == List().GetCurSel() ? "<" + name + ">" : name);
        }
        return text;
    }

    CSource& clip = Insert(ID_INSERT_BACKGROUND, 2);
};

TEST_F(EffectList, EachButtonIsOneStep) {
    const std::pair<const char*, const char*> steps[] = {
        {"Move Up", "Invert, <Threshold>, Greyscale"},
        {"Replace...", "Invert, <Solarize>, Greyscale"},
        {"Move Up", "<Solarize>, Invert, Greyscale"},
        {"Mute", "<Solarize [mute]>, Invert, Greyscale"},
        {"Move Down", "Invert, <Solarize [mute]>, Greyscale"},
        {"Delete", "Invert, <Greyscale>"},
        {"Delete", "<Invert>"},
        {"Delete", ""},
    };
    EXPECT_FALSE(Effects().IsEnabled("Move Down"));
    for (const auto& [button, listed] : steps) {
        const auto press = [label = button] { Effects().Press(label); };
        std::string_view(button).ends_with("...") ? Choose("Solarize", press) : press();
        EXPECT_EQ(Listed(), listed) << button;
    }
    Document().Undo(std::size(steps));
    EXPECT_EQ(List().GetCount(), 3);
    EXPECT_EQ(clip.GetMediaObject()->GetEffectGroup()->GetChild()->Rightmost()->GetName(), u"Threshold");
}

TEST_F(EffectList, TheFieldsOfTheSelectedEffectOutlastTheirEdits) {
    const HWND field = Effects().Find("Threshold").control->m_hWnd;
    Effects().Set("Threshold", "10");
    EXPECT_TRUE(Effects().Find("Threshold").control->m_hWnd == field);
    Document().Undo();
    EXPECT_NE(Effects().Read("Threshold"), "10.0%");

    SelectLine(0);
    EXPECT_EQ(Effects().Read("Opacity"), "100.0%");
}

TEST_F(EffectList, ASelectedEffectGetsKeysAndIsReplacedInItsPlace) {
    Effects().Press("Move Up");
    Effects().Press("Select");
    Document().Seek(At(4));
    Page(Page_Key).Press("Add Keyframe");
    Page(Page_Key).Set("Threshold", "90");
    CEffectBase& first = *clip.GetMediaObject()->GetEffectGroup()->GetChild();
    const auto& keys = dynamic_cast<CEffect&>(*first.GetRightSibling()).GetEnvelope();
    ASSERT_EQ(keys.GetKeyCount(), 2);
    EXPECT_FALSE(*keys.GetKeyParams(0) == *keys.GetKeyParams(1));

    Page(Page_Properties).Press("Solo");
    EXPECT_TRUE(first.GetRightSibling()->IsSoloed());
    Choose("Solarize", [] { Page(Page_Properties).Press("Gallery..."); });
    EXPECT_EQ(first.GetRightSibling()->GetName(), u"Solarize");
    EXPECT_EQ(Page(Page_Key).Read("Opacity"), "100.0%");
}

TEST_F(EffectList, AGroupIsPassedAsAWholeAndHasAListOfItsOwn) {
    Press(ID_INSERT_VIDEO_EFFECT_GROUP);
    EXPECT_EQ(Page(Page_Key).Read("Opacity"), "100.0%");
    Choose("Solarize", [] { Effects().Press("Add Effect..."); });
    EXPECT_EQ(Listed(), "<Solarize>");

    Select<SourceSelection>(clip);
    SelectLine(2);
    Effects().Press("Move Down");
    EXPECT_THAT(Listed(), testing::MatchesRegex("Invert, Greyscale, Effect Group[^,]*, <Threshold>"));
    SelectLine(2);
    EXPECT_FALSE(Effects().IsEnabled("Replace..."));
}

TEST_F(EffectList, AreLeftOutOnlyWhileAKeyColourIsPicked) {
    Choose("Chroma Key", [] { Effects().Press("Add Effect..."); });
    Effects().Press("Move Up");
    const auto describe = [] {
        OrvanAV::Rec::AV::Video::CRecTree film;
        Document().GetTimeline()->GetVideoMaster()->RenderVideo(&film);
        return film.GetRecList()->GetHash();
    };
    const DWORD film = describe();
    CWnd* const eyedropper = Effects().Find("Colour").control->GetDlgItem(100);
    eyedropper->SendMessage(WM_LBUTTONDOWN);
    EXPECT_NE(describe(), film);
    SelectAndNotify(nullptr); // which takes the eyedropper away
    PropDlg::DeleteRetired();
    EXPECT_EQ(describe(), film);
}

TEST_F(EffectList, SeveralClipsHaveNone) {
    CSource& other = Insert(ID_INSERT_BACKGROUND, 20);
    Choose("Invert", [] { Press(ID_INSERT_VIDEO_EFFECT); });
    EXPECT_NE(other.GetMediaObject()->GetEffectGroup()->GetChild(), nullptr);
    SelectAndNotify(std::make_unique<SourceSelection>(std::vector{&clip, &other}));
    EXPECT_EQ(Listed(), "Multiple Selection");
    EXPECT_FALSE(Effects().IsEnabled("Add Effect..."));
}

} // namespace
