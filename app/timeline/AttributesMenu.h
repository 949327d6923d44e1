#pragma once

// The menu of what can be opened below an object: its envelopes, effects and transitions, the in and out points or the
// keyframes of a clip, the drawn objects of a title. A choice selects the attribute and shows its row.

#include "app/document/Selection.h"
#include "app/document/Visitor.h"
#include "platform/base/Rect.h"

#include <array>

class CWnd;
class OUIPopupMenu;

// Pictures for items of this menu, by the commands that have them in tool bars.
enum AttributePicture : UINT {
    PlainEnvelopePicture = 32805,
    HidePicture = 32811,
    KeyframesPicture,
    InOutPicture,
    TransitionPicture = 32930
};

class CAttributesMenu : private Timeline::CAttributeTraverser {
public:
    static void Show(Timeline::CTimeObject& object, CPoint screen, CWnd* window); // and carries out the choice

    explicit CAttributesMenu(Timeline::CTimeObject& object);
    void Fill(OUIPopupMenu& menu) const;
    void Choose(UINT id); // of one of its items

private:
    // The sections of the menu are the types of attributes, and one to hide them all.
    static constexpr std::size_t HideSection = 6;
    struct Entry {
        CString text;
        std::unique_ptr<Selection> selection; // or null
        UINT pictureOf;                       // a command
    };

    Timeline::Visit_Result VisitEnvelope(Timeline::CEnvelope* envelope) override;
    Timeline::Visit_Result VisitEffect(Timeline::CEffect* effect) override;
    Timeline::Visit_Result VisitEffectGroup(Timeline::CEffectGroup* group) override;
    Timeline::Visit_Result VisitTransition(Timeline::CTransition* transition) override;
    Timeline::Visit_Result VisitFileSource(Timeline::CFileSource* clip) override;
    Timeline::Visit_Result VisitProcSource(Timeline::CProcSource* clip) override;
    Timeline::Visit_Result VisitTextObject(Timeline::CTextObject* text) override;
    Timeline::Visit_Result VisitDrawSource(Timeline::CDrawSource* title) override;
    template<class Type, class Attribute>
    Timeline::Visit_Result Add(Type type, Attribute& attribute, UINT pictureOf);
    Timeline::Visit_Result AddClipRows(UINT textId, UINT pictureOf);

    Timeline::CTimeObject& m_object;
    std::array<std::vector<Entry>, HideSection + 1> m_sections;
};
