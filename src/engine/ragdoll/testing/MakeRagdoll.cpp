/*
 * Builds a puppet for tests from a table of limbs. One pass over the table creates a bone in the
 * nested target hierarchy and a capsule body directly under the rig for each limb, and links the
 * two through a muscle. The ragdoll takes over the muscles once all limbs exist.
 */
#include "engine/ragdoll/testing/MakeRagdoll.h"

#include "engine/physics/Collider.h"
#include "engine/ragdoll/PuppetBehaviour.h"
#include "engine/scene/Layers.h"

namespace Quillory {

Ragdoll& MakeRagdoll() {
    struct Limb {
        const char* name;
        int parent;
        Vector3 from, to;
        float radius, mass, swing;
    };
    // A parent must come before its children, because `parent` is an index into the muscles built
    // so far. HandL has parent 3, which is ArmL.
    const Limb limbs[] = {
        {"Hips", -1, {0, 0.9f, 0}, {0, 1.1f, 0}, 0.13f, 12, 0},
        {"Chest", 0, {0, 1.1f, 0}, {0, 1.45f, 0}, 0.14f, 16, 25},
        {"Head", 1, {0, 1.45f, 0}, {0, 1.7f, 0}, 0.1f, 5, 35},
        {"ArmL", 1, {-0.2f, 1.4f, 0}, {-0.5f, 1.4f, 0}, 0.05f, 3, 80},
        {"HandL", 3, {-0.5f, 1.4f, 0}, {-0.85f, 1.4f, 0}, 0.045f, 2, 70},
        {"ArmR", 1, {0.2f, 1.4f, 0}, {0.5f, 1.4f, 0}, 0.05f, 3, 80},
        {"HandR", 5, {0.5f, 1.4f, 0}, {0.85f, 1.4f, 0}, 0.045f, 2, 70},
        {"LegL", 0, {-0.1f, 0.9f, 0}, {-0.1f, 0.48f, 0}, 0.075f, 8, 60},
        {"FootL", 7, {-0.1f, 0.48f, 0}, {-0.1f, 0, 0}, 0.06f, 4, 60},
        {"LegR", 0, {0.1f, 0.9f, 0}, {0.1f, 0.48f, 0}, 0.075f, 8, 60},
        {"FootR", 9, {0.1f, 0.48f, 0}, {0.1f, 0, 0}, 0.06f, 4, 60},
    };
    Transform& figure = SceneObject::Create("Figure").GetTransform();
    Transform& target = SceneObject::Create("Target", &figure).GetTransform();
    SceneObject& rig = SceneObject::Create("Rig", &figure);
    std::vector<Muscle> muscles;
    for (const Limb& limb : limbs) {
        Transform* above = limb.parent < 0 ? &target : muscles[limb.parent].target.Get();
        Transform& bone = SceneObject::Create(limb.name, above).GetTransform();
        bone.SetPosition(limb.from);
        SceneObject& body = SceneObject::Create(limb.name, &rig.GetTransform());
        body.SetLayer(Layers::NameToLayer("DeadPlayer"));
        body.GetTransform().SetPosition(limb.from);
        auto& capsule = body.AddComponent<CapsuleCollider>();
        // The body sits at the start of the limb, so the capsule is shifted by half the limb: ArmL
        // runs from x = -0.2 to -0.5, which puts the centre at -0.15.
        capsule.SetCenter((limb.to - limb.from) / 2);
        // Level limbs lie along x (0), all others along y (1). The exact comparison holds because
        // both ends of an arm use the same literal.
        capsule.SetAxis(limb.from.y == limb.to.y ? 0 : 1);
        capsule.SetRadius(limb.radius);
        capsule.SetHeight(Distance(limb.from, limb.to));
        Muscle& muscle = muscles.emplace_back();
        muscle.body = &body.AddComponent<Rigidbody>();
        muscle.body->SetMass(limb.mass);
        muscle.target = &bone;
        muscle.parent = limb.parent;
        muscle.swing = limb.swing;
    }
    SceneObject::Create("Behaviours", &figure).AddComponent<PuppetBehaviour>();
    auto& ragdoll = rig.AddComponent<Ragdoll>();
    ragdoll.SetUp(target, std::move(muscles));
    return ragdoll;
}

}  // namespace Quillory
