#pragma once

#include "engine/base/Delegate.h"
#include "engine/base/Runtime.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// Callbacks that give graphics and sound access to the battle. A battle sets them in
/// `Runtime::State<RenderServices>()` when it starts.
struct RenderServices {
    Delegate<bool()> isPaused;
    /// Returns the table row of the current scene; null outside a battle.
    Delegate<const PbProtocol::SceneInfosData*()> scene;
    /// Returns the table row of the current mode; null outside a battle.
    Delegate<const PbProtocol::GameModeInfosData*()> mode;
};

}  // namespace Quillory
