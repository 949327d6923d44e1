#include "app/edits/Exchange.h"

#include "app/document/Film.h"

using namespace Timeline;

void SavedMarkerLists::Save(const std::vector<CMarker*>& changing) {
    m_film = CurrentFilm()->markers.GetAll();
    PtrSelection<CSource> clips;
    for (const CMarker* marker : changing) {
        if (marker->GetSource() && clips.Add(marker->GetSource())) {
            m_clips.Keep(marker->GetSource(), marker->GetSource()->GetMarkers());
        }
    }
}

void SavedMarkerLists::Exchange() {
    CurrentFilm()->markers.Swap(m_film);
    m_clips.Exchange([](const CSource& clip) { return clip.GetMarkers(); },
                     [](CSource& clip, std::vector<CMarker*> markers) { clip.GetMarkers() = std::move(markers); });
}

void FitTiedKeys(CEnvelope& envelope, std::vector<EnvelopeKeys>& saved) {
    for (int key = 0; key < envelope.GetKeyCount(); ++key) {
        if (envelope.GetKeyMode(key) != OrvanAV::KeyMode_Absolute) {
            saved.emplace_back(envelope);
            envelope.FitToOwner();
            return;
        }
    }
}

void FitTiedKeys(CTimeObject& object, std::vector<EnvelopeKeys>& saved) {
    struct Fitter : CEnvelopeTraverser {
        explicit Fitter(std::vector<EnvelopeKeys>& saved) : saved(saved) {}
        Visit_Result VisitEnvelope(CEnvelope* envelope) override {
            FitTiedKeys(*envelope, saved);
            return Visit_Continue;
        }
        std::vector<EnvelopeKeys>& saved;
    };
    Fitter(saved).Traverse(&object);
}
