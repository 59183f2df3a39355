#pragma once

#include "engine/ui/CanvasGroup.h"
#include "engine/ui/pointer/PointerHandlers.h"
#include "ui/framework/states/TagStateOperation.h"

namespace Quillory {

/// A button of the editor for the HUD's layout: the player drags it about within a region of the canvas.
class SettingButtonItem final : public UIBehaviour, public IBeginDragHandler, public IDragHandler {
public:
    /// These belong to the scripts, which save them.
    Vector3 defaultPos;
    float defaultSize = 0;
    std::string buttonPath;
    std::string windowName = "IngameBaseWindow";
    Ref<TagStateOperation> tagState;
    Ref<CanvasGroup> canvasGroup;
    Ref<SettingButtonItem> sameSettingButton;
    /// The region in parts of the canvas: from left, to right, from bottom, to top.
    Vector4 range{0, 1, 0, 1};

    FIELDS(SettingButtonItem, defaultPos, defaultSize, buttonPath, windowName, tagState, canvasGroup, sameSettingButton,
           range)

    void OnBeginDrag(PointerEventData& data) override;
    void OnDrag(PointerEventData& data) override;

private:
    /// Where the pointer is, in the canvas's units from its lower left corner.
    Vector2 PointerAt(const PointerEventData& data) const;
    Vector2 Allowed(Vector2 position) const;

    Vector2 rectHalf, beginPosition, offsetPosition, screenDelta;
};

}  // namespace Quillory
