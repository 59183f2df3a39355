#include "battle/actors/model/OcclusionCullingComponent.h"

#include "battle/BattleWorld.h"
#include "battle/GameLayers.h"
#include "battle/UtilState.h"
#include "battle/actors/model/ModelLooks.h"
#include "battle/effects/OcclusionMeshRenders.h"
#include "battle/match/SceneComponent.h"
#include "battle/movement/TransformComponent.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"
#include "engine/scenery/MeshCombiner.h"
#include "engine/time/Time.h"

namespace Quillory {

void OcclusionCullingComponent::InternalDestroy() {
    SetRenders(_renderers, /*enable=*/true);
    _renderers.clear();
}

/// About ten times per second, makes the scenery between the actor and the camera see-through.
class OcclusionCullingSystem final : public CommonSystem<GameEntity>, public IExecuteSystem {
public:
    OcclusionCullingSystem() : CommonSystem(Matcher::AllOf<OcclusionCullingComponent, RenderTransformComponent>()) {}

    void Execute() override {
        if (!SharedWithScripts().openOcclusionCulling) return;
        constexpr float kInterval = 0.1f;
        if (_timeMark < kInterval) {
            _timeMark += Time::DeltaTime();
            return;
        }
        _timeMark = 0;
        auto* scene = GetSceneComponent<SceneComponent>();
        Camera* camera = scene ? scene->mainCamera() : nullptr;
        if (!camera) return;
        for (GameEntity& entity : GetEntities()) OcclusionCulling(entity, *camera);
    }

private:
    /// Makes the parts of the scenery between the actor and the camera transparent. Only the local player's actor has
    /// an `OcclusionCullingComponent`.
    void OcclusionCulling(const GameEntity& entity, Camera& camera) {
        const Transform* middle = entity.transformComponent() ? entity.transformComponent()->MiddleNode() : nullptr;
        if (!middle) return;
        const Vector3 toCamera = camera.GetTransform().Position() - middle->Position();
        // `& 31` keeps the shift valid if the layer "Decorate" doesn't exist (-1).
        const uint32_t mask = BattleLayers()._groundMask | 1u << (BattleLayers()._decorateLayer & 31);
        const int count = Physics::RaycastNonAlloc(middle->Position(), toCamera, _colliders, toCamera.Length(), {mask});

        // Make the previous parts opaque again, and replace them with the new ones.
        OcclusionCullingComponent& hidden = *entity.occlusionCullingComponent();
        hidden.InternalDestroy();
        for (const RaycastHit& hit : std::span(_colliders).first(count)) {
            if (auto* occluder = hit.Object()->GetComponent<OcclusionMeshRenders>())
                hidden._renderers.emplace_back(occluder);
        }
        // Make the parts transparent. This also splits the merged meshes to which they belong.
        SetRenders(hidden._renderers, /*enable=*/false);

        // While something is transparent, the camera must draw what is behind it. Once everything is opaque, show the
        // merged meshes again.
        const bool isAllOpaque = hidden._renderers.empty();
        camera.useOcclusionCulling = isAllOpaque;
        if (auto* combiner = GetSceneMCSManager(); combiner && isAllOpaque) combiner->RestoreCells();
    }

    float _timeMark = 0;
    std::array<RaycastHit, 10> _colliders;
};

REGISTER_ENTITY_COMPONENT(OcclusionCullingComponent)
REGISTER_SYSTEM(OcclusionCullingSystem)

}  // namespace Quillory
