#pragma once

// How the user has left the row of an object: part of the film.

#include "app/document/AppState.h"

#include <array>

namespace TimelineUI {

class CTimeObjectUIState : public Timeline::CAppState {
    DECLARE_SERIAL(CTimeObjectUIState)
public:
    static constexpr int AttributeCount = 6;

    CTimeObjectUIState() = default;
    CTimeObjectUIState(int rowHeight, bool minimised);
    void Serialize(CArchive& archive) override;
    std::unique_ptr<CAppState> Clone() const override { return std::make_unique<CTimeObjectUIState>(*this); }

    bool collapsed = false;
    bool minimised = false;
    bool showWaveforms = false;
    std::int32_t rowHeight = 0;
    std::array<bool, AttributeCount> shown{};  // attribute rows that are open
    std::array<bool, AttributeCount> pinned{}; // and stay so when another one is opened
};

} // namespace TimelineUI
