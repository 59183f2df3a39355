#include "testserver/Mode.h"

#include "protocol/messages/Enums.h"
#include "protocol/profile/TableValues.h"
#include "testserver/Room.h"

namespace Quillory::TestServing {

static std::map<int32_t, Mode::Maker>& ModeMakers() {
    static std::map<int32_t, Mode::Maker> makers;
    return makers;
}

bool Mode::Register(int32_t type, Maker make) {
    return ModeMakers().emplace(type, make).second;
}

std::unique_ptr<Mode> Mode::Make(int32_t type, Room& room) {
    const auto found = ModeMakers().find(type);
    return found == ModeMakers().end() ? std::make_unique<Mode>(room) : found->second(room);
}

std::optional<int64_t> Mode::ReviveDelay(const Actor&) {
    for (const int32_t id : ValuesOf(mRoom.modeRow.game_rules)) {
        const auto* rule = Tables().GetGameRuleInfoDataByID(id);
        if (rule && rule->rule_emum_id == PbProtocol::EGRT_Revive) return int64_t{rule->param2} * 1000;
    }
    return 5000;
}

}  // namespace Quillory::TestServing
