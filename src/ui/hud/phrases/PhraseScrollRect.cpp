#include "battle/GameValues.h"
#include "engine/base/Runtime.h"
#include "engine/scene/ComponentClass.h"
#include "engine/ui/scroll/ScrollRect.h"

namespace Quillory {

/// The list of the phrase menu: while it is dragged, the finger does not turn the view.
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
