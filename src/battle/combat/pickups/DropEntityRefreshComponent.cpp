#include "battle/combat/pickups/DropEntityRefreshComponent.h"

#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/NotifyEvents.h"
#include "battle/TimeManager.h"
#include "battle/actors/boards/DropEntityRefreshInfo.h"
#include "battle/actors/boards/DropEntityRefreshManager.h"
#include "battle/effects/EffectCtrl.h"
#include "battle/match/map/MapMarkers.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"
#include "engine/content/AssetRef.h"
#include "engine/scene/SceneObject.h"
#include "protocol/messages/Battle.h"

namespace Quillory {

namespace {

template <class T>
T* ComponentOf(const PooledObject& object) {
    return object.Get() ? object->GetComponent<T>() : nullptr;
}

/// Turns the countdown of a marker, which is a circular dial, to the elapsed part of its duration.
void ShowRemainingTime(const PooledObject& object, float remaining) {
    const auto* marker = ComponentOf<DropEntityRefreshInfo>(object);
    DropEntityRefreshAtlas* dial = marker ? marker->dropEntityRefreshAtlas.Get() : nullptr;
    if (dial) dial->BillboardClip((1 - remaining / dial->refreshTime) * 360);
}

}  // namespace

void DropEntityRefreshComponent::LoadDropEntityBornPointInfo() {
    const std::string scene = GetCurrentSceneName();
    const std::string path = Format(dropEntityBornPointInfoPath, scene);
    dropEntityBornPointInfo = AssetPaths::Load<DropEntityBornPointInfo>(path);
    if (!dropEntityBornPointInfo) Debug::LogError("请重新导出场景:{0}DropEntityBornPointInfo ({1})", scene, path);
}

void DropEntityRefreshComponent::Refresh() {
    if (!mLoaded) {
        mLoaded = true;
        LoadDropEntityBornPointInfo();
    }
    if (!dropEntityBornPointInfo) return;
    const std::vector<Vector3>& positions = dropEntityBornPointInfo->positions;
    const auto now = static_cast<double>(TimeManager::GetServerTime());  // All times are in milliseconds.
    for (auto& [number, point] : dropEntityRefreshDic) {
        const bool isAnnounced = point.due != 0;
        if (!isAnnounced) continue;
        const auto remaining = static_cast<float>(static_cast<double>(point.due) - now);
        const bool hasDropped = remaining <= 0;
        if (hasDropped) {
            DealocateDropEntityRefershAtlas(point);
            point.due = 0;
            continue;
        }

        const bool isOnMap = number >= 1 && number <= std::ssize(positions);
        if (!point.marker && isOnMap) CreateDropEntityRefreshAtlas(point, positions[number - 1], remaining);
        ShowRemainingTime(point.marker, remaining);
    }
}

// `DropEntityRefreshAtlas` is the countdown that is shown at a drop point.

void DropEntityRefreshComponent::CreateDropEntityRefreshAtlas(Point& point, const Vector3& position,
                                                              float refreshTime) {
    PooledObject object(refreshObjPath);
    auto* marker = ComponentOf<DropEntityRefreshInfo>(object);
    if (!marker) return;
    marker->Init(refreshTime);
    object->GetTransform().SetPosition(position);
    point.marker = std::move(object);
    CreateRefreshEffect(point, position + Vector3{0, 0.3f, 0});
}

void DropEntityRefreshComponent::CreateRefreshEffect(Point& point, const Vector3& position) {
    point.effect = PooledObject(refreshEffectPath);
    if (!point.effect.Get()) return;
    point.effect->GetTransform().SetPosition(position);
    if (auto* effect = ComponentOf<EffectCtrl>(point.effect)) effect->Play();
}

void DropEntityRefreshComponent::DealocateDropEntityRefershAtlas(Point& point) {
    if (auto* marker = ComponentOf<DropEntityRefreshInfo>(point.marker)) marker->Uinit();
    if (auto* effect = ComponentOf<EffectCtrl>(point.effect)) effect->Pause();
    point.marker = {};
    point.effect = {};
}

void DropEntityRefreshComponent::InternalDestroy() {
    for (auto& [number, point] : dropEntityRefreshDic) DealocateDropEntityRefershAtlas(point);
}

class DropPreEntityNotifyEvent final : public NotifyEvent<DropPreEntityNotifyEvent> {
    void Handle(const Message* message) override {
        auto* points = GetSceneComponent<DropEntityRefreshComponent>();
        if (!message || !points) return;
        for (const auto& drop : message->preEntityList) points->SetRefreshTime(drop.pos, drop.resetTime);
    }
};

class DropEntityRefreshSystem final : public CommonSystem<GameEntity>,
                                      public IInitializeSystem,
                                      public IFixedExecuteSystem {
public:
    DropEntityRefreshSystem() : CommonSystem(Matcher::AllOf<DropEntityRefreshComponent>()) {}

    // Each countdown reserves an index in the `DropEntityRefreshManager`. Only release all indices before the first
    // battle: later, countdowns in the object pool still use theirs.
    void Initialize() override {
        struct Once {
            bool done = false;
        };
        bool& isDone = Runtime::State<Once>().done;
        if (isDone) return;
        isDone = true;
        DropEntityRefreshManager::InitDropEntityRefreshArrary();
    }

    void FixedExecute() override {
        DropEntityRefreshManager::SetDropEntityShaderValue();
        for (GameEntity& scene : GetEntities()) scene.GetComponent<DropEntityRefreshComponent>()->Refresh();
    }
};

REGISTER_ENTITY_COMPONENT(DropEntityRefreshComponent)
REGISTER_NOTIFY_EVENT(DropPreEntityNotifyEvent)
REGISTER_SYSTEM(DropEntityRefreshSystem)

}  // namespace Quillory
