#pragma once

#include "engine/text/Label.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/layout/GridLayout.h"
#include "ui/framework/states/TagStateOperation.h"
#include "ui/hud/common/IUIView.h"

namespace Quillory {

/// A teammate's row in the list, and their marker on the map.
struct TeamPlayerView {
    Ref<SceneObject> Gobj_teamer, teamerMapIcon;
    Ref<Label> txt_name;
    /// Button for following the teammate. `tagOper_followBtn` switches the button to state 1 while the local player
    /// follows them.
    Ref<SceneObject> btn_follow;
    Ref<TagStateOperation> tagOper_followBtn;
    /// If the teammate follows another player, shows the number of that player's row. `tagOper_followStatus` is in
    /// state 0 for row 1, in state 1 for row 2, and so on.
    Ref<SceneObject> Gobj_followStatus;
    Ref<TagStateOperation> tagOper_followStatus;
    Ref<Label> txt_followIndex;

    FIELDS(TeamPlayerView, Gobj_teamer, teamerMapIcon, txt_name, btn_follow, tagOper_followBtn, Gobj_followStatus,
           tagOper_followStatus, txt_followIndex)
};

/// The map cell of a region where players can land.
class SelectRegionView final : public Component {
public:
    Ref<SceneObject> btn_select;
    /// Shows how many other teams have chosen the region. The number of the state is the number of teams; state 3 means
    /// three or more. If the player's own team has also chosen the region, state 2 means two or more.
    Ref<TagStateOperation> tagOper_PointStatus;
    /// Warns that the region is crowded.
    Ref<SceneObject> gobj_PointImg;
    Ref<Transform> trans_TeamerGroup;

    FIELDS(SelectRegionView, btn_select, tagOper_PointStatus, gobj_PointImg, trans_TeamerGroup)
};

class IngamePointSelectView final : public Component, public IUIView {
public:
    /// Appearance of the title: state 0 while players can choose a region, state 1 once the choice is final.
    Ref<TagStateOperation> tagOper_title;
    Ref<Label> txt_countDown;
    std::vector<TeamPlayerView> teamPlayerViews;
    Ref<RectTransform> rTras_selectMapRegion;
    Ref<Transform> PointSelectGroup;
    Ref<GridLayout> grid_pointGroup;
    /// Scale of the map, in UI units per metre.
    float mapRatio = 1.83f;
    std::string pointCellPath;
    std::vector<Ref<SelectRegionView>> selectRegionViews;

    FIELDS(IngamePointSelectView, tagOper_title, txt_countDown, teamPlayerViews, rTras_selectMapRegion,
           PointSelectGroup, grid_pointGroup, mapRatio, pointCellPath)

    void CreateView(SceneObject&) override {}
    /// Finds the region cells. Must be called after creating them.
    void FindRegions() {
        if (!PointSelectGroup) return;
        for (SelectRegionView* cell : PointSelectGroup->Object().GetComponentsInChildren<SelectRegionView>())
            selectRegionViews.emplace_back(cell);
    }
    void DestroyView() override { selectRegionViews.clear(); }
};

}  // namespace Quillory
