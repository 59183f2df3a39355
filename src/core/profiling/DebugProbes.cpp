#include "engine/scene/Component.h"
#include "engine/scene/ComponentClass.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasUpdate.h"
#include "engine/ui/Graphic.h"

namespace Quillory {

// Places to stop a debugger at; templates may carry them. They change and tell nothing.

class GODebugInfo final : public Component {};

/// Walks what waits for a new layout or mesh.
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

/// Also finds the canvas of each.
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
