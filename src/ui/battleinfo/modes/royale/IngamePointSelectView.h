#pragma once

#include "engine/text/Label.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/layout/GridLayout.h"
#include "ui/framework/states/TagStateOperation.h"
#include "ui/hud/common/IUIView.h"

namespace Quillory {

/// The row of a team mate, and his mark on the map.
struct TeamPlayerView {
    Ref<SceneObject> Gobj_teamer, teamerMapIcon;
    Ref<Label> txt_name;
    /// The button to follow the team mate. Its look is 1 while the local player does so.
    Ref<SceneObject> btn_follow;
    Ref<TagStateOperation> tagOper_followBtn;
    /// Whom the team mate follows himself: a look and the number of that one's row.
    Ref<SceneObject> Gobj_followStatus;
    Ref<TagStateOperation> tagOper_followStatus;
    Ref<Label> txt_followIndex;

    FIELDS(TeamPlayerView, Gobj_teamer, teamerMapIcon, txt_name, btn_follow, tagOper_followBtn, Gobj_followStatus,
           tagOper_followStatus, txt_followIndex)
};

/// The cell of a region in which players may land.
class SelectRegionView final : public Component {
public:
    Ref<SceneObject> btn_select;
    /// The look is the number of other teams in the region, up to 3.
    Ref<TagStateOperation> tagOper_PointStatus;
    /// The sign that warns of a crowd in the region.
    Ref<SceneObject> gobj_PointImg;
    Ref<Transform> trans_TeamerGroup;

    FIELDS(SelectRegionView, btn_select, tagOper_PointStatus, gobj_PointImg, trans_TeamerGroup)
};

class IngamePointSelectView final : public Component, public IUIView {
public:
    /// The title's look: 0 while the players choose, 1 once that is locked.
    Ref<TagStateOperation> tagOper_title;
    Ref<Label> txt_countDown;
    std::vector<TeamPlayerView> teamPlayerViews;
    Ref<RectTransform> rTras_selectMapRegion;
    Ref<Transform> PointSelectGroup;
    Ref<GridLayout> grid_pointGroup;
    /// Units of the screen in a metre.
    float mapRatio = 1.83f;
    std::string pointCellPath;
    std::vector<Ref<SelectRegionView>> selectRegionViews;

    FIELDS(IngamePointSelectView, tagOper_title, txt_countDown, teamPlayerViews, rTras_selectMapRegion,
           PointSelectGroup, grid_pointGroup, mapRatio, pointCellPath)

    void CreateView(SceneObject&) override {}
    /// Finds the cells of the regions; called once they are there.
    void FindRegions() {
        if (!PointSelectGroup) return;
        for (SelectRegionView* cell : PointSelectGroup->Object().GetComponentsInChildren<SelectRegionView>())
            selectRegionViews.emplace_back(cell);
    }
    void DestroyView() override { selectRegionViews.clear(); }
};

}  // namespace Quillory
