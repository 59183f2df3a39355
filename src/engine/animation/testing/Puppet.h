#pragma once

#include "engine/content/AssetRef.h"
#include "engine/scene/ComponentClass.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

/// A component for animation tests. Animation clips can change its fields, and the clips' events can call its methods.
class Puppet final : public Component {
public:
    void Say(const std::string& text) {
        said.push_back(text);
        if (onSay) onSay();
    }
    void Step() { ++count; }
    void Die() { Object().DestroyImmediate(); }
    void OnFieldsWritten() override { ++writes; }

    float alpha = 0;
    Color tint;
    /// Clips can change this field, and each event that calls `Step` increases it.
    int32_t count = 0;
    std::string title;
    /// The texts with which `Say` was called.
    std::vector<std::string> said;
    /// Number of calls of `OnFieldsWritten`.
    int writes = 0;
    Delegate<void()> onSay;

    FIELDS(Puppet, alpha, tint, count, title)
    METHODS(Puppet, Say, Step, Die)
};

inline const auto kPuppetClass = ComponentClass::Of<Puppet>("Puppet");

/// Provides a puppet with the child objects "Hips" and "Hips/Arm".
class PuppetTest : public GameTest {
protected:
    static float X(const Transform& transform) { return transform.LocalPosition().x; }
    /// Runs frames of a quarter of a second. Floats can add up this number without rounding errors.
    void RunSeconds(float seconds) { RunFrames(static_cast<int>(seconds * 4), 0.25f); }

    SceneObject& root = SceneObject::Create("Root");
    Puppet& puppet = root.AddComponent<Puppet>();
    Transform& hips = SceneObject::Create("Hips", &root.GetTransform()).GetTransform();
    Transform& arm = SceneObject::Create("Arm", &hips).GetTransform();
};

}  // namespace Quillory
