#pragma once

#include "engine/ui/UIBehaviour.h"

namespace Quillory {

/// Sets the opacity of all graphics on the same object and its descendants, and whether they receive input. The effects
/// of nested groups combine, even across canvases.
class CanvasGroup final : public UIBehaviour {
public:
    float Alpha() const { return mAlpha; }
    /// Sets the opacity, clamped to the range from 0 to 1.
    void SetAlpha(float alpha);
    /// Whether widgets react to input. If not, they still block the pointer.
    bool Interactable() const { return mInteractable; }
    void SetInteractable(bool interactable);
    /// Whether graphics block the pointer. If not, the pointer hits whatever is behind them.
    bool BlocksRaycasts() const { return mBlocksRaycasts; }
    void SetBlocksRaycasts(bool blocks) { mBlocksRaycasts = blocks; }

    /// Returns the enabled group on this object; null if there is none. Ignores groups on ancestors.
    static const CanvasGroup* Of(const Transform& transform);
    /// Returns the product of the alpha values of all groups on the object and its ancestors.
    static float AlphaAt(const Transform& transform);
    /// Returns whether all groups on the object and its ancestors are interactable.
    static bool InteractableAt(const Transform& transform);

    FIELDS(CanvasGroup, mAlpha, mInteractable, mBlocksRaycasts)
    void OnFieldsWritten() override;

protected:
    void OnEnable() override;
    void OnDisable() override { Apply(/*interactable=*/true); }

private:
    void Apply(bool interactable);
    static void NotifyWidgets(const Transform& transform);

    float mAlpha = 1;
    bool mInteractable = true;
    bool mBlocksRaycasts = true;
    bool mLastInteractable = true;
};

}  // namespace Quillory
