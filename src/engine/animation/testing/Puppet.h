#pragma once

#include "engine/content/AssetRef.h"
#include "engine/scene/ComponentClass.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

/// A component for animation tests. Animation clips can change its fields, and the clips' events can call its methods.
class Puppet final : public Component {
public:
    void Say(const std::string& text) {
        log += text;
        if (onSay) onSay();
    }
    void Step() { ++count; }
    void Die() { Object().DestroyImmediate(); }
    void OnFieldsWritten() override { ++writes; }

    float alpha = 0;
    Color tint;
    int32_t count = 0;
    std::string log;
    int writes = 0;
    Delegate<void()> onSay;

    FIELDS(Puppet, alpha, tint, count, log)
    METHODS(Puppet, Say, Step, Die)
};

inline const auto kPuppetClass = ComponentClass::Of<Puppet>("Puppet");

/// Provides a puppet with the child objects "Hips" and "Hips/Arm".
class PuppetTest : public GameTest {
protected:
    static float X(const Transform& transform) { return transform.LocalPosition().x; }

    SceneObject& root = SceneObject::Create("Root");
    Puppet& puppet = root.AddComponent<Puppet>();
    Transform& hips = SceneObject::Create("Hips", &root.GetTransform()).GetTransform();
    Transform& arm = SceneObject::Create("Arm", &hips).GetTransform();
};

}  // namespace Quillory
