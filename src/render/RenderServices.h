#pragma once

#include "engine/base/Delegate.h"
#include "engine/base/Runtime.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// What pictures and sounds need to know of the battle, which puts it in as it starts:
/// `Runtime::State<RenderServices>()`.
struct RenderServices {
    Delegate<bool()> isPaused;
    /// The rows of the scene and the mode that are played; none outside a battle.
    Delegate<const PbProtocol::SceneInfosData*()> scene;
    Delegate<const PbProtocol::GameModeInfosData*()> mode;
};

}  // namespace Quillory
