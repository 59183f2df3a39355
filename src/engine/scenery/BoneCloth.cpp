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
    const float length = Time::DeltaTime();
    for (Link& link : mLinks) {
        if (length > 0 && link.bone && link.end) Swing(link, length);
    }
}

void BoneCloth::Swing(Link& link, float length) {
    Transform& bone = *link.bone;
    bone.SetLocalRotation(link.rest);
    const Vector3 joint = bone.Position(), atRest = link.end->Position();
    const float reach = Distance(joint, atRest);
    if (!(Distance(link.position, atRest) <= teleportDistance + 2 * reach)) {
        link.position = atRest;
        link.velocity = {};
        return;
    }
    // Use the velocity at the end of the step (implicit integration), which is stable for any frame length.
    const float pull = std::max(stiffness, 0.0f), loss = 1 + (std::max(damping, 0.0f) + pull * length) * length;
    const Vector3 velocity = (link.velocity + ((atRest - link.position) * pull + gravity) * length) / loss;
    bone.SetRotation(Quaternion::FromToRotation(atRest - joint, link.position + velocity * length - joint) *
                     bone.Rotation());
    link.velocity = (link.end->Position() - link.position) / length;
    link.position = link.end->Position();
}

REGISTER_COMPONENT(BoneCloth)

}  // namespace Quillory
