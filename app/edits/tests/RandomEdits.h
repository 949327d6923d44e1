#pragma once

// Random edits of a film that has everything. Whoever adds commands enters edits with them, in a file of their own:
//   const AddRandomEdit mute("mute", [](RandomFilm& film) { film.Do(new MuteCmd(film.Pick<CMutable>())); });

#include "app/document/SelectionCreators.h"
#include "app/edits/tests/EditedFilm.h"

#include <functional>
#include <random>

class RandomFilm : public EditedFilm {
public:
    explicit RandomFilm(unsigned int seed);

    int Below(int count) { return std::uniform_int_distribution(0, count - 1)(m_random); }
    bool Toss() { return Below(2) == 0; }
    OrvanAV::CTPos Time(double from = 0, double to = 20) {
        return OrvanAV::Seconds(std::uniform_real_distribution(from, to)(m_random));
    }
    template<class T>
    T* PickFrom(const std::vector<T*>& objects) { // null when there are none
        return objects.empty() ? nullptr : objects[static_cast<std::size_t>(Below(static_cast<int>(objects.size())))];
    }

    SourceSelection GetAllClips();
    SourceSelection PickClips(); // up to three, and what is linked to them if the user wants that
    void Name(Timeline::CSource& clip) { m_picked.Add(&clip); } // one that an edit has picked in another way
    SourceSelection TakePicked() { return std::exchange(m_picked, {}); }
    Timeline::CTrack* PickTrack();
    Timeline::CEnvelope* PickEnvelope(); // of a clip, or of what belongs to one
    Timeline::CMarker* PickMarker() { return PickFrom(document.GetMarkers().GetAll()); }

private:
    std::mt19937 m_random;
    SourceSelection m_picked; // since somebody has asked
};

struct RandomEdit {
    std::string name;
    std::function<void(RandomFilm&)> run;
};
std::vector<RandomEdit>& GetRandomEdits();

struct AddRandomEdit {
    AddRandomEdit(const char* name, std::function<void(RandomFilm&)> run) {
        GetRandomEdits().push_back({name, std::move(run)});
    }
};
