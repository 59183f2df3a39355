#pragma once

#include "engine/content/EnumNames.h"
#include "engine/render/materials/Sprite.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/UIEvent.h"
#include "engine/ui/pointer/PointerHandlers.h"

namespace Quillory {

enum class Transition { None, Tint, Sprite };
ENUM_NAMES(Transition, "none", "tint", "sprite")

/// Base class of widgets that a player can press. A graphic shows the widget's state. By default, this is the graphic
/// on the same object.
class Selectable : public UIBehaviour,
                   public IPointerEnterHandler,
                   public IPointerExitHandler,
                   public IPointerDownHandler,
                   public IPointerUpHandler,
                   public ISelectHandler,
                   public IDeselectHandler {
public:
    enum class State { Normal, Highlighted, Pressed, Selected, Disabled };

    struct Colors {
        Color normal{1, 1, 1, 1};
        Color highlighted{0.94f, 0.94f, 0.94f, 1};
        Color pressed{0.76f, 0.76f, 0.76f, 1};
        Color selected{1, 1, 1, 1};
        Color disabled{0.72f, 0.72f, 0.72f, 0.55f};

        FIELDS(Colors, normal, highlighted, pressed, selected, disabled)
    };
    /// Sprites for an `Image` to show in each state. If a sprite isn't set, the image shows its own sprite.
    struct Sprites {
        AssetRef<Sprite> highlighted, pressed, selected, disabled;

        FIELDS(Sprites, highlighted, pressed, selected, disabled)
    };

    /// The widget's own flag. Even if it is set, a `CanvasGroup` can prevent input; see `IsInteractable`.
    bool Interactable() const { return mInteractable; }
    void SetInteractable(bool interactable);
    /// Returns whether the widget reacts to input. This requires that the widget is enabled, and that both the widget
    /// and all canvas groups around it are interactable.
    bool IsInteractable() const;
    State CurrentState() const;

    Graphic* TargetGraphic() const;
    void Select();

    void OnPointerEnter(PointerEventData& data) override;
    void OnPointerExit(PointerEventData& data) override;
    void OnPointerDown(PointerEventData& data) override;
    void OnPointerUp(PointerEventData& data) override;
    void OnSelect(PointerEventData& data) override;
    void OnDeselect(PointerEventData& data) override;

    FIELDS(Selectable, mInteractable, mTransition, mTargetGraphic, mColors, mSprites)
    void OnFieldsWritten() override { ShowState(CurrentState()); }

protected:
    /// Returns whether the widget reacts to this event.
    bool ReactsTo(const PointerEventData& data) const { return data.button == PointerButton::Left && IsInteractable(); }

    void OnEnable() override { ShowState(CurrentState()); }
    void OnDisable() override;
    void OnParentChanged() override { OnCanvasGroupChanged(); }
    void OnCanvasGroupChanged() override { ShowState(CurrentState()); }

private:
    void ShowState(State state);
    void Count(int& pointers, int more);

    bool mInteractable = true;
    Transition mTransition = Transition::Tint;
    Ref<Graphic> mTargetGraphic;
    Colors mColors;
    Sprites mSprites;

    /// Number of pointers that are over the widget.
    int mHovers = 0;
    /// Number of pointers that are pressing the widget.
    int mPresses = 0;
    bool mSelected = false;
};

}  // namespace Quillory
