#include "engine/scene/Component.h"
#include "engine/scene/ComponentClass.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasUpdate.h"
#include "engine/ui/Graphic.h"

namespace Quillory {

// Components for debugging. They have no effect, but breakpoints can be set in them. Object templates may contain them.

class GODebugInfo final : public Component {};

/// Visits all UI elements that are waiting for a new layout or mesh.
class CheckUIRebuildElement : public Component {
protected:
    void Update() override {
        for (const Ref<RectTransform>& layout : CanvasUpdate::LayoutQueue()) {
            if (layout) Inspect(*layout);
        }
        for (const Ref<Graphic>& graphic : CanvasUpdate::GraphicQueue()) {
            if (graphic) Inspect(*graphic);
        }
    }

    virtual void Inspect(const Component&) {}
};

/// Visits all UI elements that are waiting for a new layout or mesh, and looks up the canvas of each.
class UIRebuildInfos final : public CheckUIRebuildElement {
    void Inspect(const Component& element) override {
        const auto* graphic = element.GetComponent<Graphic>();
        mLastCanvas = graphic ? graphic->GetCanvas() : nullptr;
    }

    Ref<Canvas> mLastCanvas;
};

REGISTER_COMPONENT(GODebugInfo)
REGISTER_COMPONENT(CheckUIRebuildElement)
REGISTER_COMPONENT(UIRebuildInfos)

}  // namespace Quillory
