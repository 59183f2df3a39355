/*
 * Registers the Text component class, which is declared in the header.
 */
#include "engine/view/Graphic.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

REGISTER_COMPONENT(Text)

}  // namespace Quillory
