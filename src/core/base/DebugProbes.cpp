#include "engine/scene/Component.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

/// Places to stop a debugger at; templates may carry them.
class GODebugInfo final : public Component {};
class CheckUIRebuildElement final : public Component {};
class UIRebuildInfos final : public Component {};

REGISTER_COMPONENT(GODebugInfo)
REGISTER_COMPONENT(CheckUIRebuildElement)
REGISTER_COMPONENT(UIRebuildInfos)

}  // namespace Quillory
