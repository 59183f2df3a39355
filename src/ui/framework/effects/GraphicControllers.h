#pragma once

#include "engine/render/SpriteRenderer.h"
#include "engine/scene/Methods.h"
#include "engine/ui/Graphic.h"

namespace Quillory {

/// Caches the components of type `T` on an object and its descendants. They are collected on first use.
template <class T>
class DescendantCache {
public:
    explicit DescendantCache(bool withInactive) : mWithInactive(withInactive) {}

    void Collect(const Component& owner) {
        if (mAll) return;
        const std::vector<T*> found = owner.Object().GetComponentsInChildren<T>(mWithInactive);
        mAll.emplace(found.begin(), found.end());
    }
    /// Calls `visit` for each cached component. Skips components that are no longer part of the owner's object, such as
    /// a pooled label that now belongs to another window.
    template <class Visitor>
    void Visit(const Component& owner, Visitor&& visit) {
        Collect(owner);
        for (const Ref<T>& component : *mAll) {
            if (component && component->GetTransform().IsChildOf(owner.GetTransform())) visit(*component);
        }
    }
    int Count() const { return mAll ? static_cast<int>(mAll->size()) : 0; }

private:
    bool mWithInactive;
    std::optional<std::vector<Ref<T>>> mAll;
};

// Each of these controllers applies one value to the components on its object and all descendants. Animation clips can
// change this value.

/// Sets the opacity of the graphics on this object and its descendants.
class GraphicAlphaController final : public Component {
public:
    float Alpha() const { return alpha; }
    void SetAlpha(float value);

    FIELDS(GraphicAlphaController, alpha)

private:
    void Awake() override { graphics.Collect(*this); }
    void OnEnable() override { SetAlpha(alpha); }
    void LateUpdate() override { SetAlpha(alpha); }

    float alpha = 1;
    DescendantCache<Graphic> graphics{true};
};

/// Sets whether the pointer can hit the graphics on this object and its descendants.
class GraphicColliderController final : public Component {
public:
    bool EnableCollider() const { return enableCollider; }
    void SetEnableCollider(bool value);

    FIELDS(GraphicColliderController, enableCollider)

private:
    void Awake() override { graphics.Collect(*this); }
    void OnEnable() override { SetEnableCollider(enableCollider); }
    void LateUpdate() override;

    bool enableCollider = true, lastEnableCollider = true;
    DescendantCache<Graphic> graphics{true};
};

/// Tints the graphics on this object and its descendants, except those that were inactive when the controller was
/// created.
class GraphicColorController final : public Component {
public:
    const Color& GetColor() const { return color; }
    void SetColor(const Color& value);

    FIELDS(GraphicColorController, color)

private:
    void Awake() override { graphics.Collect(*this); }
    void LateUpdate() override;

    Color color = Color::White(), lastColor = Color::White();
    DescendantCache<Graphic> graphics{false};
};

/// Sets the opacity of the sprite renderers on this object and its descendants.
class SpriteRenderAlphaController final : public Component {
public:
    float Alpha() const { return alpha; }
    void SetAlpha(float value);
    int Count() const { return graphics.Count(); }

    FIELDS(SpriteRenderAlphaController, alpha)

private:
    void Awake() override { graphics.Collect(*this); }
    void LateUpdate() override;

    float alpha = 1, lastAlpha = 1;
    DescendantCache<SpriteRenderer> graphics{true};
};

/// Greys out the graphics on this object and its descendants, except those that were inactive at the first call.
class GrayAll final : public Component {
public:
    void SetGray(bool isGray);

    METHODS(GrayAll, SetGray)

private:
    DescendantCache<Graphic> allGraphics{false};
};

}  // namespace Quillory
