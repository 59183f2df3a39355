#include "ui/battleinfo/modes/CowBattleMiniMapController.h"

#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/events/MapEvents.h"
#include "battle/match/MatchTips.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/movement/TransformComponent.h"
#include "core/profiling/ProfilerSample.h"
#include "engine/ui/RectTransform.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/messages/TablesQToW.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Markers.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

static void ShowHatTip(const char* key) {
    const SceneInfoComponent* scene = GetSceneInfo();
    if (scene && scene->openGuideTips) ShowGuideTip(key);
}

void CowBattleMiniMapController::SetUp() {
    const SceneInfoComponent* scene = GetSceneInfo();
    const auto* map = m_View->MiniMapImage ? m_View->MiniMapImage->GetComponent<RectTransform>() : nullptr;
    if (!map || !scene || !scene->sceneInfosData || !scene->gameModeInfosData) return;
    // Half the map's length in whole metres. `maplength` is in centimetres.
    const auto mapLength = scene->sceneInfosData->maplength / 200;
    MiniMapRatio =
        HudUtil::Ratio(scene->gameModeInfosData->minimap_ratio / 100.0 * map->GetRect().width / 2, mapLength);
}

void CowBattleMiniMapController::Attach() {
    using Self = CowBattleMiniMapController;
    mEvents.Listen<&Self::OnHatAnnounced>(this);
    mEvents.Listen(Quillory_ECS_UI_CowHatCreate, EventHandler<&Self::OnHatCreated>(this));
    mEvents.Listen(Quillory_ECS_UI_PickUpCowHat, EventHandler<&Self::OnHatTaken>(this));
    mEvents.Listen(Quillory_ECS_UI_MysteriousBox, EventHandler<&Self::OnBoxCreated>(this));
    mEvents.Listen(Quillory_ECS_UI_MysteriousBoxDestroy, EventHandler<&Self::OnBoxRemoved>(this));
}

void CowBattleMiniMapController::OnDestroy() {
    RemoveGFX();
    MysteriousBoxs.clear();
    cowHatEntity = nullptr;
    UIController::OnDestroy();
}

void CowBattleMiniMapController::Tick() {
    const ProfilerSample sample(PROFILER_MARKER);
    const auto* player = GetPlayerComponent<TransformComponent>();
    if (!player || !player->GetRoot()) return;
    UpdatePlayerPosition(*player->GetRoot());
    if (currentState == CowHatState::PreCreate) return UpdateCowHatDirection(preCreatePosition);
    if (!cowHatEntity || !cowHatEntity->transformComponent()) return;
    UpdateCowHatPosition(PositionOf(*cowHatEntity));
    UpdateCowHatDirection(PositionOf(*cowHatEntity));
}

void CowBattleMiniMapController::UpdatePlayerPosition(const Transform& root) {
    playerLastPosition = root.Position();
    const Vector3 mapPosition = WorldToMap(playerLastPosition);
    if (auto* map = m_View->MiniMapImage ? m_View->MiniMapImage->GetComponent<RectTransform>() : nullptr)
        map->SetAnchoredPosition({-mapPosition.x, -mapPosition.y});
    if (m_View->MiniMapPlayerIcon) m_View->MiniMapPlayerIcon->SetLocalEulerAngles({0, 0, -root.LocalEulerAngles().y});
}

void CowBattleMiniMapController::UpdateCowHatPosition(const Vector3& hat) const {
    if (m_View->CowHatStateIcon) m_View->CowHatStateIcon->GetTransform().SetLocalPosition(WorldToMap(hat));
}

void CowBattleMiniMapController::UpdateCowHatDirection(const Vector3& hat) const {
    constexpr float kRadius = 100, kArrowRotation = 130;
    const IngameCowBattleView& view = *m_View;
    if (!view.CowHatDirectionTips) return;
    const Vector3 toHat = hat - playerLastPosition;
    if (std::abs(toHat.x) < view.cowHatDirectionTipsRange_X && std::abs(toHat.z) < view.cowHatDirectionTipsRange_Y)
        return HudUtil::ShowAtOrigin(view.CowHatDirectionTips.Get(), false);
    view.CowHatDirectionTips->SetLocalPosition(Vector3(toHat.x, toHat.z, 0).Normalized() * kRadius);
    if (view.CowHatDirectionArrow)
        view.CowHatDirectionArrow->SetEulerAngles(
            {0, 0, HudUtil::GetAngle(Vector3::Forward(), toHat) + kArrowRotation});
}

void CowBattleMiniMapController::OnHatAnnounced(const CowHatPreCreateEvent& event) {
    preCreatePosition = event.position;
    RemoveGFX();
    CowHatPreCreateNode = PooledObject(m_View->CreateNodePath);
    if (SceneObject* anchor = CowHatPreCreateNode.Get()) {
        anchor->GetTransform().SetPosition(event.position);
        ShowPreCreateGFX(anchor->GetTransform());
    }
    UpdateCowHatPosition(event.position);
    SetHatState(CowHatState::PreCreate);
}

void CowBattleMiniMapController::OnHatCreated(const EvtParam& event) {
    cowHatEntity = event.eParam;
    const auto* visual =
        event.eParam && event.eParam->transformComponent() ? event.eParam->renderTransformComponent() : nullptr;
    if (visual && visual->GetRoot() && !CowHatPreCreateGFX) ShowPreCreateGFX(*visual->GetRoot());
    SetHatState(CowHatState::Create);
    ShowHatTip("tutorial_cow_2");
}

void CowBattleMiniMapController::OnHatTaken(const EvtParam& event) {
    RemoveGFX();
    cowHatEntity = event.eParam;
    SetHatState(CowHatState::PickUp);
    const auto* wearer = event.eParam ? event.eParam->actorDataComponent() : nullptr;
    if (IsLocalPlayer(event.eParam)) ShowHatTip("tutorial_cow_3");
    else if (wearer) ShowHatTip(wearer->IsEnemy ? "tutorial_cow_2" : "tutorial_cow_4");
}

void CowBattleMiniMapController::SetHatState(CowHatState state) {
    currentState = state;
    HudUtil::SetState(m_View->CowHatStateIcon, static_cast<int>(state) - 1);
}

void CowBattleMiniMapController::ShowPreCreateGFX(Transform& parent) {
    auto* effects = EffectLevelManager::sharedInstance();
    if (!effects) return;
    const std::string& path = m_View->cowHatpath;
    CowHatPreCreateGFX = {path, effects->AddEffect(path, LocalPlayer(), parent, {}, Vector3::One(), {}, false)};
}

void CowBattleMiniMapController::RemoveGFX() {
    std::exchange(CowHatPreCreateGFX, {}).Remove();
    CowHatPreCreateNode = {};
}

void CowBattleMiniMapController::OnBoxCreated(const EvtParam& event) {
    if (!event.eParam || !event.eParam->transformComponent()) return;
    PooledUIObject marker(m_View->mysteriousBoxPath, m_View->MysteriousBox.Get());
    if (!marker) return;
    marker->GetTransform().SetLocalPosition(WorldToMap(PositionOf(*event.eParam)));
    MysteriousBoxs[event.eParam->Index()] = std::move(marker);
}

void CowBattleMiniMapController::OnBoxRemoved(const EvtParam& event) {
    if (event.eParam) MysteriousBoxs.erase(event.eParam->Index());
}

}  // namespace Quillory
