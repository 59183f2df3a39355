#include "engine/scene/Transform.h"

#include "engine/scene/SceneState.h"
#include "engine/scene/TransformListener.h"

namespace Quillory {

namespace {

Vector3 Divide(const Vector3& a, const Vector3& b) {
    return {b.x ? a.x / b.x : 0, b.y ? a.y / b.y : 0, b.z ? a.z / b.z : 0};
}

template <class Value>
bool CheckFinite(const Value& value, const SceneObject& object) {
    if (value.Finite()) return true;
    Debug::LogError("The transform of {0} must be finite", object.Name());
    return false;
}

/// Converts a rotation to or from a space that is mirrored along every axis with a negative scale. The rotation around
/// an axis changes its direction if exactly one of the other two axes is mirrored.
Quaternion Mirrored(const Quaternion& q, const Vector3& scale) {
    const bool x = scale.x < 0, y = scale.y < 0, z = scale.z < 0;
    return {y != z ? -q.x : q.x, x != z ? -q.y : q.y, x != y ? -q.z : q.z, q.w};
}

/// Returns how far the matrix stretches an object along the object's own axes. `rotation` is the direction of these
/// axes.
Vector3 ScaleAlongAxes(const Matrix4x4& matrix, const Quaternion& rotation) {
    const Quaternion worldToObject = rotation.Inverse();
    Vector3 scale;
    for (int axis = 0; axis < 3; ++axis) {
        const Vector3 stretchedAxis = worldToObject * matrix.Column(axis).Xyz();
        scale[axis] = stretchedAxis[axis];
    }
    return scale;
}

/// Returns whether the scale is the same along all axes, apart from mirroring.
bool IsUniform(const Vector3& scale) {
    return std::abs(scale.x) == std::abs(scale.y) && std::abs(scale.y) == std::abs(scale.z);
}

int LevelsOf(const Transform& top) {
    int below = 0;
    for (const Transform* child : top.Children()) below = std::max(below, LevelsOf(*child));
    return below + 1;
}

/// Returns whether the tree would become too deep. Scripts can build trees of any depth, and the engine traverses them
/// recursively, so the depth must be limited.
bool TooDeep(const Transform& child, const Transform& parent) {
    constexpr int kMaxLevels = 500;
    int levels = LevelsOf(child);
    for (const Transform* above = &parent; above; above = above->Parent()) ++levels;
    return levels > kMaxLevels;
}

}  // namespace

/// Calculates the pose in world space from that of the parent.
const Transform::WorldPose& Transform::Compute() const {
    mWorldValid = true;
    ++mRevision;
    if (!mParent) {
        mWorld = {.position = mLocalPosition, .rotation = mLocalRotation, .scale = mLocalScale};
        return mWorld;
    }

    const WorldPose& parent = mParent->World();
    // If the parent is scaled non-uniformly, a rotated child is sheared, and so are all descendants of the child.
    const bool isRotated = mLocalRotation.x != 0 || mLocalRotation.y != 0 || mLocalRotation.z != 0;
    const bool isSheared = parent.sheared || (isRotated && !IsUniform(parent.scale));
    // A negative scale mirrors the parent's space, and thereby reverses the direction of rotations in it.
    const Quaternion rotation = parent.rotation * Mirrored(mLocalRotation, parent.scale);
    mWorld = {.position = mParent->TransformPoint(mLocalPosition),
              .rotation = rotation.Normalized(),
              .scale = Scale(parent.scale, mLocalScale),
              .sheared = isSheared};
    if (!isSheared) return mWorld;

    // Position, rotation and scale can't express a shear, so also store the exact matrix. The scale in world space is
    // then how far the matrix stretches the object along its own rotated axes.
    if (!mAxes) mAxes = std::make_unique<Matrix4x4>();
    *mAxes = mParent->LocalToWorldMatrix() * Matrix4x4::TRS(mLocalPosition, mLocalRotation, mLocalScale);
    mWorld.scale = ScaleAlongAxes(*mAxes, mWorld.rotation);
    return mWorld;
}

void Transform::Changed() {
    // If this transform is already marked as outdated, so are its descendants, and all listeners have been notified.
    if (!mWorldValid) return;
    mWorldValid = false;
    NotifyListeners();
    for (Transform* child : mChildren) child->Changed();
}

void Transform::NotifyListeners() {
    for (TransformListener* listener = mListeners; listener; listener = listener->mNext) listener->OnMoved();
}

void Transform::SetLocalPosition(const Vector3& position) {
    if (!CheckFinite(position, mObject)) return;
    mLocalPosition = position;
    Changed();
    if (mListeners) TransformListener::Notify(this, &TransformListener::OnPositionSet);
}

void Transform::SetLocalRotation(const Quaternion& rotation) {
    if (!CheckFinite(rotation, mObject)) return;
    mLocalRotation = rotation.Normalized();
    Changed();
}

void Transform::SetLocalScale(const Vector3& scale) {
    if (!CheckFinite(scale, mObject)) return;
    mLocalScale = scale;
    Changed();
}

void Transform::SetLocalPose(const Vector3& position, const Quaternion& rotation, const Vector3& scale) {
    SetLocalPosition(position);
    SetLocalRotation(rotation);
    SetLocalScale(scale);
}

void Transform::SetPosition(const Vector3& position) {
    SetLocalPosition(mParent ? mParent->InverseTransformPoint(position) : position);
}

void Transform::SetRotation(const Quaternion& rotation) {
    SetLocalRotation(mParent ? Mirrored(mParent->Rotation().Inverse() * rotation, mParent->LossyScale()) : rotation);
}

void Transform::SetPositionAndRotation(const Vector3& position, const Quaternion& rotation) {
    SetPosition(position);
    SetRotation(rotation);
}

void Transform::SetForward(const Vector3& direction) {
    if (direction != Vector3::Zero()) SetRotation(Quaternion::LookRotation(direction));
}

void Transform::LookAt(const Vector3& point, const Vector3& up) {
    if (point != Position()) SetRotation(Quaternion::LookRotation(point - Position(), up));
}

void Transform::Rotate(const Vector3& degrees, Space space) {
    const Quaternion turn = Quaternion::Euler(degrees);
    space == Space::Self ? SetLocalRotation(mLocalRotation * turn) : SetRotation(turn * Rotation());
}

void Transform::Translate(const Vector3& movement, Space space) {
    SetPosition(Position() + (space == Space::Self ? TransformDirection(movement) : movement));
}

Matrix4x4 Transform::LocalToWorldMatrix() const {
    const WorldPose& world = World();
    return world.sheared ? *mAxes : Matrix4x4::TRS(world.position, world.rotation, world.scale);
}

Matrix4x4 Transform::WorldToLocalMatrix() const {
    return Matrix4x4::FromAxes(InverseTransformVector(Vector3::Right()), InverseTransformVector(Vector3::Up()),
                               InverseTransformVector(Vector3::Forward()), InverseTransformPoint({}));
}

Vector3 Transform::TransformPoint(const Vector3& local) const {
    return Position() + TransformVector(local);
}

Vector3 Transform::InverseTransformPoint(const Vector3& point) const {
    return InverseTransformVector(point - Position());
}

Vector3 Transform::TransformVector(const Vector3& local) const {
    const WorldPose& world = World();
    return world.sheared ? mAxes->MultiplyVector(local) : world.rotation * Scale(world.scale, local);
}

Vector3 Transform::InverseTransformVector(const Vector3& vector) const {
    const WorldPose& world = World();
    if (!world.sheared) return Divide(world.rotation.Inverse() * vector, world.scale);
    return Divide(mLocalRotation.Inverse() * mParent->InverseTransformVector(vector), mLocalScale);
}

Transform& Transform::Root() {
    return mParent ? mParent->Root() : *this;
}

bool Transform::IsChildOf(const Transform& other) const {
    for (const Transform* ancestor = this; ancestor; ancestor = ancestor->mParent) {
        if (ancestor == &other) return true;
    }
    return false;
}

void Transform::Detach() {
    // Search from the end, since recently created objects are often destroyed first.
    auto& siblings = mParent ? mParent->mChildren : SceneState::Get().roots;
    const auto found = std::find(siblings.rbegin(), siblings.rend(), this);
    if (found != siblings.rend()) siblings.erase(std::next(found).base());
    mParent = nullptr;
}

void Transform::SetParent(Transform* parent, bool keepWorld) {
    if (parent == mParent) return;
    const bool isAnyBeingDestroyed = mObject.mBeingDestroyed || (parent && parent->mObject.mBeingDestroyed);
    if (isAnyBeingDestroyed || (parent && (parent->IsChildOf(*this) || TooDeep(*this, *parent)))) {
        return Debug::LogError("{0} can't become a child of {1}", mObject.Name(),
                               parent ? parent->mObject.Name() : "none");
    }
    const WorldPose oldWorld = World();
    const Transform* oldParent = mParent;

    // An object always belongs to the scene of its root. If it becomes a root itself, it stays in that scene, unless
    // `DontDestroyOnLoad` keeps the old root when the scene changes: then it joins the active scene.
    const bool becomesRoot = !parent;
    if (becomesRoot) mObject.mScene = Root().mObject.mKept ? SceneState::Get().activeScene : Root().mObject.mScene;
    Detach();
    mParent = parent;
    (parent ? parent->mChildren : SceneState::Get().roots).push_back(this);
    Changed();

    // Notify the listeners before restoring the position: a `RectTransform` moves the object to its place in the new
    // parent.
    TransformListener::Notify(this, &TransformListener::OnParentChanged);
    if (keepWorld) {
        SetPositionAndRotation(oldWorld.position, oldWorld.rotation);
        // With a local scale of 1, `LossyScale` returns the scale that the object inherits.
        SetLocalScale(Vector3::One());
        SetLocalScale(Divide(oldWorld.scale, LossyScale()));
    }

    // The object is in its final position now. If the new parent is active and the old one wasn't, or the other way
    // round, this calls `OnEnable` or `OnDisable` of the components.
    mObject.UpdateActive();
    TransformListener::Notify(oldParent, &TransformListener::OnChildrenChanged);
    TransformListener::Notify(parent, &TransformListener::OnChildrenChanged);
}

size_t Transform::SiblingIndex() const {
    const auto& siblings = mParent ? mParent->mChildren : SceneState::Get().roots;
    return std::find(siblings.begin(), siblings.end(), this) - siblings.begin();
}

// Moves the object to another position among its siblings. An index that is too high means the end.
void Transform::SetSiblingIndex(size_t index) {
    auto& siblings = mParent ? mParent->mChildren : SceneState::Get().roots;
    const size_t oldIndex = SiblingIndex();
    // An object that is being destroyed may already have been removed from the list.
    const bool isInList = oldIndex < siblings.size();
    if (!isInList || oldIndex == std::min(index, siblings.size() - 1)) return;
    siblings.erase(siblings.begin() + oldIndex);
    siblings.insert(siblings.begin() + std::min(index, siblings.size()), this);
    // Notify the listeners: the order of the siblings has changed, and a canvas draws them in this order.
    Changed();
    TransformListener::Notify(mParent, &TransformListener::OnChildrenChanged);
}

Transform* Transform::Find(std::string_view path) const {
    for (Transform* child : mChildren) {
        if (child->mObject.Name() == path) return child;
    }
    const size_t slash = path.find('/');
    if (slash == path.npos) return nullptr;
    for (Transform* child : mChildren) {
        if (child->mObject.Name() != path.substr(0, slash)) continue;
        if (Transform* found = child->Find(path.substr(slash + 1))) return found;
    }
    return nullptr;
}

}  // namespace Quillory
