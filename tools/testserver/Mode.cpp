#include "testserver/Mode.h"

#include "protocol/messages/Enums.h"
#include "protocol/profile/TableValues.h"
#include "testserver/Room.h"

namespace Quillory::TestServing {

/// The functions that create game modes. The key is the type of the mode and the rule, as passed to `Mode::Register`.
static std::map<std::pair<int32_t, int32_t>, Mode::Factory>& ModeFactories() {
    static std::map<std::pair<int32_t, int32_t>, Mode::Factory> factories;
    return factories;
}

bool Mode::Register(int32_t type, Factory make, int32_t rule) {
    return ModeFactories().emplace(std::pair(type, rule), make).second;
}

std::unique_ptr<Mode> Mode::Make(int32_t type, Room& room) {
    for (const int32_t id : ValuesOf(room.modeRow.game_rules)) {
        const auto* rule = Tables().GetGameRuleInfoDataByID(id);
        if (rule && ModeFactories().contains({type, rule->rule_emum_id}))
            return ModeFactories().at({type, rule->rule_emum_id})(room);
    }
    const auto found = ModeFactories().find({type, 0});
    return found == ModeFactories().end() ? std::make_unique<Mode>(room) : found->second(room);
}

std::optional<int64_t> Mode::ReviveDelay(const Actor&) {
    for (const int32_t id : ValuesOf(mRoom.modeRow.game_rules)) {
        const auto* rule = Tables().GetGameRuleInfoDataByID(id);
        if (rule && rule->rule_emum_id == PbProtocol::EGRT_Revive) return int64_t{rule->param2} * 1000;
    }
    return 5000;
}

}  // namespace Quillory::TestServing
