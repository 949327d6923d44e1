// Which drive writes the disc, and what the disc in it allows.

#include "discdesigner/burning/BurnProject.h"
#include "discdesigner/burning/BurnUI.h"

#include <cstdlib>

using namespace OrvanBurnAS;

const CDeviceInfo* BurnProject::GetActiveDevice() const {
    return m_activeDevice >= 0 ? &m_devices[static_cast<std::size_t>(m_activeDevice)] : nullptr;
}

void BurnProject::SetActiveDevice(int index) {
    m_activeDevice = index >= 0 && index < static_cast<int>(m_devices.size()) ? index : -1;
    RefreshMedium();
}

bool BurnProject::IsDriveBusy() const {
    const State state = IsCancelled() ? m_previousState : m_state;
    return state == State::Burning || state == State::Erasing;
}

void BurnProject::RefreshMedium() {
    const CDeviceInfo* const device = GetActiveDevice();
    if (IsDriveBusy()) {
        return;
    }
    m_medium = device ? CBurnEngine::Instance().GetMediaInfo(*device).value_or(CMediaInfo()) : CMediaInfo();
    const bool hasDisc = m_medium.kind != CMediaInfo::None; // speeds depend on it
    m_speeds = hasDisc ? CBurnEngine::Instance().GetSpeeds(*device) : std::vector<int>();
    if (!m_speeds.empty()) { // the one nearest to the user's, or else the highest
        const auto getDistance = [this](int speed) { return std::abs(speed - m_wantedSpeed); };
        m_speed = m_wantedSpeed ? std::ranges::min(m_speeds, {}, getDistance) : m_speeds.back();
    }
}

bool BurnProject::IsDVD() const {
    return m_isFromImage ? m_qdiInfo && m_qdiInfo->type == ProjectType::DVD
                         : m_host && m_host->GetBurnInfo().burnDocSize.IsDVD();
}

std::optional<bool> BurnProject::WantsDVD() const {
    const bool suitsAny = m_isFromImage && m_imageType == DiscImageType::ISO && !m_isVideoCdImage;
    return suitsAny ? std::nullopt : std::optional(IsDVD());
}

bool BurnProject::BurnMediaAvailable() const {
    return (m_medium.suitsDVD && WantsDVD().value_or(true)) || (m_medium.suitsCD && !WantsDVD().value_or(false));
}

bool BurnProject::ValidEraseMedia() const {
    return Initialised() && !m_writesImage && m_medium.isErasable && !m_medium.isBlank && BurnMediaAvailable();
}

bool BurnProject::EraseMedia() {
    if (m_state != State::Idle || !ValidEraseMedia()) {
        return false;
    }
    m_lastErrorCode = ErrorCode::NoError;
    SetState(State::Erasing);
    CBurnEngine::Instance().EraseDisc(*GetActiveDevice(), m_notify);
    return true;
}
