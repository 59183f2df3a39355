#include "engine/scene/Component.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

/// Marks a scene object. The component does nothing, and no code looks for it at present.
class AutoLogin final : public Component {};

REGISTER_COMPONENT(AutoLogin)

}  // namespace Quillory
