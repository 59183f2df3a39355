#include "battle/weapons/grenades/ShootNodeUtils.h"

#include "battle/BattleWorld.h"
#include "battle/effects/EffectCtrl.h"
#include "battle/match/SceneComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/weapons/grenades/GrenadeComponent.h"
#include "battle/weapons/grenades/Parabola.h"
#include "battle/weapons/grenades/ParabolaComponent.h"
#include "engine/base/Debug.h"
#include "engine/scene/SceneObject.h"

namespace Quillory::PVE2GamePlayUtils {

bool ShootNodeUtils_ComputeProjectilePath(const Vector3& source, const Vector3& target, float h, float gravity,
                                          int32_t resolution, float& time, std::vector<Vector4>& motionPath) {
    const Vector3 offset = target - source;
    time = std::sqrt(-2 * h / gravity) + std::sqrt(2 * (offset.y - h) / gravity);
    const Vector3 velocity{offset.x / time, std::sqrt(-2 * gravity * h), offset.z / time};
    motionPath.assign({{source.x, source.y, source.z, 0}});
    for (int32_t i = 1; i <= resolution; ++i) {
        const float t = static_cast<float>(i) / resolution * time;
        const Vector3 point = source + velocity * t + Vector3::Up() * (gravity * t * t / 2);
        if (!point.Finite()) {
            Debug::LogWarning("ProjectilePath Point NaN! break path!!!");
            motionPath.clear();
            time = 0;
            return false;
        }
        motionPath.push_back({point.x, point.y, point.z, t});
    }
    return true;
}

/// Players throw where the camera looks, and a bit higher. Returns zero if there is no camera; the path then ends where
/// it starts.
static Vector3 ThrowDirectionOfPlayer(SceneComponent& scene, float upAngleOffset) {
    const Camera* camera = scene.mainCamera();
    if (!camera) return {};
    return Quaternion::AngleAxis(-upAngleOffset, camera->GetTransform().Right()) * camera->GetTransform().Forward();
}

void ShootNodeUtils_CalculateParabola(const GameEntity& entity, const Vector3& shootPoint, const Vector3& facing,
                                      const ThrowParams& params, float& time, std::vector<Vector4>& motionPath) {
    time = 0;
    motionPath.clear();
    const auto* transform = entity.transformComponent();
    Parabola* calculator = Parabola::Instance();
    if (!transform || !transform->GetRoot() || !calculator) return;

    Vector3 start = transform->MiddleNode()->Position(), direction;
    if (entity.isAI()) {
        direction = Quaternion::Euler(facing) * Quaternion::Euler(-params.upAngleOffset, 0, 0) * Vector3::Forward();
    } else {
        auto* scene = GetSceneComponent<SceneComponent>();
        if (!scene) return;
        if (transform->ThrowNode()) start = transform->ThrowNode()->Position();
        direction = ThrowDirectionOfPlayer(*scene, params.upAngleOffset);
    }
    if (shootPoint != Vector3::Zero()) start = shootPoint;
    motionPath = calculator->DrawParabolaLine(time, /*isDrawLine=*/false, start, direction, params.velocityStart,
                                              params.radius, params.gravity, params.bounciness);
}

void ShootNodeUtils_AddGrenadeTransformComponent(const GameEntity& thrower, GameEntity& grenade,
                                                 const std::string& modelPath) {
    auto& transform = *grenade.AddComponent<TransformComponent>();
    transform.SetTransform(modelPath);
    if (const auto* hand = thrower.transformComponent()) {
        transform.SetPosition(hand->ShootMuzzleNode() ? hand->ShootMuzzleNode()->Position() : hand->GetPosition());
    }
    if (auto* effect = transform.GetRoot() ? transform.GetRoot()->Object().GetComponent<EffectCtrl>() : nullptr)
        effect->Play();
}

GrenadeComponent& ShootNodeUtils_AddGrenadeComponent(GameEntity& thrower, GameEntity& grenade,
                                                     const PbProtocol::BulletInfosData& info,
                                                     std::span<const int32_t> boomActionIds, int32_t buffLevel) {
    auto& fuse = *grenade.AddComponent<GrenadeComponent>();
    fuse.owner = &thrower;
    fuse.buffLevel = buffLevel;
    fuse.active = true;
    fuse.boomActionIDs.assign(boomActionIds.begin(), boomActionIds.end());
    fuse.SetInfoData(info);
    return fuse;
}

void ShootNodeUtils_AddGrenadeParabolaComponent(GameEntity& grenade, std::span<const Vector4> motionPath,
                                                float phaseRatio, float motionTime) {
    grenade.AddComponent<ParabolaComponent>()->SetCurve(motionPath, phaseRatio, motionTime);
}

}  // namespace Quillory::PVE2GamePlayUtils
