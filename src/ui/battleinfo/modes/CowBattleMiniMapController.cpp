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

namespace {

// Keys of the hints for new players.
constexpr const char* kGetTheHat = "tutorial_cow_2";
constexpr const char* kStayAliveWithHat = "tutorial_cow_3";
constexpr const char* kGuardTeammateWithHat = "tutorial_cow_4";

void ShowHatTip(const char* key) {
    const SceneInfoComponent* scene = GetSceneInfo();
    if (scene && scene->openGuideTips) ShowGuideTip(key);
}

}  // namespace

/// Calculates the scale of the map. `minimap_ratio` is the width of the whole map, in percent of the image's width.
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
    mEvents.Listen(Quillory_ECS_UI_CowHatPreCreate, Bind<&Self::OnHatAnnounced>(this));
    mEvents.Listen(Quillory_ECS_UI_CowHatCreate, Bind<&Self::OnHatCreated>(this));
    mEvents.Listen(Quillory_ECS_UI_PickUpCowHat, Bind<&Self::OnHatTaken>(this));
    mEvents.Listen(Quillory_ECS_UI_MysteriousBox, Bind<&Self::OnBoxCreated>(this));
    mEvents.Listen(Quillory_ECS_UI_MysteriousBoxDestroy, Bind<&Self::OnBoxRemoved>(this));
}

void CowBattleMiniMapController::OnDestroy() {
    RemoveGFX();
    MysteriousBoxs.clear();
    cowHatEntity = nullptr;
    UIController::OnDestroy();
}

// Moves the map with the player, and updates the hat's position.
void CowBattleMiniMapController::Tick() {
    const ProfilerSample sample(PROFILER_MARKER);
    const auto* player = GetPlayerComponent<TransformComponent>();
    if (!player || !player->GetRoot()) return;
    UpdatePlayerPosition(*player->GetRoot());

    // While the hat is only announced, its icon doesn't move, but the player does.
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

/// If the hat is outside the visible part of the map, shows an arrow that points to it.
void CowBattleMiniMapController::UpdateCowHatDirection(const Vector3& hat) const {
    // Distance of the arrow from the centre of the map, in HUD units.
    constexpr float kRadius = 100;
    // Turns the arrow upwards. In its image, it points 130 degrees clockwise from there.
    constexpr float kArrowRotation = 130;
    const IngameCowBattleView& view = *m_View;
    if (!view.CowHatDirectionTips) return;

    const Vector3 toHat = hat - playerLastPosition;
    const bool isOnMap =
        std::abs(toHat.x) < view.cowHatDirectionTipsRange_X && std::abs(toHat.z) < view.cowHatDirectionTipsRange_Y;
    if (isOnMap) return HudUtil::MoveOffScreen(view.CowHatDirectionTips.Get());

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

/// Called when the hat has appeared on the ground.
void CowBattleMiniMapController::OnHatCreated(const EvtParam& event) {
    GameEntity* hat = event.eParam;
    cowHatEntity = hat;

    // The effect from the announcement stays until a player takes the hat. Without an announcement, add it now.
    const auto* visual = hat && hat->transformComponent() ? hat->renderTransformComponent() : nullptr;
    if (!CowHatPreCreateGFX && visual && visual->GetRoot()) ShowPreCreateGFX(*visual->GetRoot());

    SetHatState(CowHatState::Create);
    ShowHatTip(kGetTheHat);
}

/// Called when a player has picked up the hat.
void CowBattleMiniMapController::OnHatTaken(const EvtParam& event) {
    GameEntity* wearer = event.eParam;
    RemoveGFX();
    cowHatEntity = wearer;
    SetHatState(CowHatState::PickUp);

    const auto* wearerData = wearer ? wearer->actorDataComponent() : nullptr;
    if (IsLocalPlayer(wearer)) ShowHatTip(kStayAliveWithHat);
    else if (wearerData) ShowHatTip(wearerData->IsEnemy ? kGetTheHat : kGuardTeammateWithHat);
}

void CowBattleMiniMapController::SetHatState(CowHatState state) {
    currentState = state;
    // The icon has no state for `None`, so its states start at 0 with `PreCreate`.
    HudUtil::SetState(m_View->CowHatStateIcon, static_cast<int>(state) - 1);
}

void CowBattleMiniMapController::ShowPreCreateGFX(Transform& parent) {
    auto* effects = EffectLevelManager::sharedInstance();
    if (!effects) return;
    const std::string& path = m_View->cowHatpath;
    CowHatPreCreateGFX = {
        path, effects->AddEffect(path, LocalPlayer(), parent, {}, Vector3::One(), {}, {.autoDeallocate = false})};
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
