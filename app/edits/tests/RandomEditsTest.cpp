#include "app/edits/tests/RandomEdits.h"

#include "app/document/tests/ExampleFilm.h"
#include "app/edits/PositionCmds.h"
#include "ui/program/AppAttributesMgr.h"

#include <gtest/gtest.h>

#include <fstream>
#include <set>

using namespace OrvanAV;
using namespace Timeline;

std::vector<RandomEdit>& GetRandomEdits() {
    static std::vector<RandomEdit> edits;
    return edits;
}

RandomFilm::RandomFilm(unsigned int seed) : m_random(seed) {
    SwapWithExample(document.GetFilm());
    CTrack *const pictures = GetTrack(), *const sounds = GetTrack(false);
    for (int number = 0; number < 8; ++number) {
        CVideoFileSource* const picture = AddClip(pictures, 4 * number, 3 * number, 3 * number + 5);
        AddSound(*picture, sounds, number % 2 == 0 ? CTDur(TicksPerSecond) : CTDur());
        if (number % 3 == 0) {
            AddCaption(*picture);
        }
    }
}

SourceSelection RandomFilm::GetAllClips() {
    SourceSelection clips;
    SourceSelectionCreator(clips).Traverse(document.GetTimeline());
    return clips;
}

SourceSelection RandomFilm::PickClips() {
    const SourceSelection all = GetAllClips();
    SourceSelection clips;
    for (int count = all.IsEmpty() ? 0 : 1 + Below(3); count > 0; --count) {
        clips.Add(PickFrom(all.GetAll()));
    }
    if (GetAppAttributesMgr().GetBool(u"Linking")) {
        AddLinkedClips(clips);
    }
    m_picked.AddAll(clips.GetAll());
    return clips;
}

CTrack* RandomFilm::PickTrack() {
    TrackEnum all;
    all.Traverse(document.GetTimeline());
    return PickFrom(all.Of(Toss()));
}

Timeline::CEnvelope* RandomFilm::PickEnvelope() {
    struct Collector : CEnvelopeTraverser {
        Visit_Result VisitEnvelope(Timeline::CEnvelope* envelope) override {
            envelopes.push_back(envelope);
            return Visit_Continue;
        }
        std::vector<Timeline::CEnvelope*> envelopes;
    } collector;
    collector.Traverse(document.GetTimeline());
    return PickFrom(collector.envelopes);
}

namespace {

// What holds for every film, whatever was done to it.
void CheckRules(RandomFilm& film) {
    std::set<const CMarker*> attached;
    const SourceSelection clips = film.GetAllClips();
    for (const CSource* clip : clips) {
        EXPECT_GT(clip->GetRange().Size(), 0) << clip->GetName().ToUtf8();
        attached.insert(clip->GetMarkers().begin(), clip->GetMarkers().end());
        if (const auto* const file = dynamic_cast<const CFileSource*>(clip); file && HasTimedMedia(*clip)) {
            EXPECT_GT(file->GetMediaRange(false).Size(), 0) << clip->GetName().ToUtf8();
        }
    }
    int ends = 0;
    for (const CMarker* marker : film.document.GetMarkers().GetAll()) {
        ends += marker->IsFixedKind();
        EXPECT_EQ(attached.erase(marker) != 0, marker->GetSource() != nullptr);
    }
    EXPECT_EQ(ends, 2);
    EXPECT_TRUE(attached.empty()) << "a marker of a clip is not in the film's list";
}

// What people have made stays as it was, unless an edit names it: pictures with their sound, and every other sound.
class Untouched {
public:
    explicit Untouched(RandomFilm& film) : m_film(film) {
        film.TakePicked();
        const SourceSelection clips = film.GetAllClips();
        for (CSource* sound : clips) {
            if (!dynamic_cast<const CAudioSource*>(sound)) {
                continue;
            }
            m_lengths.emplace(sound, sound->GetTimelineRange().Size());
            for (CSource* picture : clips) {
                if (AreTogether(*picture, *sound)) {
                    m_pictures[sound].push_back(picture);
                }
            }
        }
    }
    void Check() {
        const SourceSelection clips = m_film.GetAllClips(), picked = m_film.TakePicked();
        for (const auto& [sound, length] : m_lengths) {
            // Places are rounded; what ends up before 0 is cut.
            if (clips.Contains(sound) && !picked.Contains(sound) && sound->GetTimelineRange().GetLeft() > 2) {
                const CTDur by = sound->GetTimelineRange().Size() - length;
                EXPECT_LE(std::abs(by.GetSamples()), 2) << "a sound that the edit does not name";
            }
        }
        const bool isLinking = GetAppAttributesMgr().GetBool(u"Linking");
        for (auto& [sound, pictures] : m_pictures) {
            std::erase_if(pictures, [&, sound = sound](CSource* picture) {
                return !clips.Contains(sound) || !clips.Contains(picture) || !IsLinked(*picture, *sound) ||
                       picked.Contains(picture) != picked.Contains(sound) || Repeats(*picture) || Repeats(*sound);
            });
            if (isLinking && !pictures.empty()) { // a group may have the same moment twice
                EXPECT_TRUE(std::ranges::any_of(pictures, [&](CSource* one) { return AreTogether(*one, *sound); }))
                    << "a picture and its sound";
            }
        }
    }

private:
    static bool IsLinked(const CSource& one, const CSource& other) {
        return one.GetLinkID() != CSource::NotLinked && one.GetLinkID() == other.GetLinkID();
    }
    static bool IsReversed(const CSource& clip) {
        const auto* const file = dynamic_cast<const CFileSource*>(&clip);
        return file && file->IsReversed();
    }
    static bool Repeats(const CSource& clip) { // each for itself, when its own media ends
        return dynamic_cast<const CFileSource&>(clip).GetRepeatMode() != CFileSource::RepeatNone;
    }
    static bool AreTogether(const CSource& picture, const CSource& sound) {
        return picture.IsOtherStreamOf(sound) && IsLinked(picture, sound) && IsReversed(picture) == IsReversed(sound) &&
               std::abs(picture.GetTimeMap().GetScale() - sound.GetTimeMap().GetScale()) < 1e-6 &&
               std::abs((GetFileStart(picture) - GetFileStart(sound)).GetSamples()) < TicksPerSecond / 1000;
    }

    RandomFilm& m_film;
    std::map<CSource*, CTDur> m_lengths;
    std::map<CSource*, std::vector<CSource*>> m_pictures; // of each sound
};

// What is written can be read, and is the same when it is read and written again.
void CheckSaved(RandomFilm& film) {
    Report report;
    ASSERT_TRUE(WriteFilm(film.document.GetFilm(), u"random.ksf", report));
    std::string bytes[2];
    for (std::string& written : bytes) { // the first reading puts in order what no longer has a meaning
        const std::unique_ptr<Film> read = ReadFilm(u"random.ksf", report);
        ASSERT_TRUE(read && WriteFilm(*read, u"random.ksf", report));
        std::ifstream file("random.ksf", std::ios::binary);
        written.assign(std::istreambuf_iterator<char>(file), {});
    }
    EXPECT_TRUE(bytes[0] == bytes[1]);
}

void ChooseSettings(RandomFilm& film) {
    for (const char16_t* name : {u"Rippling", u"Linking", u"AutoTransitions"}) {
        GetAppAttributesMgr().Set(name, film.Toss());
    }
    GetAppAttributesMgr().Set(u"RippleMode", film.Below(4));
}

void RunEdits(unsigned int seed, int count) {
    RandomFilm film(seed);
    CKestravaCmdStack& steps = film.document.GetCmdStack();
    std::vector<std::string> films{film.Store()}; // after so many steps
    const auto expectStored = [&](const char* what) {
        EXPECT_TRUE(film.Store() == films[static_cast<std::size_t>(steps.UndoSize())]) << what;
    };
    for (int number = 0; number < count && !testing::Test::HasFailure(); ++number) {
        ChooseSettings(film);
        const RandomEdit& edit =
            GetRandomEdits()[static_cast<std::size_t>(film.Below(static_cast<int>(GetRandomEdits().size())))];
        SCOPED_TRACE("seed " + std::to_string(seed) + ", edit " + std::to_string(number) + ": " + edit.name);
        const std::uint64_t state = steps.GetState();
        Untouched untouched(film);
        edit.run(film);
        untouched.Check();
        CheckRules(film);
        if (steps.GetState() == state) {
            expectStored("refused, yet something has changed");
            continue;
        }
        films.resize(static_cast<std::size_t>(steps.UndoSize()));
        films.push_back(film.Store());
        film.document.Undo();
        expectStored("undo");
        film.document.Redo();
        expectStored("redo");
        if (number % 10 == 0) {
            CheckSaved(film);
        }
        if (film.Below(4) == 0) {
            const int back = film.Below(std::min(steps.UndoSize() + 1, 10));
            film.document.Undo(back);
            film.document.Redo(film.Below(back + 1));
        }
    }
    film.document.Undo(steps.UndoSize());
    expectStored("undoing all");
    for (const char16_t* name : {u"Linking", u"AutoTransitions"}) { // as other tests expect them
        GetAppAttributesMgr().Set(name, true);
    }
    GetAppAttributesMgr().Set(u"Rippling", false);
    GetAppAttributesMgr().Set(u"RippleMode", 0);
}

// RANDOM_EDITS=100000 runs as many, from another seed each time; RANDOM_SEED=5 runs what failed with that seed.
TEST(RandomEdits, CanBeUndoneAndRedoneExactly) {
    if (const char* const seed = std::getenv("RANDOM_SEED")) {
        RunEdits(static_cast<unsigned int>(std::strtoul(seed, nullptr, 10)), 500);
        return;
    }
    if (const char* const count = std::getenv("RANDOM_EDITS")) {
        for (int done = 0; done < std::atoi(count) && !HasFailure(); done += 500) {
            RunEdits(std::random_device()(), 500);
        }
        return;
    }
    for (unsigned int seed = 1; seed <= 4 && !HasFailure(); ++seed) {
        RunEdits(seed, 750);
    }
}

} // namespace
