#pragma once

#include "engine/ui/UIBehaviour.h"
#include "engine/ui/pointer/PointerHandlers.h"

namespace Quillory {

/// Base class of controls on the screen that are held by one finger, such as a joystick. Subclasses handle the events.
class TouchControl : public UIBehaviour {
public:
    /// Id of the simulated finger that the keys move.
    static constexpr int kKeyPointer = 1000;

    /// If this and `allowSimulationStandalone` are set, W, A, S, D and the arrow keys press the control and drag it by
    /// `KeyReach`, like a finger.
    bool enableKeySimulation = false;
    bool allowSimulationStandalone = false;
    /// Whether the control is visible if the keys can move it.
    bool visibleOnStandalone = true;

    bool Visible() const { return mVisible; }
    /// Calls `SetVisible` if the value has changed.
    void Show(bool visible);
    bool Activated() const { return mActivated; }
    /// Calls `SetActivated` if the value has changed.
    void Activate(bool activated);

    /// Null if the control isn't on a canvas.
    Canvas* RootCanvas() const;
    /// Returns the topmost UI object at a pixel; null if there is none.
    static SceneObject* GetFirstUIElement(Vector2 pixel);

    FIELDS(TouchControl, enableKeySimulation, allowSimulationStandalone, visibleOnStandalone, mVisible, mActivated)

protected:
    /// Shows or hides the control's graphics.
    virtual void SetVisible(bool) {}
    /// Called when `Activated` has changed.
    virtual void SetActivated() {}
    /// Returns how far the keys drag the control, in pixels. By default, half its width.
    virtual float KeyReach() const;

    void Start() override;
    void Update() override;
    void OnDisable() override { ReleaseKeys(); }

    /// Id of the finger that holds the control.
    int mPointerId = PointerEventData::kNoPointer;
    bool mIsOnDrag = false;

private:
    void DragByKeys(Vector2 direction);
    void ReleaseKeys();

    bool mVisible = true;
    bool mActivated = true;
    std::optional<PointerEventData> mKeyFinger;
};

/// Marks a graphic over which a joystick that follows the finger may appear.
class TouchArea final : public Component {};

/// Marks an area for free drags. A joystick that follows the finger only appears over it if its settings allow that.
class TouchPad final : public Component {};

}  // namespace Quillory
