#include "ui/framework/effects/GraphicControllers.h"

#include "engine/scene/ComponentClass.h"
#include "ui/framework/effects/UIGraphicExtension.h"

namespace Quillory {

namespace {

/// Defines the widths of a clip rectangle's soft edges: left, bottom, right, top. The widths are in pixels on a screen
/// that is 1080 pixels high.
class SoftClip final : public Component {
public:
    Vector4 Softness;

    FIELDS(SoftClip, Softness)
};

/// Applies the soft edges of a `SoftClip` to the graphics on this object and its descendants. If none is assigned, uses
/// the nearest `SoftClip` on the object or its ancestors.
class SoftClipAgent final : public Component {
public:
    FIELDS(SoftClipAgent, softClip)

private:
    void Awake() override { allMaskableGraphics.Collect(*this); }
    void OnEnable() override {
        if (!softClip) softClip = Object().GetComponentInParent<SoftClip>();
        if (!softClip) return;
        allMaskableGraphics.Visit(
            *this, [&](Graphic& graphic) { UIGraphicExtension::SetSoftClip(&graphic, true, softClip->Softness); });
    }

    Ref<SoftClip> softClip;
    DescendantCache<Graphic> allMaskableGraphics{true};
};

}  // namespace

void GraphicAlphaController::SetAlpha(float value) {
    alpha = Clamp01(value);
    graphics.Visit(*this, [&](Graphic& graphic) { graphic.SetDrawAlpha(alpha); });
}

void GraphicColliderController::SetEnableCollider(bool value) {
    lastEnableCollider = enableCollider = value;
    graphics.Visit(*this, [&](Graphic& graphic) { graphic.SetRaycastTarget(value); });
}

void GraphicColliderController::LateUpdate() {
    if (enableCollider != lastEnableCollider) SetEnableCollider(enableCollider);
}

void GraphicColorController::SetColor(const Color& value) {
    lastColor = color = value;
    graphics.Visit(*this, [&](Graphic& graphic) { graphic.SetDrawColor(color); });
}

void GraphicColorController::LateUpdate() {
    const Color change = color - lastColor;
    if (change.r * change.r + change.g * change.g + change.b * change.b + change.a * change.a >= 1e-10f)
        SetColor(color);
}

void SpriteRenderAlphaController::SetAlpha(float value) {
    lastAlpha = alpha = Clamp01(value);
    graphics.Visit(*this, [&](SpriteRenderer& renderer) { renderer.color.a = alpha; });
}

void SpriteRenderAlphaController::LateUpdate() {
    if (Clamp01(alpha) != lastAlpha) SetAlpha(alpha);
}

void GrayAll::SetGray(bool isGray) {
    allGraphics.Visit(*this, [&](Graphic& graphic) { UIGraphicExtension::SetGray(&graphic, isGray); });
}

REGISTER_COMPONENT(GraphicAlphaController)
REGISTER_COMPONENT(GraphicColliderController)
REGISTER_COMPONENT(GraphicColorController)
REGISTER_COMPONENT(SpriteRenderAlphaController)
REGISTER_COMPONENT(GrayAll)
REGISTER_COMPONENT(SoftClip)
REGISTER_COMPONENT(SoftClipAgent)

}  // namespace Quillory
