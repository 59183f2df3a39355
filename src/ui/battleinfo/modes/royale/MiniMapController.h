#pragma once

#include "ecs/world/GameEntity.h"
#include "ui/battleinfo/modes/royale/IngameBattleRoyaleView.h"
#include "ui/battleinfo/modes/royale/MiniMapModel.h"
#include "ui/hud/common/UIController.h"

namespace Quillory {

class PlayerDataModel;
class PoisonCircleComponent;

/// The map of a battle royale, with the team, the circles and the air drops. Closed, it keeps the player in its middle,
/// or the one whom he watches. It listens from its creation on, also while its window is hidden.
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

    void SetMinimapInfo(int32_t sceneId);
    void FindFriends();
    /// A place on the map; and in the units of the canvas from its middle, where the material draws.
    Vector2 GetUIPostion(Vector2 ground) const;
    Vector2 GetWorldPostion(Vector2 ground) const;

    void _updateTeamMemberPos() const;
    void _updateMinMapPos(bool force);
    void _updatePoisonCircle();
    void _updateRangeShader(const PoisonCircleComponent& poison) const;
    void _updateTimeTip(const PoisonCircleComponent& poison);
    void _updateCircleTip(const PoisonCircleComponent& poison) const;
    void _updateAirDrop();
    /// Hands the circles to the map's material, in the units of the canvas from its middle.
    void DrawCircles(const MapCircle& white, const MapCircle& red) const;
    void PointFromSafety(const MapCircle& white, Vector2 player) const;

    MiniMapView& Map() const { return m_View->miniMapView; }

    MiniMapModel miniMapModel;
    std::shared_ptr<PlayerDataModel> playerDataModel;
    /// Units of the map in a metre; 0 without a picture.
    float mMapImageSize = 0;
    /// The players of the local camp as it was at the start.
    std::vector<EntityRef> friendPlayers;
    bool isOpenMap = false;
    /// The second that the count-down of the circle shows; below 0 for none.
    int64_t tipSecond = 0;
};

}  // namespace Quillory
