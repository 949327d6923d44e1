// The part of the document that hears of what story commands do to the texts of its titles.

#include "app/document/DrawObjects.h"
#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/document/Selections.h"
#include "app/document/Visitor.h"
#include "engine/effects/TextParams.h"

using namespace OrvanAV;
using namespace Timeline;

namespace {

class CVStoryFinder : public CVisitor {
public:
    explicit CVStoryFinder(const Story::CStory* story) : m_story(story) {}

    using CVisitor::VisitTextObject;
    Visit_Result VisitTextObject(CTextObject* object) override {
        for (int key = 0; key < object->GetTextEnvelope().GetKeyCount(); ++key) {
            const Sources::CTextParams* const params = object->GetTextParams(key);
            if (params && params->GetColumn() && params->GetColumn()->GetStory() == m_story) {
                found = object;
                return Visit_Stop;
            }
        }
        return Visit_Continue;
    }

    CTextObject* found = nullptr;

private:
    const Story::CStory* const m_story;
};

} // namespace

void CKestravaDoc::CreateTextManager() {
    m_textManager = new CTextManager;
    m_textManager->GetStoryRoot().GetEventRouter()->AddListener(Story::CEvent::StoryChanged,
                                                                OCCallbackR1(this, &CKestravaDoc::OnStoryChanged));
    CTextManager::SetMainManager(m_textManager);
}

void CKestravaDoc::ReleaseTextManager() { // titles elsewhere, in the library, may keep it
    CTextManager::SetMainManager(nullptr);
    m_textManager->GetStoryRoot().GetEventRouter()->RemoveListener(Story::CEvent::StoryChanged, this);
}

// Whether the film has changed follows from its undo steps, which hold these commands too.
bool CKestravaDoc::OnStoryChanged(const Story::CEvent& event) {
    if (event.selection == m_textManager->GetStoryRoot().GetCurrentSelection()) {
        return false; // it is being typed: its editor shows it, and tells the others at the end
    }
    CVStoryFinder finder(event.story);
    finder.Traverse(GetTimeline());
    if (finder.found) {
        SendTextChanged(*finder.found);
    }
    return false;
}

void CKestravaDoc::SendTextChanged(CDrawObject& text) {
    const DrawObjectSelection changed(text);
    for (const HintID id : {Hint_BeforeChange, Hint_AfterChange}) {
        HintObject hint(id, &changed);
        SendHint(hint);
    }
}
