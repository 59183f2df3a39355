#include "battle/match/SceneGfxControlComponent.h"

#include "battle/BattleServices.h"
#include "battle/SyncRounding.h"
#include "battle/queries/RayQueries.h"
#include "core/managers/GlobalConst.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameEntity.h"
#include "ecs/world/GameSystems.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {

void SceneGfxControlComponent::AddMonsterBornInfo(const Vector3& position, bool isBoss) {
    if (Runtime::State<GlobalConst>().EnableMonsterBornEffect) pveBornInfos.push_back({position, isBoss});
}

void SceneGfxControlComponent::SetMonsterBornInfo(const PbProtocol::Battle2CPVEBornInfoNotify& notify) {
    pveBornInfos.clear();
    for (const auto& birth : notify.pveBornInfo) {
        if (!birth.pos) continue;
        Vector3 position = FromHundredths(*birth.pos);
        // Search for the ground from 10.3 m above the position to 19.7 m below it.
        constexpr float kSearchStart = 10.3f, kSearchDown = -30;
        Vector3 ground;
        const HitSurface hit = CheckVerticalCollision(position + Vector3(0, kSearchStart, 0), kSearchDown, ground);
        const bool hasFoundGround = hit == HitSurface::Ground && ground != Vector3();
        if (hasFoundGround) position.y = ground.y;
        pveBornInfos.push_back({.position = position, .isBoss = notify.isBoss, .actorId = birth.id});
    }
}

void SceneGfxControlComponent::ShowBornGfx(GameEntity& entity) {
    if (pveBornInfos.empty()) return;
    const auto& addEffect = Runtime::State<BattleServices>().addEffect;
    for (const PVEBornInfo& birth : std::exchange(pveBornInfos, {})) {
        const std::string path = GetPath(birth.isBoss, /*isNormal=*/true);
        if (!path.empty()) addEffect(path, entity, birth.position, Vector3::Forward());
    }
}

std::string SceneGfxControlComponent::GetPath(bool isBoss, bool isNormal) {
    const auto textOf = [](const auto* row) { return row ? row->valueStr : std::string(); };
    if (isBoss) return textOf(Tables().GetGameConfigDataByName(isNormal ? "pve_boss_normal_gfx" : "pve_boss_loop_gfx"));
    if (isNormal) return textOf(Tables().GetPVE2GameConfigDataByName("monster_born_gfx"));
    return textOf(Tables().GetGameConfigDataByName("pve_monster_loop_gfx"));
}

class SceneGfxControlSystem final : public CommonSystem<GameEntity>, public IExecuteSystem {
public:
    SceneGfxControlSystem() : CommonSystem(Matcher().AnyOf<SceneGfxControlComponent, ActorBornEffectComponent>()) {}

    void Execute() override {
        for (GameEntity& entity : GetEntities()) {
            if (auto* effects = entity.sceneGfxControlComponent()) effects->ShowBornGfx(entity);
        }
    }
};

REGISTER_ENTITY_COMPONENT(SceneGfxControlComponent)
REGISTER_SYSTEM(SceneGfxControlSystem)

}  // namespace Quillory
