#pragma once

// Puts commands into a composite, one behind the other or, for commands with several inputs, as trees:
//
//   builder.AddSource(blend);
//   builder.BeginInput(0);  ...the commands of the background...  builder.EndInput();
//   builder.BeginInput(1);  ...the commands of the layer...       builder.EndInput();
//
// What was built last becomes the output of the composite when the builder ends.

#include "engine/video/Composite.h"
#include "engine/video/MediaSource.h"

#include <map>

namespace OrvanAV {

class CEffectNode;

class CVideoCmdBuilder {
public:
    explicit CVideoCmdBuilder(Cmd::CComposite& composite) : m_composite(&composite) {}
    ~CVideoCmdBuilder();
    CVideoCmdBuilder(const CVideoCmdBuilder&) = delete;
    CVideoCmdBuilder& operator=(const CVideoCmdBuilder&) = delete;

    void AddSource(Cmd::CCmd* command);
    void AddFilter(Cmd::CCmd* command); // behind what was built last
    void BeginInput(int index);         // of the command that was built last
    void EndInput();

    // A frame of a file, whole or one of its fields. Both fields come from one reading.
    void AddFileSource(const MediaSource& source, Field field);

    // The layer of a blend, rendered for one or more frames, and the effects over it.
    void BeginLayers() { m_frames.emplace_back(); }
    void BeginLayer() { m_pins.push_back(nullptr); }
    void EndLayer(CTPos offset);           // in frames from the one that is made
    void AddEffects(CEffectNode* effects); // may be null
    void EndLayers() { m_frames.pop_back(); }

    Cmd::CPin* GetCurrentPin() const { return m_pins.back(); }
    void SetCurrentPin(Cmd::CPin* pin) { m_pins.back() = pin; }
    Cmd::CPin* InsertForOutput(Cmd::CCmd* command); // its output pin; the current pin stays
    Cmd::CPin* InsertAfter(Cmd::CPin* pin, Cmd::CCmd* command);

private:
    using Frames = std::map<CTPos, Cmd::CPin*>;
    struct PendingField { // of a reading that nobody has taken yet
        MediaSource source;
        Field field;
        Cmd::CPin* pin;
    };

    const Kernel::CPtr<Cmd::CComposite> m_composite;
    std::vector<Cmd::CPin*> m_pins{nullptr}; // the last one is that of the command built last
    std::vector<Cmd::CPin*> m_inputs;        // that wait for what is being built
    std::vector<Frames> m_frames;
    std::vector<PendingField> m_pendingFields;
};

} // namespace OrvanAV
