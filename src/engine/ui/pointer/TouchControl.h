#pragma once

#include "engine/ui/UIBehaviour.h"
#include "engine/ui/pointer/PointerHandlers.h"

namespace Quillory {

/// Base class of on-screen controls that are held with one finger, such as a joystick. Subclasses handle the pointer
/// events.
class TouchControl : public UIBehaviour {
public:
    /// ID of the simulated finger that is controlled by the keyboard.
    static constexpr int kKeyPointer = 1000;

    /// If this and `allowSimulationStandalone` are true, W, A, S, D and the arrow keys act like a finger that presses
    /// the control and drags it by `KeyReach`.
    bool enableKeySimulation = false;
    bool allowSimulationStandalone = false;
    /// Whether to show the control if key simulation is enabled. Players with a keyboard don't need to see it.
    bool visibleOnStandalone = true;

    bool Visible() const { return mVisible; }
    /// Shows or hides the control. Calls `SetVisible` if the value changes.
    void Show(bool visible);
    bool Activated() const { return mActivated; }
    /// Activates or deactivates the control. Calls `SetActivated` if the value changes.
    void Activate(bool activated);

    /// Returns the root canvas that contains the control; null if there is none.
    Canvas* RootCanvas() const;
    /// Returns the topmost UI object at a pixel; null if there is none.
    static SceneObject* GetFirstUIElement(Vector2 pixel);

    FIELDS(TouchControl, enableKeySimulation, allowSimulationStandalone, visibleOnStandalone, mVisible, mActivated)

protected:
    /// Shows or hides the control's graphics.
    virtual void SetVisible(bool) {}
    /// Called when `Activated` has changed.
    virtual void SetActivated() {}
    /// Returns how far the keys drag the control, in pixels. By default, this is half its width.
    virtual float KeyReach() const;

    void Start() override;
    void Update() override;
    void OnDisable() override { ReleaseKeys(); }

    /// ID of the finger that holds the control.
    int mPointerId = PointerEventData::kNoPointer;
    bool mIsOnDrag = false;

private:
    /// Moves the simulated finger in this direction. If no key was held before, first puts the finger down.
    void DragByKeys(Vector2 direction);
    /// Lifts the simulated finger, if it is down.
    void ReleaseKeys();
    /// Returns the state of a finger that touches the middle of the control.
    PointerEventData MakeKeyFinger() const;

    bool mVisible = true;
    bool mActivated = true;
    /// The simulated finger, while it is down.
    std::optional<PointerEventData> mKeyFinger;
};

/// Marks a graphic on which a joystick can appear when the player touches it.
class TouchArea final : public Component {};

/// Marks a graphic on which the player can drag freely. A joystick only appears there if its field
/// `allowJoystickOverTouchPad` is set.
class TouchPad final : public Component {};

}  // namespace Quillory
