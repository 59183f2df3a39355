#pragma once

#include "engine/base/Delegate.h"
#include "engine/base/Runtime.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// Callbacks through which graphics and sound query the battle. A battle sets them in
/// `Runtime::State<RenderServices>()` when it starts.
struct RenderServices {
    Delegate<bool()> isPaused;
    /// Returns the current scene's table row; null outside a battle.
    Delegate<const PbProtocol::SceneInfosData*()> scene;
    /// Returns the current mode's table row; null outside a battle.
    Delegate<const PbProtocol::GameModeInfosData*()> mode;
};

}  // namespace Quillory
