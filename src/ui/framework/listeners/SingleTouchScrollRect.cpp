#include "ui/framework/listeners/SingleTouchScrollRect.h"

#include "core/lua/binding/ScriptExport.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

void SingleTouchScrollRect::OnBeginDrag(PointerEventData& data) {
    if (data.pointerId >= 1) return;
    isOnDrag = true;
    ScrollRect::OnBeginDrag(data);
}

void SingleTouchScrollRect::OnDrag(PointerEventData& data) {
    if (data.pointerId < 1) ScrollRect::OnDrag(data);
}

void SingleTouchScrollRect::OnEndDrag(PointerEventData& data) {
    if (data.pointerId >= 1) return;
    isOnDrag = false;
    ScrollRect::OnEndDrag(data);
}

REGISTER_COMPONENT(SingleTouchScrollRect)

SCRIPT_CLASS(SingleTouchScrollRect) {
    exports.Property<&SingleTouchScrollRect::isOnDrag>();
    exports.Function<&SingleTouchScrollRect::OnBeginDrag>();
    exports.Function<&SingleTouchScrollRect::OnDrag>();
    exports.Function<&SingleTouchScrollRect::OnEndDrag>();
}

}  // namespace Quillory
