#pragma once

#include "ecs/world/GameEntity.h"
#include "ui/battleinfo/modes/royale/IngameBattleRoyaleView.h"
#include "ui/battleinfo/modes/royale/MiniMapModel.h"
#include "ui/hud/common/UIController.h"

namespace Quillory {

class PlayerDataModel;
class PoisonCircleComponent;
struct BattleRoyalePreCreateEvent;

/// The battle royale map, with the team, the poison and the air drops. When minimized, the map is centred on the
/// player, or on the player being spectated. Keeps handling events while the window is hidden.
class MiniMapController final : public UIController<IngameBattleRoyaleView> {
public:
    MiniMapController(MiniMapModel model, std::shared_ptr<PlayerDataModel> players)
        : miniMapModel(std::move(model)), playerDataModel(std::move(players)) {}

    void OnDestroy() override;

private:
    void SetUp() override;
    void Tick() override;

    void OnClickOpenMap();
    void OnClickCloseMap();
    void SwitchMap(bool open);
    void HandlePreCreate(const Event& event);
    /// Adds a marker for an air drop, unless it already has one.
    void AddAirDrop(const BattleRoyalePreCreateEvent& drop);

    void SetMinimapInfo(int32_t sceneId);
    void FindFriends();
    void AddExistingAirDrops();
    /// Converts a point on the ground to a position on the map.
    Vector2 GetUIPostion(Vector2 ground) const;
    /// Converts a point on the ground to the coordinates that the map's shader uses: UI units, measured from the centre
    /// of the screen.
    Vector2 GetWorldPostion(Vector2 ground) const;

    Vector2 MarkerPositionOf(const GameEntity* actor) const;
    /// Moves the markers of the team members and of the local player.
    void _updateTeamMemberPos() const;
    /// Centres the minimized map on the player. If `force` is false, does nothing if the player hasn't moved.
    void _updateMinMapPos(bool force);
    void _updatePoisonCircle();
    void _updateRangeShader(const PoisonCircleComponent& poison) const;
    void _updateTimeTip(const PoisonCircleComponent& poison);
    void _updateCircleTip(const PoisonCircleComponent& poison) const;
    void _updateAirDrop();
    /// Makes the map's shader draw both circles: `white` is the edge of the safe zone, `red` the edge of the poison.
    /// Positions and radii are in the UI units of `GetWorldPostion`, not in metres.
    void DrawCircles(const MapCircle& white, const MapCircle& red) const;
    /// Draws a line from the centre of the safe zone to the player, who is at the given point on the ground. Hides it
    /// if the player is in the safe zone, or if there is none. Unlike in `DrawCircles`, all lengths are in metres.
    void DrawLineToSafeZone(const MapCircle& safeZone, Vector2 player) const;

    MiniMapView& Map() const { return m_View->miniMapView; }

    MiniMapModel miniMapModel;
    std::shared_ptr<PlayerDataModel> playerDataModel;
    /// Scale of the map, in map units per metre. 0 if there is no map image.
    float mUnitsPerMetre = 0;
    /// Members of the local player's camp at the start of the battle.
    std::vector<EntityRef> friendPlayers;
    bool isOpenMap = false;
    /// Displayed number of seconds until the poison stops advancing; negative if it isn't advancing.
    int32_t tipSecond = 0;
};

}  // namespace Quillory
