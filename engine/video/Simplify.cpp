#include "engine/video/Simplify.h"

#include "engine/video/DuplicateCmd.h"

namespace OrvanAV::Cmd {

// The readers of one output of several equal commands all get that of the first.
static void MergeOutput(CComposite& graph, const std::vector<CCmd*>& equal, int output) {
    std::vector<CPin*> readers;
    for (const CCmd* const command : equal) {
        if (CPin* const reader = command->GetOutputPin(output)->Disconnect()) {
            readers.push_back(reader);
        }
    }
    CPin* const kept = equal.front()->GetOutputPin(output);
    if (readers.size() == 1) {
        ConnectPins(kept, readers.front());
    } else if (readers.size() > 1) {
        auto* const duplicate = new CDuplicateCmd(static_cast<int>(readers.size()));
        graph.AddCommand(duplicate);
        ConnectPins(kept, duplicate->GetInputPin(0));
        for (std::size_t i = 0; i < readers.size(); ++i) {
            ConnectPins(duplicate->GetOutputPin(static_cast<int>(i)), readers[i]);
        }
    }
}

void MergeDuplicates(CComposite& graph) {
    CDigestMemo digests;
    std::map<std::uint64_t, std::vector<CCmd*>> byDigest;
    ForEachCommand<CCmd>(graph, [&](CCmd& command) {
        if (const std::uint64_t digest = command.GetDigest(digests); digest != 0) {
            byDigest[digest].push_back(&command);
        }
    });
    for (const auto& [digest, equal] : byDigest) {
        for (int i = 0; equal.size() > 1 && i < equal.front()->GetOutputCount(); ++i) {
            MergeOutput(graph, equal, i);
        }
    }
}

void RemoveDisjointed(CComposite& graph) {
    const auto isRead = [](const CCmd& command) {
        for (int i = 0; i < command.GetOutputCount(); ++i) {
            if (command.GetOutputPin(i)->GetPeer()) {
                return true;
            }
        }
        return false;
    };
    // Backwards: commands mostly stand behind those that they read, so one pass removes nearly all.
    for (bool isChanged = true; isChanged;) {
        isChanged = false;
        for (int i = graph.GetCommandCount() - 1; i >= 0; --i) {
            if (!isRead(*graph.GetCommand(i))) {
                graph.GetCommand(i)->Detach();
                isChanged = true;
            }
        }
    }
}

} // namespace OrvanAV::Cmd
