#pragma once

#include "engine/render/SpriteRenderer.h"
#include "engine/scene/Methods.h"
#include "engine/ui/Graphic.h"

namespace Quillory {

/// The components of a class that stood on and below an object when they were first asked for.
template <class T>
class CollectedBelow {
public:
    explicit CollectedBelow(bool withInactive) : mWithInactive(withInactive) {}

    void Collect(const Component& owner) {
        if (mAll) return;
        const std::vector<T*> found = owner.Object().GetComponentsInChildren<T>(mWithInactive);
        mAll.emplace(found.begin(), found.end());
    }
    /// Visits all but those that have left: a label may have gone back to its pool, and on to another window.
    template <class Visitor>
    void Visit(const Component& owner, Visitor&& visit) {
        Collect(owner);
        for (const Ref<T>& one : *mAll) {
            if (one && one->GetTransform().IsChildOf(owner.GetTransform())) visit(*one);
        }
    }
    int Count() const { return mAll ? static_cast<int>(mAll->size()) : 0; }

private:
    bool mWithInactive;
    std::optional<std::vector<Ref<T>>> mAll;
};

// Each controller puts one value, which a clip can drive, onto all that lies below it.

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
    CollectedBelow<Graphic> graphics{true};
};

/// Puts the graphics below it in the way of the pointer, or out of it.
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
    CollectedBelow<Graphic> graphics{true};
};

/// Colours the graphics below it, but only those that were active at its creation.
class GraphicColorController final : public Component {
public:
    const Color& GetColor() const { return color; }
    void SetColor(const Color& value);

    FIELDS(GraphicColorController, color)

private:
    void Awake() override { graphics.Collect(*this); }
    void LateUpdate() override;

    Color color = Color::White(), lastColor = Color::White();
    CollectedBelow<Graphic> graphics{false};
};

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
    CollectedBelow<SpriteRenderer> graphics{true};
};

/// Greys the graphics that were active at its first use.
class GrayAll final : public Component {
public:
    void SetGray(bool isGray);

    METHODS(GrayAll, SetGray)

private:
    CollectedBelow<Graphic> allGraphics{false};
};

}  // namespace Quillory
