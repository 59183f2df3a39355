#pragma once

#include "engine/ui/CanvasGroup.h"
#include "engine/ui/pointer/PointerHandlers.h"
#include "ui/framework/states/TagStateOperation.h"

namespace Quillory {

/// A button in the HUD layout editor. The player can drag the button within a region of the canvas.
class SettingButtonItem final : public UIBehaviour, public IBeginDragHandler, public IDragHandler {
public:
    // These fields are only used and saved by scripts.
    Vector3 defaultPos;
    float defaultSize = 0;
    std::string buttonPath;
    std::string windowName = "IngameBaseWindow";
    Ref<TagStateOperation> tagState;
    Ref<CanvasGroup> canvasGroup;
    Ref<SettingButtonItem> sameSettingButton;
    /// Edges of the region, as fractions of the canvas: left, right, bottom, top.
    Vector4 range{0, 1, 0, 1};

    FIELDS(SettingButtonItem, defaultPos, defaultSize, buttonPath, windowName, tagState, canvasGroup, sameSettingButton,
           range)

    void OnBeginDrag(PointerEventData& data) override;
    void OnDrag(PointerEventData& data) override;

private:
    // All positions are in canvas units, relative to the canvas's lower left corner.

    Vector2 PointerAt(const PointerEventData& data) const;
    /// Returns the position of the button's centre that is nearest to the given one, and keeps the whole button in the
    /// region.
    Vector2 ClampToRegion(Vector2 position) const;

    /// Half of the button's size.
    Vector2 rectHalf;
    /// Where the button was after the last drag event.
    Vector2 beginPosition;
    /// Offset from the pointer to the button's centre.
    Vector2 offsetPosition;
    /// Size of the canvas, measured at the start of the drag.
    Vector2 screenDelta;
};

}  // namespace Quillory
