#pragma once

#include <memory>

#include "ui/hud/common/UIController.h"
#include "ui/hud/guide/IngameGuideView.h"

namespace Quillory {

class PlayerDataModel;
struct TimeInfoModel;

using GuidePart = UIController<IngameGuideView>;

// Factories for controllers of the tutorial window. The controller classes are private to their source files.
std::unique_ptr<GuidePart> MakeGuideKillRecordController(std::shared_ptr<PlayerDataModel> players);
std::unique_ptr<GuidePart> MakeGuideDirTipsController();
std::unique_ptr<GuidePart> MakeGuideDropEntityController(std::shared_ptr<PlayerDataModel> players,
                                                         std::shared_ptr<TimeInfoModel> clock);
std::unique_ptr<GuidePart> MakeGuideBloodController();
std::unique_ptr<GuidePart> MakeGuideShootController();

}  // namespace Quillory
