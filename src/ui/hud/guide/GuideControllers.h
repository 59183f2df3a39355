#pragma once

#include <memory>

#include "ui/hud/common/UIController.h"
#include "ui/hud/guide/IngameGuideView.h"

namespace Quillory {

class PlayerDataModel;
struct TimeInfoModel;

using GuideControllerBase = UIController<IngameGuideView>;

// Factories for controllers of the tutorial window. The controller classes are private to their source files.
std::unique_ptr<GuideControllerBase> MakeGuideKillRecordController(std::shared_ptr<PlayerDataModel> players);
std::unique_ptr<GuideControllerBase> MakeGuideDirTipsController();
std::unique_ptr<GuideControllerBase> MakeGuideDropEntityController(std::shared_ptr<PlayerDataModel> players,
                                                                   std::shared_ptr<TimeInfoModel> clock);
std::unique_ptr<GuideControllerBase> MakeGuideBloodController();
std::unique_ptr<GuideControllerBase> MakeGuideShootController();

}  // namespace Quillory
