#pragma once

// Command targets: each handles the commands of one menu, and is asked by the main view for every command. One enters
// itself in its own file:
//   const BaseCmdTarget::Add<EditCmdTarget> add(BaseCmdTarget::Edit);

#include "platform/base/CmdTarget.h"
#include "platform/base/String.h"

#include <memory>
#include <vector>

class HintObject;

class BaseCmdTarget : public CCmdTarget {
    DECLARE_DYNAMIC(BaseCmdTarget)
public:
    // In this order they are made; the last one is asked first.
    enum Order { File, Edit, Insert, Preview, Seek, Transport, Arrange, View, Debug, Context };

    virtual void OnHint(HintObject&) {}

    template<class Target>
    struct Add {
        explicit Add(Order order) {
            Enter(order, []() -> std::unique_ptr<BaseCmdTarget> { return std::make_unique<Target>(); });
        }
    };
    static std::vector<std::unique_ptr<BaseCmdTarget>> MakeAll();

protected:
    // Only the first "&" of a menu text marks a letter; those of names behind it are doubled.
    static CString EscapeAmpersands(const CString& text);

private:
    using Factory = std::unique_ptr<BaseCmdTarget> (*)();
    static void Enter(Order order, Factory factory);
};

// The handler On<Name> and its rule OnUpdate<Name>.
#define ON_COMMAND_AND_UPDATE(command, Name)                                                                           \
    ON_COMMAND(command, On##Name)                                                                                      \
    ON_UPDATE_COMMAND_UI(command, OnUpdate##Name)
