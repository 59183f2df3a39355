#include "engine/navigation/NavMeshAgent.h"

#include "engine/navigation/Navigation.h"
#include "engine/scene/ComponentClass.h"
#include "engine/time/Time.h"

namespace Quillory {

namespace {

/// If the object has moved at least this many metres since the agent's last update, something else has moved it.
constexpr float kMoved = 0.002f;
/// Maximum distance in metres that the agent moves before it looks up the height of the ground again. With longer steps
/// on a slope, it could end up closer to another floor, and continue there.
constexpr float kStride = 0.5f;

}  // namespace

Vector3 NavMeshAgent::BasePosition() const {
    return GetTransform().Position() - Vector3::Up() * baseOffset;
}

void NavMeshAgent::OnEnable() {
    FollowObject();
}

void NavMeshAgent::OnDisable() {
    mLink.reset();
    ResetPath();
    mPlaced = false;
}

bool NavMeshAgent::IsOnNavMesh() const {
    return mPlaced && Navigation::Mesh();
}

bool NavMeshAgent::Warp(const Vector3& position) {
    const NavLocation found = Navigation::Locate(position - Vector3::Up() * baseOffset);
    mLink.reset();
    ResetPath();
    mPlaced = found && IsActiveAndEnabled();
    mPosition = found.position;
    GetTransform().SetPosition(found ? mPosition + Vector3::Up() * baseOffset : position);
    mLastBase = BasePosition();
    return static_cast<bool>(found);
}

bool NavMeshAgent::SetDestination(const Vector3& destination) {
    const NavLocation found = Navigation::Locate(destination);
    if (!mPlaced || !found) return false;
    mDestination = found.position;
    mPending = true;
    return true;
}

void NavMeshAgent::ResetPath() {
    mPath.Clear();
    mNext = 0;
    mPending = false;
}

size_t NavMeshAgent::GetCorners(std::span<Vector3> corners) const {
    if (!HasPath() || corners.empty()) return 0;
    const size_t ahead = std::min(mPath.corners.size() - mNext, corners.size() - 1);
    corners[0] = mPosition;
    std::copy_n(mPath.corners.begin() + mNext, ahead, corners.begin() + 1);
    return ahead + 1;
}

float NavMeshAgent::RemainingDistance() const {
    if (mPending) return INFINITY;
    float length = 0;
    for (size_t i = mNext; i < mPath.corners.size(); ++i)
        length += Distance(i == mNext ? mPosition : mPath.corners[i - 1], mPath.corners[i]);
    return length;
}

bool NavMeshAgent::CalculatePath(const Vector3& destination, NavPath& path) const {
    return Navigation::CalculatePath(mLink ? mLink->end : BasePosition(), destination, mFilter, path);
}

void NavMeshAgent::SetAreaCost(int area, float cost) {
    if (area >= 0 && area < kNavAreaCount) mFilter.costs[area] = cost;
}

float NavMeshAgent::GetAreaCost(int area) const {
    return area >= 0 && area < kNavAreaCount ? mFilter.costs[area] : 1;
}

void NavMeshAgent::CompleteOffMeshLink() {
    if (!mLink) return;
    mPosition = std::exchange(mLink, std::nullopt)->end;
    if (HasPath()) ++mNext;
    MoveObject();
}

void NavMeshAgent::FollowObject() {
    if (mPlaced && !mOffMesh && Distance(BasePosition(), mLastBase) < kMoved) return;
    mLastBase = BasePosition();
    const NavLocation found = Navigation::Locate(mLastBase);
    mOffMesh = !found;
    if (found) {
        mPosition = found.position;
        mPlaced = true;
        mPending |= HasPath();
    } else if (updatePosition) {
        mPlaced = false;
        ResetPath();
    }
}

void NavMeshAgent::Update() {
    if (!Navigation::Mesh()) return OnDisable();
    if (mLink && !autoTraverseOffMeshLink) return;
    if (!mLink) FollowObject();
    if (!mPlaced) return;
    if (mPending && !mLink) {
        mPending = false;
        mNext = 0;
        Navigation::CalculatePath(mPosition, mDestination, mFilter, mPath);
        // The first corner is the agent's own position. Skip this corner, unless a link starts there.
        if (HasPath() && (mPath.links.empty() || mPath.links[0] != 0)) mNext = 1;
    }
    if (!updatePosition) return;
    if (!isStopped && speed > 0) Walk(speed * Time::DeltaTime());
    MoveObject();
}

void NavMeshAgent::Walk(float distance) {
    if (!mLink && stoppingDistance > 0) distance = std::min(distance, RemainingDistance() - stoppingDistance);
    const auto mesh = Navigation::Mesh();
    while (distance > 1e-5f && (mLink ? autoTraverseOffMeshLink : HasPath() && !mPending)) {
        const Vector3 target = mLink ? mLink->end : mPath.corners[mNext];
        Vector3 rest = target - mPosition;
        // On the ground, the mesh determines the height. On a link, the agent also moves vertically.
        if (!mLink) rest.y = 0;
        const float length = rest.Length(), step = std::min({distance, kStride, length});
        distance -= step;
        if (step < length) {
            mPosition += rest * (step / length);
            const NavLocation ground =
                mLink ? NavLocation() : mesh->NearestInBox(mPosition, {0.05f, 3 * kStride, 0.05f});
            if (ground) mPosition.y = ground.position.y;
        } else if (mLink) {
            CompleteOffMeshLink();
        } else {
            mPosition = target;
            if (std::ranges::binary_search(mPath.links, mNext++)) mLink = Link{target, mPath.corners[mNext]};
        }
    }
}

void NavMeshAgent::MoveObject() {
    if (updatePosition && !(BasePosition() == mPosition))
        GetTransform().SetPosition(mPosition + Vector3::Up() * baseOffset);
    mLastBase = BasePosition();
}

REGISTER_COMPONENT(NavMeshAgent)

}  // namespace Quillory
