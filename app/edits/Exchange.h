#pragma once

// What commands keep to undo and redo. There is no state before and state after: both ways, what the film holds and
// what the command holds change places, so that redo gives exactly what undo found, also after commands were merged.

#include "app/document/Connection.h"
#include "app/document/Envelope.h"
#include "app/document/Markers.h"
#include "app/document/Selections.h"

// One value for each of several objects.
template<class T, class V>
class SavedValues {
public:
    void Keep(T* object, V value) { m_values.emplace_back(object, std::move(value)); }
    bool IsEmpty() const { return m_values.empty(); }

    // get(object) answers the value that it has, set(object, value) gives it another one.
    template<class Get, class Set>
    void Exchange(Get get, Set set) {
        for (auto& [object, value] : m_values) {
            V old = get(*object);
            set(*object, std::move(value));
            value = std::move(old);
        }
    }

private:
    std::vector<std::pair<T*, V>> m_values;
};

// The keys of an envelope. They share their parameter sets with it: a title that is being typed stays the same object.
class EnvelopeKeys {
public:
    explicit EnvelopeKeys(Timeline::CEnvelope& envelope) : m_envelope(&envelope), m_keys(envelope.CloneKeys()) {}
    void Exchange() {
        auto now = m_envelope->CloneKeys();
        m_envelope->AssignKeys(*m_keys);
        m_keys = std::move(now);
    }
    Timeline::CEnvelope& GetEnvelope() const { return *m_envelope; }

private:
    Timeline::CEnvelope* m_envelope;
    std::unique_ptr<Timeline::CEnvelope> m_keys;
};

// Keys that are tied to the ends of their owner follow after these have moved.
void FitTiedKeys(Timeline::CEnvelope& envelope, std::vector<EnvelopeKeys>& saved);
void FitTiedKeys(Timeline::CTimeObject& object, std::vector<EnvelopeKeys>& saved); // all that belong to it

// The film's list of markers, and those of the clips on which they hang, with their order. Save() comes before a
// change. Whoever takes markers out of the film owns them.
class SavedMarkerLists {
public:
    void Save(const std::vector<Timeline::CMarker*>& changing = {}); // markers that join clips, or leave them
    void Exchange();

private:
    std::vector<Timeline::CMarker*> m_film;
    SavedValues<Timeline::CSource, std::vector<Timeline::CMarker*>> m_clips;
};

// Markers of a command that are out of the film at times. Then they belong to this.
class FreeMarkers {
public:
    FreeMarkers() = default;
    ~FreeMarkers() {
        if (m_isOut) {
            m_markers.DeleteObjects();
        }
    }
    FreeMarkers(const FreeMarkers&) = delete;
    FreeMarkers& operator=(const FreeMarkers&) = delete;

    void Set(const MarkerSelection& markers, bool isOut) {
        m_markers = markers;
        m_isOut = isOut;
    }
    void Exchange() { m_isOut = !m_isOut; }
    bool IsOut() const { return m_isOut; }
    const MarkerSelection& Get() const { return m_markers; }

private:
    MarkerSelection m_markers;
    bool m_isOut = false;
};

// Objects that leave their tree and come back. While they are out, they belong to this.
template<class T>
class TakenOut {
public:
    TakenOut() = default;
    ~TakenOut() {
        if (m_isOut) {
            PtrSelection<T>(GetObjects()).DeleteObjects();
        }
    }
    TakenOut(const TakenOut&) = delete;
    TakenOut& operator=(const TakenOut&) = delete;

    void TakeOut(const std::vector<T*>& objects) {
        m_places.clear();
        for (T* object : objects) {
            m_places.emplace_back(*object, true); // before the next one notes what stands left of it
        }
        m_isOut = true;
    }
    void PutBack() {
        for (auto place = m_places.rbegin(); place != m_places.rend(); ++place) {
            place->Restore();
        }
        m_isOut = false;
    }
    void Exchange(const std::vector<T*>& objects) { m_isOut ? PutBack() : TakeOut(objects); }
    bool IsOut() const { return m_isOut; }

private:
    std::vector<T*> GetObjects() const {
        std::vector<T*> objects;
        for (const auto& place : m_places) {
            objects.push_back(place.GetObject());
        }
        return objects;
    }

    std::vector<Timeline::Connection<T>> m_places;
    bool m_isOut = false;
};
