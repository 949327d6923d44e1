#include "app/edits/tests/WrittenFilm.h"

#include "app/document/SourceRangeMap.h"
#include "app/edits/Tracks.h"

#include <sstream>

using namespace OrvanAV;
using namespace Timeline;

namespace {

constexpr int FirstSecond = 100; // of the media that clips show: so they can be made longer at both ends

template<class File>
std::unique_ptr<File> NewFileClip(char name, double start, double end, double fileStart) {
    auto clip = std::make_unique<File>();
    clip->SetFile(CString::FromUtf8(std::string("/films/") + static_cast<char>(std::tolower(name)) + ".mp4"), 0);
    if constexpr (std::same_as<File, CVideoFileSource>) {
        CVideoStreamInfo stream;
        stream.SetFrameRate(25);
        stream.SetSampleCount(25 * 10'000);
        clip->SetStreamInfo(stream);
    } else {
        CAudioStreamInfo stream(CPCMFormat(48'000));
        stream.SetSampleCount(48'000LL * 10'000);
        clip->SetStreamInfo(stream);
    }
    clip->SetRange({CTPos(0), CTPos(Seconds(end - start))});
    clip->SetMediaRange({CTPos(Seconds(start - fileStart)), CTPos(Seconds(end - fileStart))}, true);
    return clip;
}

std::unique_ptr<CDrawSource> NewTitle(double start, double end) {
    auto title = std::make_unique<CDrawSource>();
    title->SetRange({CTPos(0), CTPos(Seconds(end - start))});
    return title;
}

} // namespace

WrittenFilm::WrittenFilm(const std::string& text) {
    const std::size_t sounds = text.find("||");
    for (const bool video : {true, false}) {
        std::istringstream tracks(video ? text.substr(0, sounds) : sounds < text.size() ? text.substr(sounds + 2) : "");
        bool isFirst = true;
        for (std::string track; std::getline(tracks, track, '|'); isFirst = false) {
            if (!isFirst) {
                EditedFilm::AddTrack(video);
            }
            AddTrack(track, video);
        }
    }
    document.GetTimeline()->TidyLinks();
}

void WrittenFilm::AddTrack(const std::string& text, bool video) {
    CTimeObject* const track = GetTrack(video)->GetParent()->GetChild()->Rightmost();
    std::istringstream words(text);
    bool isTitle = false;
    for (std::string word; words >> word;) {
        if (word == "T:") {
            isTitle = true;
            track->SetName(GetTrackName(NamedTrack::Captions));
            continue;
        }
        char name = 0, dash = 0, at = 0, linked = 0;
        double start = 0, end = 0;
        std::istringstream(word) >> name >> start >> dash >> end >> at >> linked;
        CSource* const clip = isTitle ? NewTitle(start, end).release() : NewClip(name, start, end, video).release();
        clip->SetName(CString(static_cast<char16_t>(name), 1));
        clip->SetTimeMap({1, CTPos(Seconds(start)).GetSamples()});
        clip->SetLinkID(linked ? linked : isTitle ? CSource::NotLinked : std::tolower(name));
        document.GetTimeline()->GetLinkIDs().MarkUsed(clip->GetLinkID());
        track->AddChild(clip);
    }
}

std::unique_ptr<CSource> WrittenFilm::NewClip(char name, double start, double end, bool video) const {
    if (video) {
        return NewFileClip<CVideoFileSource>(name, start, end, start - FirstSecond);
    }
    const CSource* const picture = std::isupper(name) ? &(*this)[static_cast<char>(std::tolower(name))] : nullptr;
    const double from = picture ? picture->GetTimelineRange().GetLeft().GetSeconds() : start;
    return NewFileClip<CAudioFileSource>(name, start, end, from - FirstSecond);
}

CSource& WrittenFilm::operator[](char name) const {
    SourceSelection all;
    SourceSelectionCreator(all).Traverse(const_cast<CKestravaDoc&>(document).GetTimeline());
    return **std::ranges::find_if(all, [=](const CSource* clip) { return clip->GetName()[0] == char16_t(name); });
}

SourceSelection WrittenFilm::Clips(const std::string& names, bool withLinked) {
    SourceSelection clips;
    for (const char name : names) {
        clips.Add(&(*this)[name]);
    }
    selection.Set(clips.Clone());
    return *selection.GetSourceSelection(withLinked);
}

std::string WrittenFilm::Show() const {
    TrackEnum all;
    all.Traverse(const_cast<CKestravaDoc&>(document).GetTimeline());
    std::ostringstream text;
    for (const bool video : {true, false}) {
        if (!video && !all.Of(video).front()->GetChild()) {
            break; // no sound at all
        }
        text << (video ? "" : " ||");
        for (std::size_t i = 0; i < all.Of(video).size(); ++i) {
            const CTrack& track = *all.Of(video)[i];
            text << (i ? " |" : "") << (IsNamedTrack(&track, NamedTrack::Captions) ? " T:" : "");
            for (const auto& [range, clip] : SourceRangeMap(track)) {
                text << ' ' << clip->GetName().ToUtf8() << range.GetLeft().GetSeconds() << '-'
                     << range.GetRight().GetSeconds();
            }
        }
    }
    const std::string shown = text.str();
    return shown.substr(shown.find_first_not_of(' '));
}
