#include "battle/weapons/timeline/TimelineManager.h"

#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/effects/EffectCtrl.h"
#include "battle/match/SceneComponent.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/match/royale/PoisonCircleComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/weapons/timeline/TimelineTackInfo.h"
#include "core/events/RaiseEvent.h"
#include "engine/base/Debug.h"
#include "engine/render/Camera.h"
#include "engine/timeline/CameraBrain.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesGToP.h"

namespace Quillory {

namespace {

bool BindShot(TimelineDirector& director, const char* clip, VirtualCamera* camera) {
    if (!camera) return false;
    camera->Object().SetName(clip);
    director.SetShot(clip, *camera);
    return true;
}

bool BindShots(TimelineDirector& director, const TimelineTackInfo& shots, int32_t camp, int32_t campCount) {
    const std::string& name = shots.Object().Name();
    if (campCount != 2) {
        const bool listed = camp >= 1 && camp <= std::ssize(shots.campShotList);
        if (listed && BindShot(director, "camp1camera", shots.campShotList[camp - 1].Get())) return true;
        Debug::LogError("该阵营没有 Timeliness 镜头, campIndex = {0} Object = {1} 检查Timeliness配置", camp, name);
    } else if (!BindShot(director, "camp1camera", (camp == 1 ? shots.tarCampShot : shots.myCampShot).Get())) {
        Debug::LogError("没有配置对方 Timeliness 镜头, Object = {0} 检查Timeliness配置", name);
    } else if (!BindShot(director, "camp2camera", (camp == 1 ? shots.myCampShot : shots.tarCampShot).Get())) {
        Debug::LogError("没有配置我方 Timeliness 镜头, Object = {0} 检查Timeliness配置", name);
    } else {
        return true;
    }
    return false;
}

void Prepare(Transform& timeline, const GameEntity& player) {
    const TransformComponent& transform = *player.transformComponent();
    switch (GetSceneInfo()->gameModeId) {
        case PbProtocol::EGameModeType_BattleRoyale:
        case PbProtocol::EGameModeType_BattleRoyaleMulti:
        case PbProtocol::EGameModeType_CowBoy:
        case PbProtocol::EGameModeType_CowBoyMulti:
            timeline.SetPositionAndRotation(transform.GetPosition(), transform.GetRotation());
            if (const auto& camera = GetSceneComponent<SceneComponent>()->playerVirtualCamera)
                camera->lookAt = transform.ThrowNode();
            break;
        case PbProtocol::EGameModeType_FootBall:
            if (player.actorDataComponent() && player.actorDataComponent()->Camp == 2) timeline.Rotate({0, -180, 0});
            break;
    }
}

void PlayEpilogue(GameEntity& entity) {
    SceneComponent& scene = *entity.sceneComponent();
    switch (entity.sceneInfo()->gameModeId) {
        case PbProtocol::EGameModeType_BattleRoyale:
        case PbProtocol::EGameModeType_BattleRoyaleMulti:
        case PbProtocol::EGameModeType_CowBoy:
        case PbProtocol::EGameModeType_CowBoyMulti:
            if (scene.playerVirtualCamera) scene.playerVirtualCamera->lookAt = nullptr;
            if (const auto* poison = entity.poisonCircleComponent(); poison && poison->poisonCircle)
                poison->poisonCircle->SetActive(true);
            break;
        case PbProtocol::EGameModeType_DropEntity:
            if (scene.GeneratePointGFX) scene.GeneratePointGFX->Init("", true);
            else Debug::LogError("缺失产鱼点特效！！");
            break;
    }
}

}  // namespace

TimelineManager* TimelineManager::Instance() {
    return Manager::Get<TimelineManager>();
}

std::shared_ptr<TimelineDirector> TimelineManager::PlayTimeline() {
    const GameEntity* player = LocalPlayer();
    if (!player || !player->HasComponent<TransformComponent>() || !player->HasComponent<RenderTransformComponent>() ||
        !player->HasComponent<RigibodyComponent>()) {
        return nullptr;
    }
    SceneObject* object = SceneObject::Find(GetCurrentSceneName());
    CameraBrain* brain = GetSceneComponent<SceneComponent>()->cameraBrain();
    if (!object || !brain) return nullptr;
    brain->SetEnabled(true);
    auto director = Process(*object);
    if (!director) return nullptr;
    Prepare(object->GetTransform(), *player);
    director->Play();
    m_kTimelineState = ETP_Playing;
    return director;
}

std::shared_ptr<TimelineDirector> TimelineManager::Process(SceneObject& object) {
    if (const auto known = mDirectors.find(object.InstanceId()); known != mDirectors.end()) return known->second;
    auto* playable = object.GetComponent<PlayableDirector>();
    if (!playable) {
        Debug::LogError("No PlayableDirector!!! Object: {0}", object.Name());
        return nullptr;
    }
    auto director = std::make_shared<TimelineDirector>(*playable);
    const auto* shots = object.GetComponent<TimelineTackInfo>();
    if (!shots) {
        Debug::LogError("请添加 TimelineTackInfo 组件， Object: {0}", object.Name());
        return nullptr;
    }
    const auto* actor = LocalPlayer()->actorDataComponent();
    if (!actor) {
        Debug::LogError("TimelineDirector.Process, actorDataComponent is null ");
        return nullptr;
    }
    mDirectors[object.InstanceId()] = director;
    const auto& mode = need(GetSceneInfo()->gameModeInfosData, "row of the mode");
    if (mode.score_type == PbProtocol::EGameModeType_NewGuide) return director;
    return BindShots(*director, *shots, actor->Camp, mode.campcnt) ? director : nullptr;
}

void TimelineManager::StopTimeline(TimelineDirector* director) {
    if (!director || !GetFightGame()) return;
    RaiseEvent(Quillory_ECS_UI_TimeLineMaskAnim, [](EvtParam& param) { param.bParam = false; });
    CameraBrain* brain = GetSceneComponent<SceneComponent>()->cameraBrain();
    if (!brain) return;
    // Keep the field of view of the opening sequence's last camera shot until the fight starts.
    Camera& camera = *GetSceneComponent<SceneComponent>()->mainCamera();
    const float view = camera.fieldOfView;
    brain->SetEnabled(false);
    camera.fieldOfView = view;
    PlayEpilogue(*SceneEntity());
    director->Stop();
    m_kTimelineState = ETP_PlayEnd;
}

void TimelineManager::ReleaseMemory() {
    for (const auto& [object, director] : std::exchange(mDirectors, {})) director->ReleaseMemory();
}

}  // namespace Quillory
