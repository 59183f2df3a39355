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
/// If only this many metres are left to walk, or less, they may just be a rounding error, and are ignored.
constexpr float kMinDistance = 1e-5f;

}  // namespace

Vector3 NavMeshAgent::FootPosition() const {
    return GetTransform().Position() - Vector3::Up() * baseOffset;
}

void NavMeshAgent::OnEnable() {
    FollowObject();
}

void NavMeshAgent::OnDisable() {
    LeaveMesh();
}

void NavMeshAgent::LeaveMesh() {
    mLink.reset();
    ResetPath();
    mHasPosition = false;
}

bool NavMeshAgent::IsOnNavMesh() const {
    return mHasPosition && Navigation::Mesh();
}

bool NavMeshAgent::Warp(const Vector3& position) {
    const NavLocation found = Navigation::Locate(position - Vector3::Up() * baseOffset);
    mLink.reset();
    ResetPath();
    mHasPosition = found && IsActiveAndEnabled();
    if (found) mPosition = found.position;
    GetTransform().SetPosition(found ? mPosition + Vector3::Up() * baseOffset : position);
    // Without this, `FollowObject` would think that something else has moved the object.
    mLastFoot = FootPosition();
    return static_cast<bool>(found);
}

bool NavMeshAgent::SetDestination(const Vector3& destination) {
    const NavLocation found = Navigation::Locate(destination);
    if (!mHasPosition || !found) return false;
    mDestination = found.position;
    mPending = true;
    return true;
}

void NavMeshAgent::ResetPath() {
    mPath.Clear();
    mNextCorner = 0;
    mPending = false;
}

size_t NavMeshAgent::GetCorners(std::span<Vector3> corners) const {
    if (!HasPath() || corners.empty()) return 0;
    const size_t ahead = std::min(mPath.corners.size() - mNextCorner, corners.size() - 1);
    corners[0] = mPosition;
    std::copy_n(mPath.corners.begin() + mNextCorner, ahead, corners.begin() + 1);
    return ahead + 1;
}

float NavMeshAgent::RemainingDistance() const {
    if (mPending) return INFINITY;
    float length = 0;
    for (size_t i = mNextCorner; i < mPath.corners.size(); ++i)
        length += Distance(i == mNextCorner ? mPosition : mPath.corners[i - 1], mPath.corners[i]);
    return length;
}

bool NavMeshAgent::CalculatePath(const Vector3& destination, NavPath& path) const {
    return Navigation::CalculatePath(mLink ? mLink->end : FootPosition(), destination, mFilter, path);
}

void NavMeshAgent::SetAreaCost(int area, float cost) {
    if (area >= 0 && area < kNavAreaCount) mFilter.costs[area] = cost;
}

float NavMeshAgent::GetAreaCost(int area) const {
    return area >= 0 && area < kNavAreaCount ? mFilter.costs[area] : 1;
}

void NavMeshAgent::CompleteOffMeshLink() {
    if (!mLink) return;
    mPosition = mLink->end;
    mLink.reset();
    // The end of the link was the next corner of the path.
    if (HasPath()) ++mNextCorner;
    MoveObject();
}

void NavMeshAgent::FollowObject() {
    // Usually, only the agent moves the object, and there is nothing to do. While the object is off the mesh, look for
    // the mesh again in each frame.
    const bool isWhereItWas = Distance(FootPosition(), mLastFoot) < kMoved;
    if (mHasPosition && isWhereItWas && !mIsObjectOffMesh) return;

    mLastFoot = FootPosition();
    const NavLocation found = Navigation::Locate(mLastFoot);
    mIsObjectOffMesh = !found;
    if (found) {
        mPosition = found.position;
        mHasPosition = true;
        // The old path started somewhere else, so calculate it again.
        if (HasPath()) mPending = true;
        return;
    }

    // The object is off the mesh. If other code moves it, it may return soon, so keep the agent's last position on the
    // mesh, and its path.
    const bool isMovedByOtherCode = !updatePosition;
    if (isMovedByOtherCode) return;
    mHasPosition = false;
    ResetPath();
}

// Updates the path if necessary, then moves the agent along the path, and its object with it.
void NavMeshAgent::Update() {
    if (!Navigation::Mesh()) return LeaveMesh();
    const bool waitsAtLink = mLink && !autoTraverseOffMeshLink;
    if (waitsAtLink) return;
    if (!mLink) FollowObject();
    if (!mHasPosition) return;

    // A new destination was set, or something else has moved the object. On a link, this waits until the agent has
    // reached the end of the link.
    if (mPending && !mLink) {
        mPending = false;
        mNextCorner = 0;
        Navigation::CalculatePath(mPosition, mDestination, mFilter, mPath);
        // The first corner is the agent's own position. Skip this corner, unless a link starts there.
        if (HasPath() && !mPath.HasLinkAt(0)) mNextCorner = 1;
    }

    // If other code moves the object, the agent only calculates the path for it.
    const bool isMovedByOtherCode = !updatePosition;
    if (isMovedByOtherCode) return;
    if (!isStopped && speed > 0) Walk(speed * Time::DeltaTime());
    MoveObject();
}

void NavMeshAgent::Walk(float distance) {
    if (!mLink && stoppingDistance > 0) distance = std::min(distance, RemainingDistance() - stoppingDistance);
    const auto mesh = Navigation::Mesh();
    const auto canContinue = [&] { return mLink ? autoTraverseOffMeshLink : HasPath() && !mPending; };
    // Each round moves the agent by one stride, or to the next corner if that is nearer. Strides are short, so that the
    // agent follows the height of its own floor, and doesn't end up on another one.
    while (distance > kMinDistance && canContinue()) {
        const Vector3 target = mLink ? mLink->end : mPath.corners[mNextCorner];
        Vector3 rest = target - mPosition;
        // On the ground, the mesh determines the height. On a link, the agent also moves vertically.
        if (!mLink) rest.y = 0;
        const float length = rest.Length(), step = std::min({distance, kStride, length});
        distance -= step;
        const bool reachesTarget = step >= length;
        if (reachesTarget) {
            // This may also start or end a link.
            MoveToTarget();
            continue;
        }
        mPosition += rest * (step / length);
        if (mLink) continue;
        // Look for the ground directly above and below. Even on steep slopes, three strides are enough.
        const NavLocation ground = mesh->NearestInBox(mPosition, /*halfSize=*/{0.05f, 3 * kStride, 0.05f});
        if (ground) mPosition.y = ground.position.y;
    }
}

void NavMeshAgent::MoveToTarget() {
    if (mLink) return CompleteOffMeshLink();
    mPosition = mPath.corners[mNextCorner];
    const bool linkStartsHere = mPath.HasLinkAt(mNextCorner);
    ++mNextCorner;
    if (linkStartsHere) mLink = Link{.start = mPosition, .end = mPath.corners[mNextCorner]};
}

void NavMeshAgent::MoveObject() {
    if (updatePosition && !(FootPosition() == mPosition))
        GetTransform().SetPosition(mPosition + Vector3::Up() * baseOffset);
    mLastFoot = FootPosition();
}

REGISTER_COMPONENT(NavMeshAgent)

}  // namespace Quillory
