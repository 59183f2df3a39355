#pragma once

#include "engine/ui/UIBehaviour.h"
#include "engine/ui/pointer/PointerHandlers.h"

namespace Quillory {

/// Base of the controls on the screen that one finger holds, such as a stick. A subclass handles the pointer events.
class TouchControl : public UIBehaviour {
public:
    /// The id of the finger that the keys stand for.
    static constexpr int kKeyPointer = 1000;

    /// With both, W, A, S, D and the arrows press the control and drag it by `KeyReach`, as a finger would.
    bool enableKeySimulation = false;
    bool allowSimulationStandalone = false;
    /// Whether it is to be seen while the keys move it.
    bool visibleOnStandalone = true;

    bool Visible() const { return mVisible; }
    /// A change calls `SetVisible`.
    void Show(bool visible);
    bool Activated() const { return mActivated; }
    /// A change calls `SetActivated`.
    void Activate(bool activated);

    /// None outside a canvas.
    Canvas* RootCanvas() const;
    /// The topmost object of the user interface there, or none.
    static SceneObject* GetFirstUIElement(Vector2 pixel);

    FIELDS(TouchControl, enableKeySimulation, allowSimulationStandalone, visibleOnStandalone, mVisible, mActivated)

protected:
    /// Makes the pictures follow the flag.
    virtual void SetVisible(bool) {}
    /// Makes the control follow `Activated`.
    virtual void SetActivated() {}
    /// Pixels; half the control's width.
    virtual float KeyReach() const;

    void Start() override;
    void Update() override;
    void OnDisable() override { ReleaseKeys(); }

    /// The finger that holds it.
    int mPointerId = PointerEventData::kNoPointer;
    bool mIsOnDrag = false;

private:
    void DragByKeys(Vector2 direction);
    void ReleaseKeys();

    bool mVisible = true;
    bool mActivated = true;
    std::optional<PointerEventData> mKeyFinger;
};

/// Marks a graphic over which a stick that follows the finger may show up.
class TouchArea final : public Component {};

/// Marks a pad for free drags, over which such a stick shows up only if it is allowed to.
class TouchPad final : public Component {};

}  // namespace Quillory
