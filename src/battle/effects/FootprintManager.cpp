#include "battle/effects/FootprintManager.h"

#include "assets/pools/AssetPoolManager.h"
#include "battle/ActorHelpers.h"
#include "battle/GameValues.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/effects/EffectCtrl.h"
#include "core/managers/Manager.h"
#include "ecs/world/GameEntity.h"
#include "engine/base/Debug.h"
#include "engine/time/Time.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/profile/ProfileManager.h"

namespace Quillory {

namespace {

constexpr size_t kMaxFootprints = 5;
/// Durations in seconds. The remaining time of the footprints is updated every `UpdateInternal` seconds. Each update
/// subtracts exactly this value, even if more time has passed.
constexpr float FootprintDuration = 0.6f, inkMoveDustDuration = 0.7f, UpdateInternal = 0.2f;

std::string DustOf(const GameEntity* actor) {
    if (IsPveBattle()) return moveDustEffectPath;
    const auto* data = actor ? actor->actorDataComponent() : nullptr;
    const int32_t id = data ? data->GetActorPersonalityIdByType(PbProtocol::EPT_FootSteep) : 0;
    auto* tables = id != 0 ? Manager::Get<ProfileManager>() : nullptr;
    const auto* row = tables ? tables->GetFootSteepInfosDataByID(id) : nullptr;
    return row ? row->gfx_path : FootprintManager::Path;
}

SceneObject* AddFootprint(const std::string& path, const Vector3& position, const Vector3& forward,
                          const GameEntity* owner) {
    auto* effects = EffectLevelManager::sharedInstance();
    return effects ? effects->AddEffect(path, owner, position, forward, {.autoDeallocate = false}) : nullptr;
}

}  // namespace

FootprintManager* FootprintManager::Instance() {
    return Manager::Get<FootprintManager>();
}

bool FootprintManager::Init() {
    LastUpdateTime = 0;
    return true;
}

void FootprintManager::CreateFootprint(const Vector3& position, const Vector3& forward, const GameEntity* gameEntity) {
    if (forward == Vector3() || FootprintList.size() >= kMaxFootprints) return;
    const std::string path = DustOf(gameEntity);
    if (SceneObject* dust = AddFootprint(path, position, forward, gameEntity))
        FootprintList.push_back({{path, dust}, dust, FootprintDuration});
}

void FootprintManager::CreateInkFootprint(PbProtocol::EInkCellState nChannel, const Vector3& position,
                                          const Vector3& forward, const GameEntity* owner) {
    SceneObject* splash = AddFootprint(inkMoveDustPath, position, forward, owner);
    if (!splash) return;
    EffectHandle effect(inkMoveDustPath, splash);
    auto* ctrl = splash->GetComponentInChildren<EffectCtrl>();
    if (!ctrl) {
        Debug::LogWarning("Load Ink Gfx Failed, Missing EffectCtrl for {0}", inkMoveDustPath);
        return effect.Remove();
    }
    // Start the effect now. `EffectLevelManager` wouldn't start it if its `EffectCtrl` is attached to a child object.
    ctrl->Init(inkMoveDustPath, /*bAddUpdate=*/true);
    // The `EInkCellState` of the first ink channel is 1, but effects count the channels from 0.
    ctrl->InitLogicData(/*nInkChannel=*/nChannel - 1, /*bChangedColor=*/true, /*fBrushScale=*/1);
    FootprintList.push_back({std::move(effect), splash, inkMoveDustDuration});
}

void FootprintManager::Update() {
    if (static_cast<float>(Time::Now() - LastUpdateTime) < UpdateInternal) return;
    FootprintCountDown();
    LastUpdateTime = Time::Now();
}

void FootprintManager::FootprintCountDown() {
    for (size_t i = FootprintList.size(); i-- > 0;) {
        if (FootprintList[i].leftTime > 0) {
            FootprintList[i].leftTime -= UpdateInternal;
            continue;
        }
        FootprintList[i].effect.Remove();
        FootprintList.erase(FootprintList.begin() + i);
    }
}

void FootprintManager::ClearFootprints() {
    LastUpdateTime = 0;
    FootprintCountDown();
}

void FootprintManager::ReleaseMemory() {
    auto* pools = AssetPoolManager::Instance();
    for (FootprintGfxInfo& print : std::exchange(FootprintList, {})) {
        // At the end of a battle, `EffectLevelManager` clears its list of effects, and `effect` becomes empty. Return
        // the object to its pool directly.
        if (print.effect) print.effect.Remove();
        else if (pools && print.gameObject)
            pools->Deallocated(AssetPool::GameObject, print.effect.Path(), print.gameObject.Get());
    }
}

}  // namespace Quillory
