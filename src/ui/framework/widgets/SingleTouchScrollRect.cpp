/*
 * Registers the scroll view, whose code is inline, as a component.
 */
#include "ui/framework/widgets/SingleTouchScrollRect.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

REGISTER_COMPONENT(SingleTouchScrollRect)

}  // namespace Quillory
