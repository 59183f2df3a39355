#include "battle/weapons/camera/FollowCameraHelper.h"

#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/ActorGroupComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/events/WeaponEvents.h"
#include "battle/match/SceneComponent.h"
#include "engine/base/Debug.h"
#include "engine/render/Camera.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

void FollowCameraHelper::Start() {
    // Usually, `Awake` has already registered this object as the instance.
    if (!Instance()) CreateSingleton();
    if (!m_kFollowCam1) Debug::LogError("找不到虚拟相机");
    m_kBrain = GetComponent<CameraBrain>();
    if (!m_kBrain) Debug::LogError("The camera rig's brain is missing");
    mEvents.Listen(Quillory_ECS_UI_ZoomChange, Bind<&FollowCameraHelper::_onEventHandler>(this));

    // Collect the living actors that the cameras can follow instead of the local player. Actors that appear later can't
    // be followed.
    const auto* group = GetSceneComponent<ActorGroupComponent>();
    if (!group) return;
    for (const auto& actor : group->actors) {
        GameEntity* entity = FindEntity(actor.first);
        if (!entity || entity == LocalPlayer()) continue;
        const auto* state = entity->GetComponent<StateComponent>();
        if (!state || !state->HaveState(State::Dead)) m_kCurrentPlayerList.emplace_back(entity);
    }
}

std::vector<std::string> FollowCameraHelper::GetPlayerNameList() const {
    std::vector<std::string> names;
    for (const EntityRef& entity : m_kCurrentPlayerList) {
        if (const auto* actor = entity ? entity->GetComponent<ActorDataComponent>() : nullptr)
            names.push_back(actor->actorName);
    }
    // Add an empty name for each actor that no longer exists, so that the length doesn't change. The remaining names
    // move up, so their indices may differ from those in `m_kCurrentPlayerList`.
    names.resize(m_kCurrentPlayerList.size());
    return names;
}

GameEntity* FollowCameraHelper::Target() const {
    if (m_bFollowLocalPlayer) return LocalPlayer();
    const bool listed = m_kCurrentFollowIndex >= 0 && m_kCurrentFollowIndex < std::ssize(m_kCurrentPlayerList);
    return listed ? m_kCurrentPlayerList[m_kCurrentFollowIndex].Get() : nullptr;
}

void FollowCameraHelper::EnableVirtualCameraFollow() {
    if (!m_kFollowCam1 || !m_kBrain || !GetFightGame()) return;
    m_kBrain->SetEnabled(true);
    m_kFollowCam1->SetEnabled(true);
    const GameEntity* target = Target();
    const auto* visual = target ? target->GetComponent<RenderTransformComponent>() : nullptr;
    if (!visual) return;

    const auto follow = [visual](VirtualCamera& camera, int32_t priority) {
        camera.follow = visual->BehindCameraPosition;
        camera.lookAt = visual->GetRoot();
        camera.priority = priority;
    };
    // The brain uses the camera with the higher priority. While the weapon is zoomed in, `_onEventHandler` raises the
    // priority of the zoom camera.
    follow(*m_kFollowCam1, 11);
    if (m_kZoomCam1) follow(*m_kZoomCam1, 10);
    StartFollow = true;
}

void FollowCameraHelper::DisableVirtualCamera() {
    StartFollow = false;
    if (m_kFollowCam1) m_kFollowCam1->SetEnabled(false);
}

// Called when a player zooms in or out.
void FollowCameraHelper::_onEventHandler(const ZoomChangeEvent& event) {
    if (m_kZoomCam1) m_kZoomCam1->priority += event.isZooming ? PriorityBoostAmount : -PriorityBoostAmount;
}

/// Turns its object towards the battle camera. Starts once the local player exists.
class LookAtCamera final : public Component {
    void Update() override {
        if (auto* scene = !_camera && LocalPlayer() ? GetSceneComponent<SceneComponent>() : nullptr)
            _camera = scene->mainCamera();
        if (_camera)
            GetTransform().SetForward((_camera->GetTransform().Position() - GetTransform().Position()).Normalized());
    }

    Ref<Camera> _camera;
};

REGISTER_COMPONENT(FollowCameraHelper)
REGISTER_COMPONENT(LookAtCamera)

}  // namespace Quillory
