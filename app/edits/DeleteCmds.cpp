#include "app/edits/DeleteCmds.h"

#include "app/document/Film.h"
#include "app/document/Hints.h"
#include "app/document/KestravaDoc.h"
#include "app/document/SelectionCreators.h"
#include "app/edits/ClipEdits.h"
#include "app/edits/FilmCmds.h"
#include "app/edits/FilmLayout.h"
#include "app/edits/SelectionHolder.h"
#include "app/edits/Texts.h"
#include "engine/playback/RenderEngine.h"

using namespace OrvanAV;
using namespace Timeline;

// --- DeleteTimeObjectCmd ---------------------------------------------------------------------------------------------
DeleteTimeObjectCmd::DeleteTimeObjectCmd(const Selection& objects) {
    TimeObjectSelectionCreator creator(m_objects);
    objects.Traverse(creator);
    for (CTimeObject* object : m_objects) {
        m_parents.Add(object->GetParent());
    }
}

CString DeleteTimeObjectCmd::GetDescription(int) const {
    return DescribeEdit(Text_DeleteOf, Text_Delete, m_objects);
}

void DeleteTimeObjectCmd::Change() {
    SourceMarkerGetter getter;
    for (CTimeObject* object : m_objects) {
        if (CKestravaDoc* const document = GetOpenDocument()) {
            document->UnqueueForDeletion(object);
        }
        getter.Traverse(object);
    }
    m_markers = MarkerSelection(getter.markers);
    m_markerLists.Save();
    for (const CMarker* marker : m_markers) {
        CurrentFilm()->markers.Remove(marker);
    }
    m_out.TakeOut(m_objects.GetAll());
    CurrentFilm()->timeline->TidyLinks(&m_links);
}

void DeleteTimeObjectCmd::Exchange() {
    m_markerLists.Exchange();
    m_out.Exchange(m_objects.GetAll());
    if (m_out.IsOut()) {
        m_links.Apply();
    } else {
        m_links.Revert();
    }
}

void DeleteTimeObjectCmd::TellBefore() const {
    if (!m_out.IsOut()) {
        Unselect(m_objects);
    }
    Notify(Hint_BeforeChange);
    SendHint(Hint_BeforeChange, m_markers);
}

void DeleteTimeObjectCmd::TellAfter() const {
    SendHint(Hint_AfterChange, m_parents, HowChanged::CameOrWent);
    SendHint(Hint_AfterChange, m_markers);
    Notify(Hint_RowsChanged);
    if (!m_links.IsEmpty()) {
        Notify(Hint_AfterLinking);
    }
}

void IdleDeletePending(CKestravaDoc& film) {
    if (const auto queued = film.TakeQueuedForDeletion(); !queued.empty()) {
        ExecuteCmd(new DeleteTimeObjectCmd(TimeObjectSelection(std::vector(queued.begin(), queued.end()))), &film);
    }
}

// --- DeleteSourceCmd -------------------------------------------------------------------------------------------------
void DeleteSourceCmd::Do() {
    AutoXFadeEdit edit;
    edit.AddSelection(m_clips);
    FilmLayout layout(m_clips);
    DeleteTimeObjectCmd::Do();
    layout.Apply(edit);
    edit.Finish();
    // At the end of what is cut out, it shows the cut then. Elsewhere nothing changes for who looks at the film.
    if (const CTPos caret = layout.GetCaret();
        caret != GetOpenDocument()->GetCaret() && !GetRenderEngine()->IsPlaying()) {
        edit.GetTransaction().Do(Kernel::CPtr<MoveCaretCmd>(new MoveCaretCmd(caret)));
    }
}

// --- DeleteEffectCmd -------------------------------------------------------------------------------------------------
DeleteEffectCmd::DeleteEffectCmd(const Selection& effects) {
    EffectBaseSelectionCreator creator(m_effects);
    effects.Traverse(creator);
    for (CEffectBase* effect : m_effects) {
        m_owners.Add(effect->GetOwnerObject());
    }
}

CString DeleteEffectCmd::GetDescription(int) const {
    return DescribeEdit(Text_DeleteEffectOf, Text_DeleteEffects, m_effects);
}

void DeleteEffectCmd::TellBefore() const {
    if (!m_out.IsOut()) {
        Unselect(m_effects);
    }
    Notify(Hint_BeforeChange);
}

void DeleteEffectCmd::TellAfter() const {
    SendHint(Hint_AfterChange, m_owners, HowChanged::CameOrWent);
    Notify(Hint_RowsChanged);
}
