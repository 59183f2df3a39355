#include "engine/scene/Transform.h"

#include "engine/scene/SceneState.h"
#include "engine/scene/TransformFollower.h"

namespace Quillory {

namespace {

Vector3 Divide(const Vector3& a, const Vector3& b) {
    return {b.x ? a.x / b.x : 0, b.y ? a.y / b.y : 0, b.z ? a.z / b.z : 0};
}

template <class Value>
bool Accept(const Value& value, const SceneObject& object) {
    if (value.Finite()) return true;
    Debug::LogError("Not a number in the transform of {0}", object.Name());
    return false;
}

}  // namespace

const Transform::Place& Transform::World() const {
    if (mWorldValid) return mWorld;
    if (mParent) {
        const Place& parent = mParent->World();
        mWorld.position = parent.position + parent.rotation * Scale(parent.scale, mLocalPosition);
        mWorld.rotation = (parent.rotation * mLocalRotation).Normalized();
        mWorld.scale = Scale(parent.scale, mLocalScale);
    } else {
        mWorld = {mLocalPosition, mLocalRotation, mLocalScale};
    }
    mWorldValid = true;
    return mWorld;
}

void Transform::Changed() {
    // Nobody has asked since the last change, so nobody below was asked either.
    if (!mWorldValid) return;
    mWorldValid = false;
    TellFollowers();
    for (Transform* child : mChildren) child->Changed();
}

void Transform::TellFollowers() {
    for (TransformFollower* follower = mFollowers; follower; follower = follower->mNext) follower->OnMoved();
}

void Transform::SetLocalPosition(const Vector3& position) {
    if (!Accept(position, mObject)) return;
    mLocalPosition = position;
    Changed();
}

void Transform::SetLocalRotation(const Quaternion& rotation) {
    if (!Accept(rotation, mObject)) return;
    mLocalRotation = rotation.Normalized();
    Changed();
}

void Transform::SetLocalScale(const Vector3& scale) {
    if (!Accept(scale, mObject)) return;
    mLocalScale = scale;
    Changed();
}

void Transform::SetPosition(const Vector3& position) {
    SetLocalPosition(mParent ? mParent->InverseTransformPoint(position) : position);
}

void Transform::SetRotation(const Quaternion& rotation) {
    SetLocalRotation(mParent ? mParent->Rotation().Inverse() * rotation : rotation);
}

void Transform::SetPositionAndRotation(const Vector3& position, const Quaternion& rotation) {
    SetPosition(position);
    SetRotation(rotation);
}

Vector3 Transform::TransformPoint(const Vector3& local) const {
    const Place& world = World();
    return world.position + world.rotation * Scale(world.scale, local);
}

Vector3 Transform::InverseTransformPoint(const Vector3& point) const {
    const Place& world = World();
    return Divide(world.rotation.Inverse() * (point - world.position), world.scale);
}

bool Transform::IsChildOf(const Transform& other) const {
    for (const Transform* place = this; place; place = place->mParent) {
        if (place == &other) return true;
    }
    return false;
}

void Transform::Detach() {
    // From the end: what is made last often goes first.
    auto& siblings = mParent ? mParent->mChildren : SceneState::Get().roots;
    siblings.erase(std::next(std::find(siblings.rbegin(), siblings.rend(), this)).base());
    mParent = nullptr;
}

void Transform::SetParent(Transform* parent, bool keepWorld) {
    if (parent == mParent) return;
    if (mObject.mGoing || (parent && (parent->mObject.mGoing || parent->IsChildOf(*this)))) {
        return Debug::LogError("{0} cannot be put below {1}", mObject.Name(), parent ? parent->mObject.Name() : "none");
    }
    const Place world = World();
    Detach();
    mParent = parent;
    (parent ? parent->mChildren : SceneState::Get().roots).push_back(this);
    Changed();
    if (keepWorld) {
        SetLocalScale(parent ? Divide(world.scale, parent->LossyScale()) : world.scale);
        SetPositionAndRotation(world.position, world.rotation);
    }
    mObject.UpdateActive();
}

size_t Transform::SiblingIndex() const {
    const auto& siblings = mParent ? mParent->mChildren : SceneState::Get().roots;
    return std::find(siblings.begin(), siblings.end(), this) - siblings.begin();
}

void Transform::SetSiblingIndex(size_t index) {
    auto& siblings = mParent ? mParent->mChildren : SceneState::Get().roots;
    std::erase(siblings, this);
    siblings.insert(siblings.begin() + std::min(index, siblings.size()), this);
}

Transform* Transform::Find(std::string_view path) const {
    const size_t slash = path.find('/');
    const std::string_view name = path.substr(0, slash);
    for (Transform* child : mChildren) {
        if (child->mObject.Name() != name) continue;
        if (slash == path.npos) return child;
        if (Transform* found = child->Find(path.substr(slash + 1))) return found;
    }
    return nullptr;
}

}  // namespace Quillory
