#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// Turns all cloth on or off. It is on by default.
class ClothManager {
public:
    static bool IsActive();
    static void SetActive(bool active);
};

/// Makes chains of bones, such as a cape or a braid, swing when the object moves. Each chain starts at a root and
/// continues with the first child of each bone. Its rest pose consists of the bone rotations in the first step. The
/// chain returns to this pose when the cloth is turned off.
class BoneCloth final : public Component {
public:
    std::vector<Ref<Transform>> roots;
    /// Acceleration towards the rest pose, per metre of distance from it.
    float stiffness = 40;
    /// Rate at which the movement slows down, per second.
    float damping = 4;
    Vector3 gravity{0, -3, 0};
    /// If the object moves farther than this in one frame, in metres, it counts as teleported, and the cloth doesn't
    /// swing.
    float teleportDistance = 3;

    FIELDS(BoneCloth, roots, stiffness, damping, gravity, teleportDistance)

protected:
    void OnEnable() override;
    void OnDisable() override { RestoreRestPose(); }

private:
    /// A swinging bone. `end` is its child, whose `position` and `velocity` determine the bone's rotation.
    struct Link {
        Ref<Transform> bone, end;
        Quaternion rest;
        Vector3 position, velocity;
    };

    void Step();
    void FindLinks();
    /// Moves a bone's end by inertia and gravity, and turns the bone towards it. `seconds` must be greater than 0.
    void Swing(Link& link, float seconds);
    void RestoreRestPose();

    /// The swinging bones, parents before their children. Empty while the cloth is in its rest pose.
    std::vector<Link> mLinks;
};

}  // namespace Quillory
