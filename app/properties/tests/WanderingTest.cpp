// Selects, deletes and undoes at random in a film that has everything, so that every dialog follows every other one.
// Dialogs point at objects that commands take away: this is where one that is kept too long crashes.

#include "app/document/SelectionCreators.h"
#include "app/document/tests/ExampleFilm.h"
#include "app/editors/PropertiesPane.h"
#include "app/edits/Selected.h"
#include "app/edits/SelectionHolder.h"
#include "app/program/MainWindow.h"
#include "app/properties/PropDlg.h"
#include "app/shell/tests/OpenFilm.h"
#include "platform/common/AppRegistry.h"
#include "ui/program/Ids.h"
#include "ui/program/PromptManager.h"

#include <random>

using namespace Timeline;

namespace {

// A selection for each thing that can be selected.
class Selectables : public CEnvelopeTraverser {
public:
    std::vector<std::unique_ptr<Selection>> all;

    explicit Selectables(CKestravaDoc& film) {
        Traverse(film.GetTimeline());
        for (CMarker* marker : film.GetMarkers().GetAll()) {
            Add(*marker);
        }
    }

private:
    Visit_Result VisitTimeObject(CTimeObject* object) override { return Add(*object); }
    Visit_Result VisitOwnable(COwnable* attribute) override {
        const auto* const effects = dynamic_cast<CEffectGroup*>(attribute);
        return effects && !effects->GetParent() ? Visit_Continue : Add(*attribute); // that one is the object's own
    }

    template<class Object>
    Visit_Result Add(Object& object) {
        SelectionResolver resolver;
        object.Accept(resolver);
        if (std::unique_ptr<Selection> selection = resolver.Take()) {
            all.push_back(std::move(selection));
        }
        return Visit_Continue;
    }
};

using Wandering = OpenFilm;

TEST_F(Wandering, ThePaneFollowsTheSelectionThroughAllEdits) {
    Document().SendHint(Hint_DocumentEmptied);
    SwapWithExample(Document().GetFilm());
    Document().SendHint(Hint_NewDocument);
    CPropertyTabWnd& tabs = GetPropertiesPane()->GetMainTabs();
    OCAppRegistry::Instance().GetRegistry(OCAppRegistry::User)->Set(u"Prompts", u"Delete Tracks", 0); // always

    const char* const seed = std::getenv("RANDOM_SEED");
    std::mt19937 random(seed ? std::atoi(seed) : 1);
    for (int step = 0; step < 400; ++step) {
        Selectables things(Document());
        switch (random() % 10) {
        case 0:
            Press(ID_EDIT_DELETE);
            break;
        case 1:
        case 2:
            Press(random() % 4 ? ID_EDIT_UNDO : ID_EDIT_REDO);
            break;
        case 3:
            tabs.ShowPage(static_cast<PropertyPage>(random() % Page_Key));
            break;
        case 4:
            Press(random() % 2 ? ID_EDIT_MUTE : ID_EDIT_SPLIT);
            break;
        default:
            SelectAndNotify(std::move(things.all[random() % things.all.size()]),
                            random() % 4 ? 0 : SelectionHolder::Combine);
        }
        app->OnIdle(0);
        TestInput::HandleMessages();
        if (!GetSelected() || GetSelected()->GetCount() == 1) {
            ASSERT_EQ(tabs.HasPages(), GetSelected() != nullptr) << "step " << step;
        }
    }
    PromptManager::Instance().ResetAnswers();
}

} // namespace
