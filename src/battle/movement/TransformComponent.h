#pragma once

#include <limits>

#include "battle/movement/MassAgentData.h"
#include "ecs/world/GameEntity.h"
#include "engine/scene/Transform.h"

namespace Quillory {

/// Where an entity stands: the root of its model. Without a model it answers with the origin and the world's axes, and
/// cannot be moved.
class TransformComponent final : public IComponent {
public:
    /// The squared distance to the nearest healer so far, while a heal line looks for one.
    float HealCycleNearestDis = std::numeric_limits<float>::max();
    uint64_t HealCycleIndex = 0;
    MassAgentData agentJobData;

    /// Takes the model at this asset path from the pool, in place of the one that there was.
    void SetTransform(const std::string& path);
    /// Takes a model that stays its owner's.
    void SetTransform(SceneObject& model);
    void ClearModel();

    Transform* GetRoot() const { return mRoot.Get(); }
    /// The middle of the body, where shots aim; the root when the model has none.
    Transform* MiddleNode() const { return mMiddleNode ? mMiddleNode.Get() : GetRoot(); }
    /// The node where throws start; may be none.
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
    /// Turns the model that way. A direction shorter than 0.01 is ignored.
    void SetForward(const Vector3& forward);

    /// The seconds in which what is seen catches up. More than two logic frames become one.
    float lerpTime() const { return _lerpTime; }
    void SetLerpTime(float seconds);
    /// After a move in a fixed step.
    void CatchUpByNextStep();

    /// Puts the model away, out of sight and still; `ReUse` brings it back, at the origin.
    void SetPoolState();
    void ReUse();
    /// Puts the model back on the layer that it came with.
    void RevertLayer();
    /// Takes a bot's tree and navigation off the model.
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
