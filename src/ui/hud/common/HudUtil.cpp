#include "ui/hud/common/HudUtil.h"

#include "battle/match/MatchTips.h"
#include "engine/time/Time.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/TableValues.h"
#include "ui/framework/localization/LocalizationManager.h"

namespace Quillory {

namespace HudUtil {

std::string ClockText(int32_t seconds) {
    seconds = std::max(seconds, 0);
    return Format("{0}:{1:D2}", seconds / 60, seconds % 60);
}

std::string RankText(int64_t rank) {
    return Format(IngameText(rank == 1 ? "battle_rank_1" : rank == 2 ? "battle_rank_2" : "battle_rank_3"), rank);
}

bool ResetIfElapsed(double& last, double seconds) {
    const double now = Time::RealtimeSinceStartup();
    if (now - last <= seconds) return false;
    last = now;
    return true;
}

int32_t ConfigInt(std::string_view name, int32_t missing) {
    const auto* row = Tables().GetGameConfigDataByName(name);
    return row ? row->valueInt : missing;
}

std::string Localize(const std::string& key, const std::string& file) {
    const auto* texts = Manager::Get<LocalizationManager>();
    return texts ? texts->Get(key, file) : key;
}

}  // namespace HudUtil

}  // namespace Quillory
