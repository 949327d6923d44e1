#include "app/timeline/tools/MakeHandler.h"

#include "app/document/SelectionVisitor.h"
#include "app/timeline/tools/ClipHandlers.h"
#include "app/timeline/tools/DelegatingHandler.h"
#include "app/timeline/tools/EnvelopeHandlers.h"
#include "app/timeline/tools/TransitionHandlers.h"

namespace TimelineUI {

using namespace Timeline;

namespace {

class HandlerMaker : public SelectionVisitor {
public:
    explicit HandlerMaker(ToolLayout& area) : m_area(area) {}
    std::unique_ptr<Handler> Take() { return std::move(m_made); }

    bool VisitSourceSelection(const SourceSelection& clips) override {
        if (!clips.GetSingle()) {
            return Add<MultiSourceHandler>(clips);
        }
        Add<TrackStripSourceHandler>(clips);
        if (auto* const made = dynamic_cast<CProcSource*>(clips.GetSingle())) {
            return Add<KeyframeEnvHandler>(made->GetParamsEnvelope());
        }
        return !dynamic_cast<CFileSource*>(clips.GetSingle()) || Add<SourceStripSourceHandler>(clips);
    }
    bool VisitTransitionSelection(const TransitionSelection& transitions) override {
        CTransition* const one = transitions.GetSingle();
        return one ? Add<SourceTransitionHandler>(*one) && AddKeysOf(*one) : Add<MultiTransitionHandler>(transitions);
    }
    bool VisitAnimationSelection(const AnimationSelection& animations) override {
        CAnimation* const one = animations.GetSingle();
        return one && Add<SourceAnimationHandler>(*one) && AddKeysOf(*one);
    }
    bool VisitNodeEnvSelection(const NodeEnvSelection& envelopes) override {
        return envelopes.GetSingle() && Add<NodeEnvHandler>(*envelopes.GetSingle());
    }
    bool VisitEffectGroupSelection(const EffectGroupSelection& groups) override {
        return groups.GetSingle() && Add<NodeEnvHandler>(groups.GetSingle()->GetGroupEnvelope());
    }
    bool VisitKeyframeEnvSelection(const KeyframeEnvSelection& envelopes) override {
        return envelopes.GetSingle() && Add<KeyframeEnvHandler>(*envelopes.GetSingle());
    }
    bool VisitEffectSelection(const EffectSelection& effects) override {
        return effects.GetSingle() && Add<KeyframeEnvHandler>(effects.GetSingle()->GetEnvelope());
    }

private:
    template<class Kind, class Subject>
    bool Add(Subject& subject) {
        std::unique_ptr<Handler> handler = std::make_unique<Kind>(m_area, subject);
        m_made =
            m_made ? std::make_unique<DelegatingHandler>(std::move(m_made), std::move(handler)) : std::move(handler);
        return true;
    }
    bool AddKeysOf(const EndAttribute& mark) {
        return !mark.GetEnvelope() || Add<KeyframeEnvHandler>(*mark.GetEnvelope());
    }

    ToolLayout& m_area;
    std::unique_ptr<Handler> m_made;
};

} // namespace

std::unique_ptr<Handler> MakeHandler(ToolLayout& area, const Selection* selection) {
    HandlerMaker maker(area);
    if (selection) {
        selection->Accept(maker);
    }
    return maker.Take();
}

} // namespace TimelineUI
