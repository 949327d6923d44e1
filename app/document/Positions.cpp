#include "app/document/Positions.h"

namespace Timeline {

using namespace OrvanAV;

CObjectPosition::CObjectPosition(CSource& source)
    : m_source(source), m_timeMap(source.GetTimeMap()), m_range(source.GetRange()), m_place(source) {}

bool CObjectPosition::IsSamePosition(const CObjectPosition& other) const {
    return m_timeMap == other.m_timeMap && m_place.Equals(other.m_place) && m_range == other.m_range;
}

void CObjectPosition::Restore() {
    m_source.Detach();
    m_source.SetTimeMap(m_timeMap);
    m_source.SetRange(m_range);
    m_place.Restore();
}

CFileSourcePosition::CFileSourcePosition(CSource& source, CFileSource& file)
    : CObjectPosition(source), m_file(file), m_mediaRange(file.GetMediaRange(false)),
      m_mediaStart(file.GetMediaStart()), m_reverse(file.IsReversed()), m_repeatMode(file.GetRepeatMode()) {
    if (const CMediaStreamInfo* const stream = file.GetMediaObject()->GetStreamInfo()) {
        m_streamInfo = stream->Clone();
    }
}

bool CFileSourcePosition::IsSamePosition(const CObjectPosition& position) const {
    const auto* const other = dynamic_cast<const CFileSourcePosition*>(&position);
    return other && CObjectPosition::IsSamePosition(position) && m_mediaRange == other->m_mediaRange &&
           m_mediaStart == other->m_mediaStart && m_repeatMode == other->m_repeatMode &&
           m_reverse == other->m_reverse && m_streamInfo && other->m_streamInfo &&
           *m_streamInfo == *other->m_streamInfo;
}

void CFileSourcePosition::Restore() {
    CObjectPosition::Restore();
    if (m_streamInfo) { // first, since the media range is kept inside it
        m_file.GetMediaObject()->SetStreamInfo(*m_streamInfo);
    }
    m_file.SetMediaRange(m_mediaRange, false);
    m_file.SetMediaStart(m_mediaStart);
    m_file.SetRepeatMode(m_repeatMode);
    m_file.SetReverse(m_reverse);
}

void CObjectPositions::Save(const Sources& sources) {
    Clear();
    for (CSource* source : sources) {
        m_positions.push_back(source->CreatePosition());
    }
}

void CObjectPositions::TakeOut(const Sources& sources) {
    Clear();
    for (CSource* source : sources) {
        m_positions.push_back(source->CreatePosition());
        source->Detach(); // at once: the next position remembers its left neighbour
    }
}

void CObjectPositions::RestoreAll() {
    for (auto position = m_positions.rbegin(); position != m_positions.rend(); ++position) {
        (*position)->Restore();
    }
}

void CObjectPositions::TakeOutAndRestore(const Sources& sources) {
    TakeOut(sources);
    RestoreAll();
}

CObjectPositions::Sources CObjectPositions::GetSources() const {
    Sources sources;
    for (const auto& position : m_positions) {
        sources.push_back(&position->GetSource());
    }
    return sources;
}

} // namespace Timeline
