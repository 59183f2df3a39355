#pragma once

#include <memory>

#include "ui/hud/models/PlayerDataModel.h"
#include "ui/hud/models/ScoreModel.h"
#include "ui/hud/models/TimeInfoModel.h"
#include "ui/hud/models/WeaponModel.h"

namespace Quillory {

/// Data shared by the battle windows.
struct HudModels {
    std::shared_ptr<TimeInfoModel> time;
    std::shared_ptr<ScoreModel> score;
    std::shared_ptr<PlayerDataModel> players;
    std::shared_ptr<WeaponModel> weapon;

    explicit operator bool() const { return players != nullptr; }
};

}  // namespace Quillory
