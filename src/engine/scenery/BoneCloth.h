#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// Switches all cloth at once. It is on unless the game says otherwise.
class ClothManager {
public:
    static bool IsActive();
    static void SetActive(bool active);
};

/// Lets chains of bones swing behind the object's moves: a cape, a braid. A chain runs from its root through each
/// first child; the rotations that its bones have at the first step are its rest, to which it goes back when off.
class BoneCloth final : public Component {
public:
    std::vector<Ref<Transform>> roots;
    /// The pull to the rest, per square second, and the loss of speed, per second.
    float stiffness = 40;
    float damping = 4;
    Vector3 gravity{0, -3, 0};
    /// A move of more metres in a frame is a jump, which makes nothing swing.
    float teleportDistance = 3;

    FIELDS(BoneCloth, roots, stiffness, damping, gravity, teleportDistance)

protected:
    void OnEnable() override;
    void OnDisable() override { Rest(); }

private:
    /// A bone and the end that it swings.
    struct Link {
        Ref<Transform> bone, end;
        Quaternion rest;
        Vector3 place, velocity;
    };

    void Step();
    void Gather();
    void Swing(Link& link, float length);
    void Rest();

    /// Parents first; empty while it rests.
    std::vector<Link> mLinks;
};

}  // namespace Quillory
