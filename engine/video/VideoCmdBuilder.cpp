#include "engine/video/VideoCmdBuilder.h"

#include "engine/video/Fields.h"
#include "engine/video/FileSource.h"
#include "engine/video/RenderHelpers.h"

#include <algorithm>

namespace OrvanAV {

CVideoCmdBuilder::~CVideoCmdBuilder() {
    m_composite->AddOutput(GetCurrentPin());
}

Cmd::CPin* CVideoCmdBuilder::InsertForOutput(Cmd::CCmd* command) {
    m_composite->AddCommand(command);
    return command->GetOutputPin(0);
}

Cmd::CPin* CVideoCmdBuilder::InsertAfter(Cmd::CPin* pin, Cmd::CCmd* command) {
    Cmd::CPin* const output = InsertForOutput(command);
    if (pin) {
        Cmd::ConnectPins(pin, command->GetInputPin(0));
    }
    return output;
}

void CVideoCmdBuilder::AddSource(Cmd::CCmd* command) {
    SetCurrentPin(InsertForOutput(command));
}

void CVideoCmdBuilder::AddFilter(Cmd::CCmd* command) {
    SetCurrentPin(InsertAfter(GetCurrentPin(), command));
}

void CVideoCmdBuilder::BeginInput(int index) {
    m_inputs.push_back(GetCurrentPin()->GetOwner()->GetInputPin(index));
    m_pins.push_back(nullptr);
}

void CVideoCmdBuilder::EndInput() {
    if (GetCurrentPin()) {
        Cmd::ConnectPins(GetCurrentPin(), m_inputs.back());
    }
    m_inputs.pop_back();
    m_pins.pop_back();
}

void CVideoCmdBuilder::EndLayer(CTPos offset) {
    m_frames.back().emplace(offset, GetCurrentPin());
    m_pins.pop_back();
}

void CVideoCmdBuilder::AddFileSource(const MediaSource& source, Field field) {
    const auto pending = std::find_if(m_pendingFields.begin(), m_pendingFields.end(), [&](const PendingField& other) {
        return other.field == field && other.source == source;
    });
    if (pending != m_pendingFields.end()) {
        SetCurrentPin(pending->pin);
        m_pendingFields.erase(pending);
        return;
    }
    auto* const command = new Cmd::Video::CFileSource;
    command->m_source = source;
    Cmd::CPin* const frame = InsertForOutput(command);
    if (field == WholeFrame) {
        SetCurrentPin(frame);
        return;
    }
    auto* const split = new Cmd::Video::CFieldSplit;
    InsertAfter(frame, split);
    SetCurrentPin(split->GetOutputPin(field));
    m_pendingFields.push_back({source, OtherField(field), split->GetOutputPin(OtherField(field))});
}

} // namespace OrvanAV
