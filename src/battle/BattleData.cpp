#include "assets/Assets.h"
#include "battle/GameCoreUtil.h"
#include "battle/match/BattleEmojiDataConfig.h"
#include "battle/match/SelectAreaInfo.h"
#include "core/strings/ParseNumber.h"
#include "engine/base/Format.h"
#include "engine/base/Runtime.h"
#include "protocol/tables/ProfileManager.h"

namespace Quillory::GameCoreUtil {

namespace {

/// What was loaded for a battle and stays.
struct LoadedData {
    /// Of `areaScene`; none when that has none.
    const SelectAreaInfo* area = nullptr;
    std::string areaPath;
    const BattleEmojiDataConfig* emojis = nullptr;
    std::map<int32_t, int32_t> passiveReleatedIds;
};

LoadedData& Loaded() {
    return Runtime::State<LoadedData>();
}

}  // namespace

const SelectAreaInfo* GetSelectAreaInfo() {
    LoadedData& loaded = Loaded();
    const std::string path = Format("MapInfos/{0}_selectArea", GetCurrentSceneName());
    if (path != loaded.areaPath) {
        if (loaded.area) Assets::Release(loaded.areaPath);
        loaded.areaPath = path;
        loaded.area = Assets::Load<SelectAreaInfo>(path);
    }
    return loaded.area;
}

int32_t battleRoyaleLandActionId() {
    return Loaded().area ? Loaded().area->landActionId : 0;
}

const BattleEmojiDataConfig* GetBattleEmojiConfigInfo() {
    auto& emojis = Loaded().emojis;
    if (!emojis) emojis = Assets::Load<BattleEmojiDataConfig>("Data/battleEmoji");
    return emojis;
}

int32_t GetPassiveReleatedId(int32_t passiveId) {
    auto& ids = Loaded().passiveReleatedIds;
    if (ids.empty()) {
        // "12|30": skill 12 leads to this row. The first row of a skill counts.
    }
    const auto found = ids.find(passiveId);
    return found == ids.end() ? 0 : found->second;
}

}  // namespace Quillory::GameCoreUtil
