#include "app/document/Clipboard.h"
#include "app/document/SourceRangeMap.h"
#include "app/document/VideoObjects.h"
#include "app/edits/ClipEdits.h"
#include "app/edits/DeleteCmds.h"
#include "app/edits/FilmCmds.h"
#include "app/edits/Paster.h"
#include "app/edits/SplitCmd.h"
#include "app/edits/Tracks.h"
#include "app/edits/tests/WrittenFilm.h"
#include "engine/video/VideoHash.h"
#include "platform/kernel/PtrMap.h"
#include "ui/program/AppAttributesMgr.h"

#include <gtest/gtest.h>

#include <random>
#include <sstream>

// Films are cut as editors do it, on and on. What an edit does not name may move with its pictures, and that is all.

using namespace OrvanAV;
using namespace Timeline;

namespace {

constexpr double Frame = 0.04;
constexpr int Unknown = std::numeric_limits<int>::max() - 1;

class Cutter {
public:
    explicit Cutter(unsigned int seed) : m_random(seed), m_film(Write()) {
        GetAppAttributesMgr().Set(u"Rippling", Below(4) != 0);
        GetAppAttributesMgr().Set(u"RippleMode", Below(3) == 0 ? Below(4) : 0);
        GetAppAttributesMgr().Set(u"Linking", Below(4) != 0);
        if (Below(3) == 0) { // the film itself in a group
            CTrack* const track = FindTrackFor(true);
            CTimeObject* const master = track->GetParent();
            auto* const group = new CVideoGroup;
            master->AddChild(group);
            track->Detach();
            group->AddChild(track);
        }
        for (int count = 0; count < 3; ++count) {
            m_film.document.GetMarkers().Add(new CMarker(CTPos(Seconds(Time(0, 30)))));
        }
    }
    ~Cutter() {
        GetAppAttributesMgr().Set(u"Rippling", false);
        GetAppAttributesMgr().Set(u"RippleMode", 0);
        GetAppAttributesMgr().Set(u"Linking", true);
    }

    void Cut() {
        const std::string before = m_film.Show(), stored = m_film.Store();
        const Before state(*this);
        const Viewer viewer(*this);
        m_kind = Change;
        m_film.document.GetCmdStack().MarkSaved(); // no speed becomes one step with the last one
        const std::string edit = Edit();
        const bool ripples = GetAppAttributesMgr().GetBool(u"Rippling");
        SCOPED_TRACE(
            edit + (ripples ? ", rippling " + std::to_string(GetAppAttributesMgr().GetInt(u"RippleMode")) : "") +
            (GetAppAttributesMgr().GetBool(u"Linking") ? "" : ", alone") + "\n  " + before + "\n  " + m_film.Show());
        state.Check();
        viewer.Check();
        if (const std::string edited = m_film.Store(); edited != stored) {
            m_film.document.Undo();
            EXPECT_TRUE(m_film.Store() == stored) << "undone: " << m_film.Show();
            m_film.document.Redo();
            EXPECT_TRUE(m_film.Store() == edited) << "redone: " << m_film.Show();
        }
        Number(GetAll(), false); // the parts of clips that were cut
    }

private:
    int Below(int count) { return std::uniform_int_distribution(0, count - 1)(m_random); }
    double Time(double least, double most) { // on a frame
        return Frame * std::round(std::uniform_real_distribution(least, most)(m_random) / Frame);
    }

    // A row of pictures with cuts and transitions, sound that is heard a little earlier or longer; over it titles and
    // cutaways, and songs below.
    std::string Write() {
        std::ostringstream pictures, sounds, titles, cutaways, cutawaySounds, songs;
        double end = 0, overlayEnd = 0;
        char name = 'a';
        const bool hasTwoCameras = Below(5) == 0;
        for (; name < 'j'; ++name) {
            const double start = end - (name > 'a' && Below(3) == 0 ? Time(0.2, 1) : 0), length = Time(1.6, 6);
            end = start + length;
            pictures << ' ' << name << start << '-' << end;
            const double early = start > 1 && Below(4) == 0 ? Time(0.2, 0.8) : 0,
                         late = Below(4) == 0 ? Time(0.2, 0.8) : 0;
            const bool isShorter = early + late == 0 && Below(6) == 0;
            sounds << ' ' << char(std::toupper(name)) << start - early << '-'
                   << (isShorter ? start + length / 2 : end + late);
            if (hasTwoCameras) {
                cutaways << ' ' << char(name + 10) << overlayEnd << '-' << end;
                cutawaySounds << ' ' << char(std::toupper(name + 10)) << overlayEnd << '-' << end;
                overlayEnd = end;
            } else if (Below(4) == 0) {
                titles << ' ' << char(name + 10) << start << '-' << start + std::min(length, 1.2) << '@' << name;
            } else if (const double place = start + Time(0, 1.5); Below(3) == 0 && place > overlayEnd) {
                overlayEnd = place + Time(0.6, 3);
                if (Below(2)) {
                    titles << ' ' << char(name + 10) << place << '-' << overlayEnd;
                } else {
                    cutaways << ' ' << char(name + 10) << place << '-' << overlayEnd;
                    cutawaySounds << ' ' << char(std::toupper(name + 10)) << place << '-' << overlayEnd;
                }
            }
        }
        songs << " y0-" << Time(8, 12) << " z" << Time(13, 15) << "-30";
        return "T:" + titles.str() + " |" + cutaways.str() + " |" + pictures.str() + " ||" + sounds.str() + " |" +
               cutawaySounds.str() + " |" + songs.str();
    }

    SourceSelection GetAll() {
        SourceSelection all;
        SourceSelectionCreator(all).Traverse(m_film.document.GetTimeline());
        return all;
    }

    static SourceSelection LeaveOut(const SourceSelection& clips, bool (*which)(const CSource*)) {
        SourceSelection others;
        for (CSource* clip : clips) {
            if (!which(clip)) {
                others.Add(clip);
            }
        }
        return others;
    }

    // What is seen is known by its name.
    void Number(const SourceSelection& clips, bool all) {
        std::set<std::string> names;
        for (CSource* clip : clips) {
            if (all || !names.insert(clip->GetName().ToUtf8()).second) {
                clip->SetName(clip->GetName().Left(1) + CString::FromUtf8("'" + std::to_string(++m_copies) + "_"));
            }
        }
    }

    std::string Edit() {
        const SourceSelection all = GetAll();
        SourceSelection picked;
        std::ostringstream text;
        for (int count = 1 + (Below(4) == 0); count > 0 && !all.IsEmpty(); --count) {
            picked.Add(all.GetAt(Below(all.GetCount())));
        }
        for (const CSource* clip : picked) {
            text << clip->GetName().ToUtf8() << clip->GetTimelineRange().GetLeft().GetSeconds() << ' ';
        }
        const int kind = Below(12);
        if (kind == 3) { // a caption that leaves its clip would be on its own
            picked = LeaveOut(picked, [](const CSource* clip) { return IsCaption(clip); });
        }
        m_named = {};
        if (picked.IsEmpty()) {
            return "nothing";
        }
        m_film.selection.Set(picked.Clone());
        m_named = *m_film.selection.GetSourceSelection(true);
        const CTRange range = picked.IsEmpty() ? CTRange() : picked.GetAt(0)->GetTimelineRange();
        const double start = range.GetLeft().GetSeconds(), end = range.GetRight().GetSeconds(), at = Time(start, end);
        switch (kind) {
        case 0:
        case 1: {
            auto* const trim = new TrimCmd;
            if (Below(2)) {
                trim->SetPoint(kind == 0, CTPos(Seconds(at)));
                text << (kind == 0 ? "begins at " : "ends at ") << at;
            } else { // its edge is dragged
                const double by = Time(0, end - start);
                trim->SetStartOrEnd(kind == 0, CTDur(Seconds(kind == 0 ? by : -by)));
                text << (kind == 0 ? "begins later by " : "ends earlier by ") << by;
            }
            Run(trim);
            break;
        }
        case 2: {
            const double speed = 0.5 * (1 + Below(5));
            text << "speed " << speed;
            Run(new CPlaySpeedCmd(speed));
            break;
        }
        case 3: {
            const double by = Below(2) ? Time(std::max(-start, -3.0), 3) : Time(-start, 25 - start);
            text << "moves by " << by;
            m_kind = Move;
            Run(new CMoveSizeCmd({1, CTPos(Seconds(by)).GetSamples()}), RippleCmd::Moves);
            break;
        }
        case 4:
        case 5:
            text << "is deleted";
            m_film.Do(new DeleteSourceCmd(m_named));
            break;
        case 8: {
            text << "is split at " << at;
            m_kind = Split;
            m_place = CTPos(Seconds(at));
            if (const Kernel::CPtr split = CreateSplitCmd(m_named, m_place); !split->IsNoOp()) {
                SplitClips(*split);
            }
            m_named = {};
            break;
        }
        case 9:
        case 10: { // made longer
            const double by = Time(0.2, 3);
            const bool atStart = Below(2);
            text << (atStart ? "begins earlier by " : "ends later by ") << by;
            auto* const trim = new TrimCmd;
            const double most =
                std::min(by, Frame * std::floor(m_named.GetRange().GetLeft().GetSeconds() / Frame + 0.01));
            trim->SetStartOrEnd(atStart, CTDur(Seconds(atStart ? -most : by)));
            Run(trim);
            break;
        }
        default: {
            const double place = Time(0, 30);
            text << "is pasted at " << place;
            CClipboardWriter writer(0);
            writer.GetArchive() << static_cast<const Selection*>(&m_named);
            CClipboardReader reader(0, &writer);
            const std::unique_ptr<Selection> copied = Persist::ReadOwned<Selection>(reader.GetArchive());
            m_film.selection.Set(nullptr);
            m_named = {};
            m_kind = Paste;
            m_place = CTPos(Seconds(place));
            PasteAt(*copied, m_place);
            copied->DeleteObjects();
            Number(*m_film.selection.GetSourceSelection(false), true);
        }
        }
        return text.str();
    }
    void Run(SourceCmd* command, RippleCmd::Kind kind = RippleCmd::Resizes) {
        const Kernel::CPtr<SourceCmd> held = command;
        RippleEdit edit(m_named, kind);
        command->SetSelection(edit.GetClips());
        if (edit.GetTransaction().Do(command)) {
            edit.Finish();
        }
    }

    // --- What may never happen ---
    struct Clip {
        CTRange range;
        const CTimeObject* track;
        CTPos fileStart;
        CTDur transition; // the longer one
    };
    static CTDur Overlap(const CTRange& a, const CTRange& b) {
        return std::min(a.GetRight(), b.GetRight()) - std::max(a.GetLeft(), b.GetLeft());
    }
    static bool IsPicture(const CSource& clip) { return dynamic_cast<const CVideoFileSource*>(&clip) != nullptr; }

    class Before {
    public:
        explicit Before(Cutter& cutter) : m_cutter(cutter), m_black(cutter.GetBlack()) {
            for (CSource* clip : cutter.GetAll()) {
                m_clips.emplace_back(clip, Clip{clip->GetTimelineRange(), clip->GetParent(), GetFileStart(*clip), {}});
            }
            for (auto& [clip, state] : m_clips) {
                for (const auto& [other, otherState] : m_clips) {
                    if (other != clip && otherState.track == state.track) {
                        state.transition = std::max(state.transition, Overlap(state.range, otherState.range));
                    }
                }
            }
        }
        void Check() const {
            const SourceSelection all = m_cutter.GetAll();
            const CTDur little = TicksPerSecond / 500;
            for (const CSource* clip : all) {
                EXPECT_GE(clip->GetTimelineRange().GetLeft(), -2) << Name(clip) << " is before the film";
                const double frames = clip->GetTimelineRange().GetLeft().GetSeconds() / Frame;
                EXPECT_TRUE(!IsPicture(*clip) || std::abs(frames - std::round(frames)) < 0.01)
                    << Name(clip) << " between frames";
            }
            for (const auto& [clip, was] : m_clips) {
                if (!all.Contains(clip)) {
                    continue;
                }
                const CTRange now = clip->GetTimelineRange();
                const bool isNamed = m_cutter.m_named.Contains(clip) || IsCaptionOfNamed(clip);
                EXPECT_TRUE(isNamed || GetAppAttributesMgr().GetBool(u"Rippling") ||
                            (now == was.range && clip->GetParent() == was.track))
                    << Name(clip) << " has moved";
                EXPECT_TRUE(isNamed || now.GetLeft() < little ||
                            std::abs((now.Size() - was.range.Size()).GetSamples()) < little.GetSamples())
                    << Name(clip) << " has another length";
                for (const auto& [other, otherWas] : m_clips) {
                    if (other == clip || !all.Contains(other)) {
                        continue;
                    }
                    const CTRange otherNow = other->GetTimelineRange();
                    if (clip->IsOtherStreamOf(*other) && clip->GetLinkID() == other->GetLinkID() &&
                        clip->GetLinkID() != CSource::NotLinked && was.fileStart == otherWas.fileStart &&
                        isNamed == m_cutter.m_named.Contains(other)) {
                        EXPECT_LT(std::abs((GetFileStart(*clip) - GetFileStart(*other)).GetSamples()),
                                  little.GetSamples())
                            << Name(clip) << " and its sound";
                    }
                    if (!isNamed && IsCaption(clip) && IsPicture(*other) && clip->GetLinkID() == other->GetLinkID() &&
                        clip->GetLinkID() != CSource::NotLinked && Overlap(was.range, otherWas.range) > 0) {
                        EXPECT_GT(Overlap(now, otherNow), 0) << Name(clip) << " is away from its clip";
                    }
                    if (isNamed || m_cutter.m_named.Contains(other) || IsCaptionOfNamed(other) ||
                        clip->GetParent() != other->GetParent() || was.track != otherWas.track ||
                        clip->GetLinkID() == other->GetLinkID()) {
                        continue;
                    }
                    if (clip->GetParent() != FindTrackFor(true)) {
                        continue; // what lies over it may be partly covered
                    }
                    const bool layWithinAnother = was.transition >= was.range.Size();
                    if (m_cutter.m_kind == Move && (m_black == Unknown || layWithinAnother)) {
                        continue; // which has left
                    }
                    if (!layWithinAnother && was.range.GetLeft() < otherWas.range.GetLeft()) {
                        EXPECT_LE(now.GetLeft(), otherNow.GetLeft() + little)
                            << Name(clip) << " is passed by " << Name(other);
                    }
                    EXPECT_LE(Overlap(now, otherNow),
                              std::max(was.transition, otherWas.transition) + CTDur(Seconds(Frame)))
                        << Name(clip) << " is covered by " << Name(other);
                }
            }
            if (GetAppAttributesMgr().GetBool(u"Rippling") && GetAppAttributesMgr().GetInt(u"RippleMode") == 0 &&
                (m_cutter.m_kind == Change || m_cutter.m_kind == Split)) {
                const int black = m_cutter.GetBlack();
                EXPECT_TRUE(black == Unknown || black <= m_black + (m_black > 0)) << "black pictures";
            }
        }

    private:
        static bool IsLinkedCaption(const CSource* clip) { // it goes with its clip, wherever it lies
            return IsCaption(clip) && clip->GetLinkID() != CSource::NotLinked;
        }
        bool IsCaptionOfNamed(const CSource* clip) const { // it is fitted to that
            return IsLinkedCaption(clip) && std::ranges::any_of(m_cutter.m_named, [=](const CSource* one) {
                       return one->GetLinkID() == clip->GetLinkID();
                   });
        }
        static std::string Name(const CSource* clip) { return clip->GetName().ToUtf8(); }

        Cutter& m_cutter;
        std::vector<std::pair<CSource*, Clip>> m_clips;
        int m_black;
    };

    // Who watches the film before an edit and after it misses nothing but what was named.
    class Viewer {
    public:
        explicit Viewer(Cutter& cutter) : m_cutter(cutter), m_before(Watch()), m_isPlain(IsPlain()) {
            for (const CSource* clip : cutter.GetAll()) {
                m_clips[clip] = {clip->GetName().ToUtf8(), clip->GetTimelineRange().GetLeft(), clip->GetParent(),
                                 clip->GetLinkID() != CSource::NotLinked};
            }
            const CTrack& row = *FindTrackFor(true);
            for (const auto& [range, clip] : SourceRangeMap(row)) {
                if (const auto fading = FindTransition(row, range.GetLeft() + CTDur(Seconds(Frame)))) {
                    m_fades.emplace_back(fading->second->GetTimelineRange().GetLeft(), fading->first->GetTimelineEnd());
                }
            }
        }

        void Check() const {
            if (!m_isPlain) {
                return;
            }
            const auto isNamed = [this](bool (*which)(const CTimeObject*)) {
                return std::ranges::any_of(m_cutter.m_named,
                                           [&](const CSource* clip) { return which(m_clips.at(clip).track); });
            };
            const std::vector<Shown> now = Watch();
            const int mode = GetAppAttributesMgr().GetInt(u"RippleMode");
            const bool isInFade = m_cutter.m_kind == Split && std::ranges::any_of(m_fades, [&](const CTRange& fade) {
                                      return fade.GetLeft() - CTDur(Seconds(Frame / 2)) < m_cutter.m_place &&
                                             m_cutter.m_place < fade.GetRight() + CTDur(Seconds(Frame / 2));
                                  });
            if (m_cutter.m_kind == Split && !isInFade) {
                EXPECT_TRUE(now == m_before) << "a cut has changed what is seen";
            }
            if (GetAppAttributesMgr().GetBool(u"Rippling") && m_cutter.m_kind != Move && !isInFade) {
                CheckPictures(now);
                const bool isBehindFilm =
                    m_cutter.m_kind == Paste &&
                    m_cutter.m_place > CTPos(Seconds(Frame * static_cast<double>(m_before.size())));
                const bool isFilmEdited = mode == RippleCmd::Mode_Tracks ||
                                          isNamed([](const CTimeObject* track) { return track == FindTrackFor(true); });
                const bool stoodApart = // copies keep their distance
                    m_cutter.m_kind == Paste &&
                    std::ranges::count_if(*m_cutter.m_film.selection.GetSourceSelection(false), &IsVideo) > 1;
                EXPECT_TRUE(isBehindFilm || stoodApart || !isFilmEdited ||
                            std::ranges::count(now, Shown()) <= std::ranges::count(m_before, Shown()) + 1)
                    << "the film is black where it was not";
            }
            if (mode == RippleCmd::Mode_Tracks && m_cutter.m_kind != Paste && !isNamed(HoldsOnlySound)) {
                for (const CSource* clip : m_cutter.GetAll()) {
                    const auto was = m_clips.find(clip);
                    if (was != m_clips.end() && !was->second.isLinked && HoldsOnlySound(was->second.track)) {
                        EXPECT_EQ(clip->GetTimelineRange().GetLeft(), was->second.start) << "music has moved";
                    }
                }
            }
        }

    private:
        static bool IsVideo(const CSource* clip) { return clip->GetMediaObject()->IsVideo(); }

        using Shown = std::pair<std::string, std::int64_t>; // of a clip, and of its file; or black
        struct Clip {
            std::string name;
            CTPos start;
            const CTimeObject* track;
            bool isLinked;
        };

        // Of the clips that were not named: all that was seen of them, in its order.
        void CheckPictures(const std::vector<Shown>& now) const {
            std::set<std::string> named;
            for (const CSource* clip : m_cutter.m_named) {
                named.insert(m_clips.at(clip).name);
            }
            const auto getOthers = [&](const std::vector<Shown>& frames) {
                std::vector<Shown> others;
                std::set<Shown> known;
                for (const Shown& one : frames) {
                    if (one != Shown() && !named.contains(one.first) && known.insert(one).second) {
                        others.push_back(one);
                    }
                }
                return std::pair(others, known);
            };
            auto [before, all] = getOthers(m_before);
            auto [after, left] = getOthers(now);
            const auto lost = std::erase_if(before, [&](const Shown& one) { return !left.contains(one); });
            std::erase_if(after, [&](const Shown& one) { return !all.contains(one); });
            const SourceRangeMap row(*FindTrackFor(true));
            const bool isSlow = std::ranges::any_of(row, [](const auto& one) { // it may end with half a frame
                return one.source->GetTimelineXForm().GetScale() != 1;
            });
            double fading = 0; // of two that have come to meet, only one is watched
            CTPos end;
            for (const auto& [range, clip] : row) {
                fading += std::max((end - range.GetLeft()).GetSeconds() / Frame, 0.0);
                end = std::max(end, range.GetRight());
            }
            EXPECT_LE(lost, std::lround(fading) + (isSlow ? row.GetCount() : 0)) << "frames are not seen any more";
            EXPECT_TRUE(before == after) << "frames are seen in another order";
        }

        // Where clips lie within others, what is seen is nobody's plan.
        static bool IsPlain() {
            CTPos end, endBefore;
            for (const auto& [range, clip] : SourceRangeMap(*FindTrackFor(true))) {
                if (range.GetRight() <= end || range.GetLeft() < endBefore) {
                    return false;
                }
                endBefore = std::exchange(end, range.GetRight());
            }
            return true;
        }

        // In a transition, the first one until the middle.
        static std::vector<Shown> Watch() {
            const auto toFrame = [](CTPos position) {
                return static_cast<std::size_t>(std::ceil(position.GetSeconds() / Frame - 0.5 - 1e-4));
            };
            std::vector<Shown> frames;
            CTPos end;
            for (const auto& [range, clip] : SourceRangeMap(*FindTrackFor(true))) {
                const bool fades = range.GetLeft() < end && end < range.GetRight();
                const CTPos from = fades ? CTRange(range.GetLeft(), end).Centre() : range.GetLeft();
                const double fileStart = GetFileStart(*clip).GetSeconds();
                const double speed =
                    IsPicture(*clip) ? 1 / clip->GetTimelineXForm().GetScale() : 0; // titles stand still
                frames.resize(std::max(frames.size(), toFrame(range.GetRight())));
                for (std::size_t i = toFrame(from); i < toFrame(range.GetRight()); ++i) {
                    const double moment = ((static_cast<double>(i) + 0.5) * Frame - fileStart) * speed;
                    frames[i] = {clip->GetName().ToUtf8(), std::llround(std::floor(moment / Frame + 1e-4))};
                }
                end = std::max(end, range.GetRight());
            }
            return frames;
        }

        Cutter& m_cutter;
        const std::vector<Shown> m_before;
        const bool m_isPlain;
        std::map<const CSource*, Clip> m_clips;
        std::vector<CTRange> m_fades;
    };

    // Pictures without any, between others of the lowest track. Where one lies within another, it would come to light.
    int GetBlack() {
        std::vector<CTRange> ranges;
        for (const CSource* clip : GetAll()) {
            if (clip->GetParent() == FindTrackFor(true)) {
                ranges.push_back(clip->GetTimelineRange());
            }
        }
        std::ranges::sort(ranges, {}, [](const CTRange& range) { return range.GetLeft(); });
        const auto countTo = [](CTPos position) { // those that begin before it
            return static_cast<int>(std::ceil(position.GetSeconds() / Frame - 0.01));
        };
        int next = 0, black = 0;
        for (const CTRange& range : ranges) {
            if (countTo(range.GetRight()) <= next) {
                return Unknown;
            }
            black += std::max(countTo(range.GetLeft()) - next, 0);
            next = std::max(next, countTo(range.GetRight()));
        }
        return black;
    }

    std::mt19937 m_random;
    WrittenFilm m_film;
    SourceSelection m_named;
    enum { Change, Move, Split, Paste } m_kind = Change; // the last two name no clips
    CTPos m_place;                                       // of a cut, or of what is pasted
    int m_copies = 0;
};

// RANDOM_CUTS=10000 makes as many, from another seed each time; RANDOM_SEED=5 those that failed with that seed.
TEST(RandomCuts, LeaveAloneWhatTheyDoNotName) {
    const char *const seed = std::getenv("RANDOM_SEED"), *const count = std::getenv("RANDOM_CUTS");
    const unsigned int first = seed ? std::strtoul(seed, nullptr, 10) : count ? std::random_device()() % 1'000'000 : 1;
    const int films = seed ? 1 : count ? std::atoi(count) / 10 : 50;
    for (unsigned int film = first; film < first + static_cast<unsigned int>(films) && !HasFailure(); ++film) {
        SCOPED_TRACE("seed " + std::to_string(film));
        Cutter cutter(film);
        for (int number = 0; number < 10 && !HasFailure(); ++number) {
            cutter.Cut();
        }
    }
}

// --- Films that were cut at another rate -----------------------------------------------------------------------------
// Their clips meet between frames. They still do after each edit, and no picture is black.
using FilmTimes::GetFrame, FilmTimes::GetHalfFrame;

class OldFilm {
public:
    explicit OldFilm(unsigned int seed)
        : m_random(seed), m_film("a0-4 b4-8 c8-12 d12-16 e16-20 f20-24 || A0-4 B4-8 C8-12 D12-16 E16-20 F20-24") {
        GetAppAttributesMgr().Set(u"Rippling", true);
        GetAppAttributesMgr().Set(u"RippleMode", Below(4));
    }
    ~OldFilm() {
        GetAppAttributesMgr().Set(u"Rippling", false);
        GetAppAttributesMgr().Set(u"RippleMode", 0);
    }

    void Edit() {
        const std::string before = m_film.Show(), stored = m_film.Store();
        std::ostringstream text;
        const SourceRangeMap row(*FindTrackFor(true));
        if (const int kind = Below(7); kind < 2 || row.GetCount() < 4) {
            m_format.SetFrameRate(
                std::array{23.976, 25.0, 29.97, 50.0, 59.94, 30.0}[static_cast<std::size_t>(Below(6))]);
            text << m_format.GetFrameRate() << " pictures a second";
            m_film.Do(new CDocSettingsCmd(m_film.document, nullptr, &m_format));
        } else if (kind == 2) { // a piece is cut out
            const CTPos from = Frame(row.begin()->range.GetLeft(), 12), to = from + CTDur(Frame(0, 6)) + GetFrame();
            text << "without " << from.GetSeconds() << '-' << to.GetSeconds();
            for (const CTPos at : {from, to}) {
                SplitClips(*CreateSplitCmd(GetClips([](const CTRange&) { return true; }), at));
            }
            const CTDur half = GetHalfFrame();
            m_film.Do(new DeleteSourceCmd(GetClips(
                [&](const CTRange& range) { return range.GetLeft() > from - half && range.GetRight() < to + half; })));
        } else {
            auto clip = row.begin();
            std::advance(clip, Below(row.GetCount()));
            m_film.selection.Set(std::make_unique<SourceSelection>(*clip->source));
            const SourceSelection named = *m_film.selection.GetSourceSelection(true);
            text << clip->source->GetName().ToUtf8() << clip->range.GetLeft().GetSeconds();
            if (kind == 3) {
                text << " is deleted";
                m_film.Do(new DeleteSourceCmd(named));
            } else if (kind == 6) {
                const CTPos place = Below(2) ? FilmTimes::ToFrame(row.begin()[Below(row.GetCount())].range.GetLeft())
                                             : Frame(0, row.begin()[row.GetCount() - 1].range.GetRight().GetSeconds());
                text << " is pasted at " << place.GetSeconds();
                CClipboardWriter writer(0);
                writer.GetArchive() << static_cast<const Selection*>(&named);
                CClipboardReader reader(0, &writer);
                const std::unique_ptr<Selection> copied = Persist::ReadOwned<Selection>(reader.GetArchive());
                m_film.selection.Set(nullptr);
                PasteAt(*copied, place);
                copied->DeleteObjects();
            } else {
                RippleEdit edit(named);
                Kernel::CPtr<SourceCmd> command;
                if (kind == 4) {
                    text << " is slower";
                    command = new CPlaySpeedCmd(0.7 + 0.1 * Below(3));
                } else {
                    text << " is trimmed";
                    auto* const trim = new TrimCmd;
                    const double rest = clip->range.Size().GetSeconds() - 0.15; // more than three frames
                    trim->SetPoint(Below(2), Frame(clip->range.GetLeft() + GetFrame(), std::max(rest, 0.0)));
                    command = trim;
                }
                command->SetSelection(edit.GetClips());
                if (edit.GetTransaction().Do(command)) {
                    edit.Finish();
                }
            }
        }
        SCOPED_TRACE(text.str() + "\n  " + before + "\n  " + m_film.Show());
        Check();
        if (const std::string edited = m_film.Store(); edited != stored) {
            m_film.document.Undo();
            m_film.document.Redo();
            EXPECT_TRUE(m_film.Store() == edited) << "redone: " << m_film.Show();
        }
    }

private:
    int Below(int count) { return std::uniform_int_distribution(0, count - 1)(m_random); }
    CTPos Frame(CTPos from, double seconds) { // the start of one
        return FilmTimes::ToFrame(from + CTDur(Seconds(std::uniform_real_distribution(0.0, seconds)(m_random))));
    }
    SourceSelection GetClips(const std::function<bool(const CTRange&)>& which) {
        SourceSelection all, clips;
        SourceSelectionCreator(all).Traverse(m_film.document.GetTimeline());
        for (CSource* clip : all) {
            if (which(clip->GetTimelineRange())) {
                clips.Add(clip);
            }
        }
        return clips;
    }

    void Check() {
        const SourceRangeMap row(*FindTrackFor(true));
        CTPos end = row.GetCount() > 0 ? row.begin()->range.GetLeft() : CTPos();
        for (const auto& [range, clip] : row) {
            EXPECT_LT(std::abs((range.GetLeft() - end).GetSeconds()), 1.0 / 24)
                << clip->GetName().ToUtf8() << " has left its neighbour";
            end = range.GetRight();
        }
        CVideoHashComposite shown(m_format);
        m_film.document.GetTimeline()->GetVideoMaster()->RenderVideo(&shown);
        HashItem item;
        for (CTPos middle = GetFrame().GetSamples() / 2; middle < end; middle += GetFrame()) {
            EXPECT_TRUE(shown.GetSegmentHash({middle, middle + 1}, item)) << "black at " << middle.GetSeconds();
        }
    }

    std::mt19937 m_random;
    WrittenFilm m_film;
    CVideoStreamInfo m_format = *m_film.document.GetTimeline()->GetVideoMaster()->GetStreamInfo();
};

TEST(RandomCuts, LeaveNothingBlackInFilmsOfAnotherRate) {
    const char* const count = std::getenv("RANDOM_CUTS");
    for (unsigned int seed = 0; seed < (count ? std::strtoul(count, nullptr, 10) / 10 : 30) && !HasFailure(); ++seed) {
        SCOPED_TRACE("film " + std::to_string(seed));
        OldFilm film(seed);
        for (int number = 0; number < 15 && !HasFailure(); ++number) {
            film.Edit();
        }
    }
}

} // namespace
