/*
 * Invokes `onClick` on a click, but only if `ReactsTo` accepts the event.
 */
#include "engine/ui/widgets/Button.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

void Button::OnPointerClick(PointerEventData& data) {
    if (ReactsTo(data)) onClick.Invoke();
}

REGISTER_COMPONENT(Button)

}  // namespace Quillory
