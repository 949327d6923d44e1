#include "ui/controls/RulerUnit.h"

#include "engine/foundation/TimeText.h"
#include "ui/controls/EditParser.h"

#include <algorithm>
#include <iterator>

using namespace OrvanAV;

namespace {

constexpr RulerUnit::Step Milliseconds[] = {
    {10, 1},
    {50, 10},
    {100, 10},
    {500, 100},
    {1000, 100},
    {5000, 1000},
    {10000, 1000},
    {60000, 15000},
    {300'000, 60000},
    {600'000, 60000},
    {3'600'000, 900'000},
    {18'000'000, 3'600'000},
    {36'000'000, 3'600'000},
};
constexpr RulerUnit::Step Counts[] = {
    {1, 1},      {5, 1},     {10, 1},    {50, 10},   {100, 10},  {500, 100}, {1000, 100}, {5000, 1000},
    {1e4, 1000}, {5e4, 1e4}, {1e5, 1e4}, {5e5, 1e5}, {1e6, 1e5}, // enough for frames
    {5e6, 1e6},  {1e7, 1e6}, {5e7, 1e7}, {1e8, 1e7}, {5e8, 1e8}, {1e9, 1e8}, {5e9, 1e9},  {1e10, 1e9},
};
const std::vector<RulerUnit::Step> frames(Counts, Counts + 13);

// Frames, as long as a label for some of them comes more often than each second. Then whole seconds, whatever the rate.
std::vector<RulerUnit::Step> GetFramesAndSeconds(double rate) {
    constexpr int InASecond = 3;
    constexpr RulerUnit::Step Seconds[] = {{1, 0.2},    {5, 1},         {10, 1},       {30, 5},
                                           {60, 10},    {300, 60},      {600, 60},     {1800, 300},
                                           {3600, 600}, {18'000, 3600}, {36'000, 3600}};
    const double second = TicksPerSecond / GetScaleToStandard(rate); // 29.97 stands for a little more
    std::vector<RulerUnit::Step> steps(Counts, Counts + InASecond);
    std::ranges::transform(Seconds, std::back_inserter(steps), [=](const auto& step) {
        return RulerUnit::Step{step.label * second, step.tick * second};
    });
    return steps;
}

} // namespace

RulerUnit::RulerUnit(double rate, std::vector<Step> steps) : m_steps(std::move(steps)), m_rate(rate) {
    m_unit.SetToStandardRate(rate);
}

// --- Hours, minutes, seconds -----------------------------------------------------------------------------------------
TimeUnit::TimeUnit() : RulerUnit(1000, {std::begin(Milliseconds), std::end(Milliseconds)}) {}
CString TimeUnit::Format(CTPos position, bool) const {
    return UI::FormatTime(position);
}
CTPos TimeUnit::Parse(const CString& text) const {
    return UI::UnformatTime(text);
}
std::unique_ptr<EditParser> TimeUnit::CreateEditParser(CEdit& edit) const {
    return std::make_unique<TimeEditParser>(edit, GetUnit());
}

// --- The same with frames --------------------------------------------------------------------------------------------
TimeAndFramesUnit::TimeAndFramesUnit(double rate) : RulerUnit(rate, GetFramesAndSeconds(rate)) {}
CString TimeAndFramesUnit::Format(CTPos position, bool nearest) const {
    return UI::FormatTimeAndFrames(position, GetUnit(), nearest);
}
CTPos TimeAndFramesUnit::Parse(const CString& text) const {
    return UI::UnformatTimeAndFrames(text, GetUnit());
}
std::unique_ptr<EditParser> TimeAndFramesUnit::CreateEditParser(CEdit& edit) const {
    return std::make_unique<TimeEditParser>(edit, GetUnit());
}

// --- One number ------------------------------------------------------------------------------------------------------
FramesUnit::FramesUnit(double rate) : RulerUnit(rate, frames) {}
CString FramesUnit::Format(CTPos position, bool nearest) const {
    return UI::FormatFrames(position, GetUnit(), nearest);
}
CTPos FramesUnit::Parse(const CString& text) const {
    return UI::UnformatFrames(text, GetUnit());
}
std::unique_ptr<EditParser> FramesUnit::CreateEditParser(CEdit& edit) const {
    return std::make_unique<FramesEditParser>(edit, GetUnit());
}

SamplesUnit::SamplesUnit(double rate) : FramesUnit(rate, {std::begin(Counts), std::end(Counts)}) {}
CString SamplesUnit::Format(CTPos position, bool) const {
    return FramesUnit::Format(position, false);
}

// --- The one that the user has chosen --------------------------------------------------------------------------------
static std::unique_ptr<RulerUnit> chosen;

const RulerUnit* GetRulerUnit() {
    return chosen.get();
}
void SetRulerUnit(std::unique_ptr<RulerUnit> unit) {
    chosen = std::move(unit);
}
CString FormatTime(CTPos time, bool nearest) {
    return chosen ? chosen->Format(time, nearest) : CString();
}
CTPos ParseTime(const CString& text) {
    return chosen ? chosen->Parse(text) : CTPos();
}
