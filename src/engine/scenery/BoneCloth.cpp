#include "engine/scenery/BoneCloth.h"

#include "engine/scene/ComponentClass.h"
#include "engine/scene/StageMembers.h"
#include "engine/time/Time.h"

namespace Quillory {

namespace {

struct ClothSwitch {
    bool active = true;
};

}  // namespace

bool ClothManager::IsActive() {
    return Runtime::State<ClothSwitch>().active;
}

void ClothManager::SetActive(bool active) {
    Runtime::State<ClothSwitch>().active = active;
}

void BoneCloth::OnEnable() {
    StageMembers<FrameStage::Ragdolls, BoneCloth, &BoneCloth::Step>::Join(*this);
}

void BoneCloth::FindLinks() {
    for (const Ref<Transform>& root : roots) {
        for (Transform* bone = root.Get(); bone && bone->ChildCount() > 0; bone = bone->Children().front()) {
            Transform* end = bone->Children().front();
            mLinks.push_back({bone, end, bone->LocalRotation(), end->Position(), {}});
        }
    }
}

void BoneCloth::RestoreRestPose() {
    for (const Link& link : mLinks) {
        if (link.bone) link.bone->SetLocalRotation(link.rest);
    }
    mLinks.clear();
}

void BoneCloth::Step() {
    if (!ClothManager::IsActive()) return RestoreRestPose();
    if (mLinks.empty()) FindLinks();
    const float seconds = Time::DeltaTime();
    for (Link& link : mLinks) {
        if (seconds > 0 && link.bone && link.end) Swing(link, seconds);
    }
}

void BoneCloth::Swing(Link& link, float seconds) {
    // Put the bone into its rest pose, to find out where its end would be without swinging.
    Transform& bone = *link.bone;
    bone.SetLocalRotation(link.rest);
    const Vector3 joint = bone.Position(), restPosition = link.end->Position();

    // The end swings around the joint, so it is at most two bone lengths away from its rest position. Any further
    // distance comes from a movement of the whole object. The negated comparison also resets a position that is NaN.
    const float boneLength = Distance(joint, restPosition);
    const bool wasTeleported = !(Distance(link.position, restPosition) <= teleportDistance + 2 * boneLength);
    if (wasTeleported) {
        link.position = restPosition;
        link.velocity = {};
        return;
    }

    // Calculate the forces from the position and velocity at the end of the step (implicit integration), which is
    // stable for any frame length. The following formula solves this equation for `velocity`:
    //     newPosition = link.position + velocity * seconds
    //     velocity = link.velocity + ((restPosition - newPosition) * pull - velocity * loss + gravity) * seconds
    const float pull = std::max(stiffness, 0.0f), loss = std::max(damping, 0.0f);
    const Vector3 velocity = (link.velocity + ((restPosition - link.position) * pull + gravity) * seconds) /
                             (1 + (loss + pull * seconds) * seconds);
    const Vector3 target = link.position + velocity * seconds;
    bone.SetRotation(Quaternion::FromToRotation(restPosition - joint, target - joint) * bone.Rotation());

    // The bone can't stretch, so its end usually misses the target. Continue with the position that it reached.
    link.velocity = (link.end->Position() - link.position) / seconds;
    link.position = link.end->Position();
}

REGISTER_COMPONENT(BoneCloth)

}  // namespace Quillory
