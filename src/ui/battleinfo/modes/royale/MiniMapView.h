#pragma once

#include "engine/ui/RectTransform.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/widgets/Button.h"
#include "ui/framework/states/TagStateOperation.h"
#include "ui/hud/common/HudText.h"

namespace Quillory {

/// The map of one scene.
struct SceneMiniMapInfo {
    int32_t mapSceneTbId = 0;
    std::string mapImagePath;
    /// The game ignores these sizes. They are only notes for the person who edits the map.
    float openedSize = 0, closedSize = 0;
    /// Scale of the map, in map units per metre.
    float mapImageSize = 0;
    /// Position of the world's origin on the map, in map units.
    Vector2 zeroPointPos;

    FIELDS(SceneMiniMapInfo, mapSceneTbId, mapImagePath, openedSize, closedSize, mapImageSize, zeroPointPos)
};

/// Shows how close the player is to the safe zone, and how far the poison around it has advanced.
struct PoisonCircleTipView {
    /// Line from the centre of the safe zone to the player.
    Ref<RectTransform> walkDirTip;
    /// Progress bar that grows while the poison advances.
    Ref<RectTransform> progressBarMaskRect;
    /// Sizes of the progress bar when the poison starts and stops advancing.
    Vector2 maskRectMin, maskRectMax;
    /// The player's marker on a bar. The left end of the bar stands for the edge of the poison, the right end for the
    /// edge of the safe zone.
    Ref<RectTransform> localPosRect;
    /// Leftmost and rightmost position of the player's marker.
    Vector3 localPosLeft, localPosRight;

    FIELDS(PoisonCircleTipView, walkDirTip, progressBarMaskRect, maskRectMin, maskRectMax, localPosRect, localPosLeft,
           localPosRight)
};

struct MiniMapView {
    /// The maps of all scenes. Scenes without their own map use the first one.
    std::vector<SceneMiniMapInfo> sceneMiniMapInfo;
    /// The image of the map. Its shader also draws the edges of the safe zone and of the poison.
    Ref<Image> MiniMapImage;
    Ref<Button> openMapButton, closeMapButton;
    /// `mapRootRect` contains the map and its markers. Its parent is `mapOpenedParentRoot` or `mapClosedParentRoot`.
    Ref<RectTransform> mapRootRect, mapOpenedParentRoot, mapClosedParentRoot;
    Ref<SceneObject> mapOpenedRoot, mapClosedRoot;
    Ref<RectTransform> airDropNode, zeroPointTrans;
    std::vector<Ref<RectTransform>> teammatePosTips;
    Ref<RectTransform> MiniMapPlayerIcon;
    /// Visible while the player is in the poison.
    Ref<RectTransform> poisonCircleEffectTip;
    HudText PoisonTipTime;
    /// Markers of distant air drops are moved closer to the player, so that they stay on the minimized map. Maximum
    /// distances in metres: `maxAirdropDisXY` for left, right and up, `maxAirdropDisNegativeZ` for down, and
    /// `maxAirdropDisRadius` for any direction.
    float maxAirdropDisXY = 50, maxAirdropDisNegativeZ = 35, maxAirdropDisRadius = 64;
    PoisonCircleTipView poisonCircleTipView;

    FIELDS(MiniMapView, sceneMiniMapInfo, MiniMapImage, openMapButton, closeMapButton, mapRootRect, mapOpenedParentRoot,
           mapClosedParentRoot, mapOpenedRoot, mapClosedRoot, airDropNode, zeroPointTrans, teammatePosTips,
           MiniMapPlayerIcon, poisonCircleEffectTip, maxAirdropDisXY, maxAirdropDisNegativeZ, maxAirdropDisRadius,
           poisonCircleTipView)
};

/// An air drop marker.
class AirDropView final : public Component {
public:
    Ref<Image> countdownImg;
    /// Appearance of the marker: state 0 while the air drop is falling, state 1 once it has landed.
    Ref<TagStateOperation> stateOperation;

    FIELDS(AirDropView, countdownImg, stateOperation)
};

}  // namespace Quillory
