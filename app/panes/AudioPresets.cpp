// What the gallery offers of the audio effects whose first settings change nothing, or that have well-known uses.

#include "app/panes/FirstPresets.h"
#include "engine/audioeffects/Channels.h"
#include "engine/audioeffects/Dynamics.h"
#include "engine/audioeffects/Filters.h"
#include "engine/audioeffects/Reverb.h"

using namespace OrvanAV::Effects::Audio;
using OrvanAV::dB20ToFaderPosSafe;

namespace {

const FirstPresets<CLowPassParams> lowPasses{
    u"LowPassEffect",
    {{u"Less Hiss", [](auto& p) { p.SetFrequency(8000); }}, {u"Next Door", [](auto& p) { p.SetFrequency(500); }}}};

const FirstPresets<CHighPassParams> highPasses{
    u"HighPassEffect",
    {{u"Less Rumble", [](auto& p) { p.SetFrequency(80); }}, {u"Less Wind", [](auto& p) { p.SetFrequency(200); }}}};

void Band(auto& params, double low, double high) {
    params.SetLowFrequency(low);
    params.SetHighFrequency(high);
}
const FirstPresets<CBandPassParams> bandPasses{
    u"BandPassEffect",
    {{u"Speech", [](auto& p) { Band(p, 100, 8000); }}, {u"Telephone", [](auto& p) { Band(p, 300, 3400); }}}};

const FirstPresets<CBandRejectParams> bandRejects{u"BandRejectEffect",
                                                  {{u"Mains Hum", [](auto& p) { Band(p, 30, 100); }}}};

template<class Params, int decibels>
void Shelf(Params& params) {
    params.SetGain(dB20ToFaderPosSafe(decibels));
}
const FirstPresets<CBassParams> basses{u"BassEffect",
                                       {{u"More Bass", Shelf<CBassParams, 6>}, {u"Less Bass", Shelf<CBassParams, -6>}}};
const FirstPresets<CTrebleParams> trebles{
    u"TrebleEffect", {{u"More Treble", Shelf<CTrebleParams, 6>}, {u"Less Treble", Shelf<CTrebleParams, -6>}}};

const FirstPresets<CPanParams> pans{
    u"PanEffect", {{u"Left", [](auto& p) { p.SetPan(-0.7); }}, {u"Right", [](auto& p) { p.SetPan(0.7); }}}};

const FirstPresets<CCompressorParams> compressors{
    u"CompressorEffect",
    {{},
     // Voices that lie 20 dB apart come within 7 dB, and the loudest stays below the limit.
     {u"Even Voice",
      [](auto& p) { p.SetThreshold(-28), p.SetRatio(4), p.SetAttack(5), p.SetRelease(250), p.SetMakeUp(11); }},
     {u"Limit Peaks", [](auto& p) { p.SetThreshold(-6), p.SetRatio(10), p.SetAttack(0.1); }}}};

const FirstPresets<CExpanderParams> expanders{
    u"ExpanderEffect", {{}, {u"Noise Gate", [](auto& p) { p.SetThreshold(-40), p.SetRatio(5); }}}};

void Room(CReverbParams& params, double size, double preDelay, double time) {
    params.SetSize(size);
    params.SetPreDelay(preDelay);
    params.SetReverbTime(time);
}
const FirstPresets<CReverbParams> reverbs{u"ReverbEffect",
                                          {{u"Room", [](auto& p) { Room(p, 0.3, 5, 600); }},
                                           {u"Hall", [](auto& p) { Room(p, 0.7, 20, 2200); }},
                                           {u"Cathedral", [](auto& p) { Room(p, 1, 50, 5000); }}}};

} // namespace
