#pragma once

#include <limits>

#include "battle/movement/MassAgentData.h"
#include "ecs/world/GameEntity.h"
#include "engine/scene/Transform.h"

namespace Quillory {

/// An entity's position and rotation, which are those of its model's root. Without a model, the getters return the
/// origin and the world's axes, and the setters do nothing.
class TransformComponent final : public IComponent {
public:
    /// Squared distance and entity index of the nearest healer. If several healers are in range, only the beam of the
    /// nearest one is shown.
    float HealCycleNearestDis = std::numeric_limits<float>::max();
    uint64_t HealCycleIndex = 0;
    MassAgentData agentJobData;

    /// Replaces the model with one from the pool; `path` is an asset path.
    void SetTransform(const std::string& path);
    /// Uses a model without taking ownership.
    void SetTransform(SceneObject& model);
    void ClearModel();

    Transform* GetRoot() const { return mRoot.Get(); }
    /// Returns the node at the middle of the body, at which shots are aimed, or the root if the model has no such node.
    Transform* MiddleNode() const { return mMiddleNode ? mMiddleNode.Get() : GetRoot(); }
    /// Returns the node from which throws start. May be null.
    Transform* ThrowNode() const { return mThrowNode.Get(); }
    Transform* ShootMuzzleNode() const { return mShootMuzzleNode.Get(); }
    const std::string& Path() const { return mPath; }

    Vector3 GetPosition() const { return mRoot ? mRoot->Position() : Vector3(); }
    Quaternion GetRotation() const { return mRoot ? mRoot->Rotation() : Quaternion(); }
    Vector3 GetEulerAngles() const { return GetRotation().EulerAngles(); }
    Vector3 GetForward() const { return GetRotation() * Vector3::Forward(); }
    Vector3 GetUp() const { return GetRotation() * Vector3::Up(); }
    Vector3 GetRight() const { return GetRotation() * Vector3::Right(); }
    Vector3 GetDown() const { return -GetUp(); }

    void SetPosition(const Vector3& position);
    void SetRotation(const Quaternion& rotation);
    /// Turns the model to face in this direction. Ignores vectors shorter than 0.01.
    void SetForward(const Vector3& forward);

    /// Seconds until the visible model reaches the entity's position. If `seconds` is longer than two logic frames,
    /// `SetLerpTime` uses the length of one logic frame instead.
    float lerpTime() const { return _lerpTime; }
    void SetLerpTime(float seconds);
    /// Call this after moving the entity in a fixed step, so that the visible model reaches the new position by the
    /// next step.
    void CatchUpByNextStep();

    /// Deactivates the model and parks it out of sight. `ReUse` brings it back, at the origin.
    void SetPoolState();
    void ReUse();
    void RevertLayer();
    /// Removes a bot's behaviour tree ("AI BT") and navigation from the model.
    void ClearAIBT();
    /// Fills `agentJobData` from the capsule on the root, if there is one.
    void InitAgentJobData();
    MassAgentData GetAgentJobData() const { return agentJobData; }
    void resetHealCycle();

    void InternalDestroy() override { ClearModel(); }

private:
    void InitModel(SceneObject& model);

    std::string mPath;
    Ref<Transform> mRoot, mMiddleNode, mThrowNode, mShootMuzzleNode;
    int mInitLayer = 0;
    Vector3 mInitScale;
    float _lerpTime = 0;
};

}  // namespace Quillory
