#include "battle/GameValues.h"
#include "engine/base/Runtime.h"
#include "engine/scene/ComponentClass.h"
#include "engine/ui/scroll/ScrollRect.h"

namespace Quillory {

/// The scrolling list of the phrase menu. Dragging it doesn't turn the camera.
class PhraseScrollRect final : public ScrollRect {
    void OnDrag(PointerEventData& data) override {
        Runtime::State<SharedValues>().isDragPhraseMenu = true;
        ScrollRect::OnDrag(data);
    }
    void OnEndDrag(PointerEventData& data) override {
        Runtime::State<SharedValues>().isDragPhraseMenu = false;
        ScrollRect::OnEndDrag(data);
    }
};

REGISTER_COMPONENT(PhraseScrollRect)

}  // namespace Quillory
