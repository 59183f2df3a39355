#include "battle/UtilState.h"

#include "core/managers/Manager.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/ProfileManager.h"

namespace Quillory {

int32_t GetGoldCoinBornActionID() {
    // Read the ID from the config table only once. It's needed often.
    struct GoldCoin {
        int32_t bornActionId = 0;
    };
    int32_t& id = Runtime::State<GoldCoin>().bornActionId;
    if (id != 0) return id;

    auto* profiles = Manager::Get<ProfileManager>();
    if (const auto* row = profiles ? profiles->GetGameConfigDataByName("drop_entity_actionId1") : nullptr)
        id = row->valueInt;
    return id;
}

}  // namespace Quillory
