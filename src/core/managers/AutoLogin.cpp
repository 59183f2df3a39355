#include "engine/scene/Component.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

/// A marker for scene objects, without behaviour of its own.
class AutoLogin final : public Component {};

REGISTER_COMPONENT(AutoLogin)

}  // namespace Quillory
