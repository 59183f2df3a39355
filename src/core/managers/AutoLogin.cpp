#include "engine/scene/Component.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

/// Marks a scene object. Has no behaviour of its own.
class AutoLogin final : public Component {};

REGISTER_COMPONENT(AutoLogin)

}  // namespace Quillory
