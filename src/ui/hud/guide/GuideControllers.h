#pragma once

#include <memory>

#include "ui/hud/common/UIController.h"
#include "ui/hud/guide/IngameGuideView.h"

namespace Quillory {

class PlayerDataModel;
struct TimeInfoModel;

using GuidePart = UIController<IngameGuideView>;

// The parts of the tutorial's window that nobody needs to know more of.
std::unique_ptr<GuidePart> MakeGuideKillRecordController(std::shared_ptr<PlayerDataModel> players);
std::unique_ptr<GuidePart> MakeGuideDirTipsController();
std::unique_ptr<GuidePart> MakeGuideDropEntityController(std::shared_ptr<PlayerDataModel> players,
                                                         std::shared_ptr<TimeInfoModel> clock);
std::unique_ptr<GuidePart> MakeGuideBloodController();
std::unique_ptr<GuidePart> MakeGuideShootController();

}  // namespace Quillory
