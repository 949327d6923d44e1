#include "app/document/SelectionCreators.h"

#include "app/document/Timeline.h"

using namespace Timeline;

LinkedSelectionCreator::LinkedSelectionCreator(const SourceSelection& clips, SourceSelection& target)
    : m_target(target) {
    for (const CSource* clip : clips) {
        if (clip->GetLinkID() >= 0) {
            m_links.insert(clip->GetLinkID());
        }
    }
}

Visit_Result LinkedSelectionCreator::VisitSource(CSource* clip) {
    if (m_links.contains(clip->GetLinkID())) {
        m_target.Add(clip);
    }
    return Visit_SkipChildren;
}

void AddLinkedClips(SourceSelection& clips) {
    if (!clips.IsEmpty() && clips.GetAt(0)->GetTimeline()) {
        LinkedSelectionCreator(clips, clips).Traverse(clips.GetAt(0)->GetTimeline());
    }
}

Visit_Result AVSourceGetter::VisitAudioSource(CAudioSource* clip) {
    sounds.Add(clip);
    return Visit_SkipChildren;
}
Visit_Result AVSourceGetter::VisitVideoSource(CVideoSource* clip) {
    pictures.Add(clip);
    return Visit_SkipChildren;
}

std::unique_ptr<Selection> SortSelection(const Selection& selection) {
    struct Sorter : CVisitor {
        Visit_Result VisitTimeObject(CTimeObject* object) override {
            return objects.Contains(object) ? object->Accept(sorted) : Visit_Continue;
        }
        Visit_Result VisitEffectBase(CEffectBase* effect) override {
            return effects.Contains(effect) ? effect->Accept(sorted) : Visit_Continue;
        }
        TimeObjectSelection objects;
        EffectBaseSelection effects;
        SelectionResolver sorted;
    } sorter;
    TimeObjectSelectionCreator objects(sorter.objects);
    selection.Traverse(objects);
    EffectBaseSelectionCreator effects(sorter.effects);
    selection.Traverse(effects);
    if (!sorter.objects.IsEmpty()) {
        sorter.Traverse(sorter.objects.GetAt(0)->Top());
    } else if (!sorter.effects.IsEmpty()) {
        sorter.Traverse(sorter.effects.GetAt(0)->Top());
    } else {
        return selection.Clone();
    }
    return sorter.sorted.Take();
}
