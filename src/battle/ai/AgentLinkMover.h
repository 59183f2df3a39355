#pragma once

#include "engine/scene/Component.h"

namespace Quillory {

/// Beside a bot's navigation agent: takes him over the links of the mesh.
class AgentLinkMover final : public Component {};

}  // namespace Quillory
