// Halves the sound, by its one parameter. Copies of the file do more: their names say what.
//   delay    comes 100 samples late, and says so only when it has worked
//   chunk    keeps "also invert" in its block of bytes only
//   presets  has three programs that are presets: choosing one sets its value
//   synth    says that it makes sound from notes
//   crash    ends the program when it is opened;   mute-crash: when it works

#include "engine/audioeffects/vst/Vst2.h"

#include <cstdlib>
#include <cstring>
#include <deque>
#include <dlfcn.h>
#include <string>

using namespace OrvanAV::Vst2;

namespace {

struct Halver {
    Effect effect{};
    std::string name;
    float gain = 0.5F;
    char isInverting = 0;
    int program = 0;
    std::deque<float> late[2];

    bool Is(const char* what) const { return name.find(what) != std::string::npos; }
    void Restart() {
        for (auto& samples : late) {
            samples.assign(Is("delay") ? 100 : 0, 0.0F);
        }
    }
};

Halver& Get(Effect* effect) {
    return *static_cast<Halver*>(effect->object);
}

void Replace(Effect* effect, float** inputs, float** outputs, std::int32_t count) {
    Halver& self = Get(effect);
    if (self.Is("mute-crash") || count > 1024) {
        std::abort();
    }
    effect->delay = self.Is("delay") ? 100 : 0;
    for (int channel = 0; channel < 2; ++channel) {
        for (int i = 0; i < count; ++i) {
            self.late[channel].push_back(inputs[channel][i] * self.gain * (self.isInverting ? -1 : 1));
            outputs[channel][i] = self.late[channel].front();
            self.late[channel].pop_front();
        }
    }
}

std::intptr_t Dispatch(Effect* effect, std::int32_t code, std::int32_t, std::intptr_t value, void* data, float) {
    Halver& self = Get(effect);
    switch (code) {
    case Close:
        delete &self;
        return 0;
    case SetProgram:
        self.program = static_cast<int>(value);
        self.gain = 0.25F * static_cast<float>(value);
        return 0;
    case GetProgram:
        return self.program;
    case GetParameterName:
        std::strcpy(static_cast<char*>(data), "Gain");
        return 0;
    case GetParameterText:
        std::strcpy(static_cast<char*>(data), std::to_string(static_cast<int>(self.gain * 100)).c_str());
        return 0;
    case GetParameterUnit:
        std::strcpy(static_cast<char*>(data), " %");
        return 0;
    case SwitchOn:
        self.Restart();
        return 0;
    case GetChunk:
        *static_cast<void**>(data) = &self.isInverting;
        return 1;
    case SetChunk:
        self.isInverting = value == 1 && *static_cast<char*>(data);
        return 1;
    default:
        return 0;
    }
}

} // namespace

extern "C" __attribute__((visibility("default"))) Effect* VSTPluginMain(Call host) {
    if (host(nullptr, HostVersion, 0, 0, nullptr, 0) < 2000) {
        return nullptr;
    }
    Dl_info file;
    dladdr(reinterpret_cast<void*>(&Dispatch), &file);
    auto* const self = new Halver;
    self->name = std::strrchr(file.dli_fname, '/') + 1;
    if (self->name.starts_with("crash")) {
        std::abort();
    }
    Effect& effect = self->effect;
    effect.magic = Magic;
    effect.call = Dispatch;
    effect.replace = Replace;
    effect.set = [](Effect* its, std::int32_t, float value) { Get(its).gain = value; };
    effect.get = [](Effect* its, std::int32_t) { return Get(its).gain; };
    effect.parameters = 1;
    effect.programs = self->Is("presets") ? 3 : 0;
    effect.inputs = effect.outputs = 2;
    effect.flags = CanReplace | (self->Is("chunk") ? HasChunks : 0) | (self->Is("synth") ? IsSynth : 0);
    effect.object = self;
    effect.id = static_cast<std::int32_t>(std::hash<std::string>()(self->name));
    self->Restart();
    return &effect;
}
