#include <set>

#include "actions/config/ActionConfigManager.h"
#include "actions/runner/ActionV2CachePool.h"
#include "actions/tree/TreeOwner.h"
#include "assets/pools/AssetPoolManager.h"
#include "assets/pools/PoolHandle.h"
#include "battle/BattleHelpers.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/match/loading/LoadBatlleResouce.h"
#include "core/strings/ParseNumber.h"
#include "engine/base/Debug.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/messages/TablesQToW.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {

// The part of `LoadBatlleResouce` that preloads actions.

namespace {

/// If an action summons copies of its caster, adds their number to the count of each actor whose skill runs the action.
void CountCopiesOfCasters(int32_t actionId, int32_t copies) {
    SceneInfoComponent* scene = GetSceneInfo();
    if (!scene || !scene->_skillActorIdList.contains(actionId)) return;
    for (const int32_t index : scene->_skillActorIdList[actionId]) {
        if (index >= 0 && index < std::ssize(scene->_actorList)) scene->_actorList[index].count += copies;
    }
}

/// Logs an error and returns null if the object has no tree.
const TreeNode* RootOfAction(const PooledObject& object, const ActionEditorData& action) {
    auto* owner = object ? object->GetComponent<TreeOwner>() : nullptr;
    if (owner && !owner->Tree().GetRootNodes().empty()) return owner->Tree().GetRootNodes().front();
    const char* missing = !object ? "Load" : !owner ? "treeOwner" : "behaviour";
    Debug::LogError("ActionObj {0} Error!  actionId: {1} Name: {2}", missing, action.actionId, action.actionName);
    return nullptr;
}

}  // namespace

void LoadBatlleResouce::ParseAction(int32_t actionId, int32_t loadCount, BulletCounts* bulletMap) {
    ParseActions({{actionId, loadCount, bulletMap}});
}

void LoadBatlleResouce::ParseActions(std::vector<ActionToPreload> actions) {
    // Search depth-first, but without recursion, which could overflow the stack: actions that start each other are
    // visited until each has reached its limit.
    std::ranges::reverse(actions);
    while (!actions.empty()) {
        const ActionToPreload next = actions.back();
        actions.pop_back();
        const std::vector<ActionToPreload> more = PreloadOneAction(next);
        actions.insert(actions.end(), more.rbegin(), more.rend());
    }
}

std::vector<ActionToPreload> LoadBatlleResouce::PreloadOneAction(ActionToPreload action) {
    const bool isNoAction = action.actionId == 0;
    if (isNoAction) return {};

    // Don't exceed the limit of copies for this action. Actions can start each other, and would be preloaded forever.
    int32_t& loadedCopies = mLoadedCopies[action.actionId];
    action.count = std::max(std::min(action.count, mMaxCopiesPerAction - loadedCopies), 0);
    loadedCopies += action.count;
    if (action.count == 0) return {};
    const ActionDataConfig* config = ActionConfigManager::sharedInstance().FindActionDataConfig(action.actionId);
    if (!config) return {};

    // Ask the tasks in the action's tree which resources they need.
    ActionPreload load(action);
    {
        // The object is only needed to read its tree. It returns to its pool at the end of this block.
        const PooledObject object(config->actionPath);
        const TreeNode* root = RootOfAction(object, config->actionEditorData);
        if (!root) return {};
        const std::unique_ptr<TreeElement> tree = BehaviourTree::GetTreeNoddeElementNoConnect(*root);
        LoadActionResource(*tree, load);
    }

    // `LoadActor` creates the copies of casters when all skills have been counted.
    CountCopiesOfCasters(action.actionId, load.mCasterCopies);
    // Create the action's own tree objects.
    ActionV2CachePool::Instance().ParaseAction(*config, action.count);
    return std::move(load.mRequests);
}

void LoadBatlleResouce::LoadActionResource(const TreeElement& element, ActionPreload& load) {
    for (const auto& task : element.selfConnects) {
        if (const auto* preloading = dynamic_cast<const IPreloadable*>(task->reference)) preloading->Preload(load);
        // Intended: if the task adds a buff that doesn't exist, nothing else of this node and its children is
        // preloaded. It is created when it is first used.
        const bool isBuffMissing = load.mSkipRest;
        load.mSkipRest = false;
        if (isBuffMissing) return;
    }
    for (const auto& child : element.children) LoadActionResource(*child, load);
}

void LoadBatlleResouce::LoadSkillBuffResources(const PbProtocol::SkillInfosData& skillInfo,
                                               const std::vector<std::string>& skillBuffList) {
    // Each buff is only preloaded once, and 0 stands for no buff.
    std::set<int32_t> seen = {0};
    for (const std::string& text : skillBuffList) {
        for (const std::string& field : SplitText(text, "|")) {
            const auto id = ParseInteger<int32_t>(field);
            if (!id) Debug::LogError("Skill {0}: the buff \"{1}\" isn't a number", skillInfo.tblId, field);
            const bool isNew = id && seen.insert(*id).second;
            const auto* buff = isNew ? Tables().GetBuffInfosDataByID(*id) : nullptr;
            if (!buff) continue;
            for (const int32_t action : ValuesOf(buff->buffAction)) ParseAction(action, skillInfo.pre_load_count);
        }
    }
}

void LoadBatlleResouce::_preloadBulletResource(int32_t bulletId, int32_t loadCount) {
    ActionPreload load({});
    load.Bullet(bulletId, loadCount);
    ParseActions(std::move(load.mRequests));
}

}  // namespace Quillory
