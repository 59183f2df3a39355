#pragma once

#include "engine/ui/RectTransform.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/widgets/Button.h"
#include "ui/framework/states/TagStateOperation.h"
#include "ui/hud/common/HudText.h"

namespace Quillory {

/// The picture of one scene on the map.
struct SceneMiniMapInfo {
    int32_t mapSceneTbId = 0;
    std::string mapImagePath;
    /// Sizes of the map, which are notes for the author.
    float openedSize = 0, closedSize = 0;
    /// Units of the map in a metre.
    float mapImageSize = 0;
    /// Where the world's origin lies on the map, in its units.
    Vector2 zeroPointPos;

    FIELDS(SceneMiniMapInfo, mapSceneTbId, mapImagePath, openedSize, closedSize, mapImageSize, zeroPointPos)
};

/// What tells the player how he stands to the circles.
struct PoisonCircleTipView {
    /// A line from the middle of the safe zone to the player.
    Ref<RectTransform> walkDirTip;
    /// The bar that grows as the circle shrinks, and its sizes at both ends.
    Ref<RectTransform> progressBarMaskRect;
    Vector2 maskRectMin, maskRectMax;
    /// The player's marker, which runs from the poison's edge, left, to that of the safe zone.
    Ref<RectTransform> localPosRect;
    Vector3 localPosLeft, localPosRight;

    FIELDS(PoisonCircleTipView, walkDirTip, progressBarMaskRect, maskRectMin, maskRectMax, localPosRect, localPosLeft,
           localPosRight)
};

struct MiniMapView {
    /// The maps of the scenes. The first serves all scenes that have none.
    std::vector<SceneMiniMapInfo> sceneMiniMapInfo;
    /// The picture of the map. Its material draws the circles.
    Ref<Image> MiniMapImage;
    Ref<Button> openMapButton, closeMapButton;
    /// All that is on the map, and where it hangs in either state.
    Ref<RectTransform> mapRootRect, mapOpenedParentRoot, mapClosedParentRoot;
    Ref<SceneObject> mapOpenedRoot, mapClosedRoot;
    Ref<RectTransform> airDropNode, zeroPointTrans;
    std::vector<Ref<RectTransform>> teammatePosTips;
    Ref<RectTransform> MiniMapPlayerIcon;
    /// Shown while the player stands in the poison.
    Ref<RectTransform> poisonCircleEffectTip;
    HudText PoisonTipTime;
    /// Metres from the player within which the closed map keeps an air drop: sideways and up, down, and in all.
    float maxAirdropDisXY = 50, maxAirdropDisNegativeZ = 35, maxAirdropDisRadius = 64;
    PoisonCircleTipView poisonCircleTipView;

    FIELDS(MiniMapView, sceneMiniMapInfo, MiniMapImage, openMapButton, closeMapButton, mapRootRect, mapOpenedParentRoot,
           mapClosedParentRoot, mapOpenedRoot, mapClosedRoot, airDropNode, zeroPointTrans, teammatePosTips,
           MiniMapPlayerIcon, poisonCircleEffectTip, maxAirdropDisXY, maxAirdropDisNegativeZ, maxAirdropDisRadius,
           poisonCircleTipView)
};

/// The marker of an air drop.
class AirDropView final : public Component {
public:
    Ref<Image> countdownImg;
    /// The marker's look: 0 while the drop is on its way, 1 once it has landed.
    Ref<TagStateOperation> stateOperation;

    FIELDS(AirDropView, countdownImg, stateOperation)
};

}  // namespace Quillory
