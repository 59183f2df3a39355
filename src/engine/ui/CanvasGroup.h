#pragma once

#include "engine/ui/UIBehaviour.h"

namespace Quillory {

/// Fades all graphics on and below its object, and keeps input from them. Nested groups add up, through every canvas.
class CanvasGroup final : public UIBehaviour {
public:
    float Alpha() const { return mAlpha; }
    /// Clamped to 0..1.
    void SetAlpha(float alpha);
    /// Whether the widgets act; they are hit all the same.
    bool Interactable() const { return mInteractable; }
    void SetInteractable(bool interactable);
    /// When not, the pointer goes through.
    bool BlocksRaycasts() const { return mBlocksRaycasts; }
    void SetBlocksRaycasts(bool blocks) { mBlocksRaycasts = blocks; }

    /// The enabled one on that very object.
    static const CanvasGroup* On(const Transform& place);
    /// What the groups on the object and above it come to.
    static float AlphaAt(const Transform& place);
    static bool InteractableAt(const Transform& place);

    FIELDS(CanvasGroup, mAlpha, mInteractable, mBlocksRaycasts)
    void OnFieldsWritten() override;

protected:
    void OnEnable() override;
    void OnDisable() override { Apply(true); }

private:
    void Apply(bool interactable);
    static void TellWidgets(const Transform& place);

    float mAlpha = 1;
    bool mInteractable = true;
    bool mBlocksRaycasts = true;
    bool mToldInteractable = true;
};

}  // namespace Quillory
