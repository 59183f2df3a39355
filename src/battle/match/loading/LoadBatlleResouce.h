#pragma once

#include "battle/match/loading/ActionPreload.h"
#include "core/managers/Singleton.h"
#include "engine/scene/Routine.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class GameEntity;
struct ActorLoadInfo;
struct TreeElement;

/// Fills the asset pools while a battle is loading, so that nothing has to be created during the match. Each step is a
/// routine. If a step fails, the error is logged and the next step still runs.
class LoadBatlleResouce final : public Singleton<LoadBatlleResouce> {
public:
    Routine LoadMapCollider();
    Routine LoadUI();
    Routine LoadSkillResources();
    Routine LoadWeaponActionResources();
    Routine LoadBullet();
    Routine LoadAssetPool();
    Routine LoadActionPool();
    Routine LoadBehaviourTreePool();
    Routine LoadPVEData();

    // The next three functions aren't part of the normal loading of a battle: the game never calls them.
    /// Loads the data of a map that is divided into cells (see `MapManager`), and the objects that its cells need.
    Routine LoadMapItem(std::string scene);
    /// Loads the assets at these paths for the scripts. The caller has to call `Assets::Release` for each path.
    Routine LoadResourcesToLua(std::vector<std::string> resPaths);
    static void ResPathsRepeatCheck(const std::vector<std::string>& resPaths);

    /// Sets the maximum number of copies to preload for each action. Without a limit, actions that start each other
    /// would be preloaded forever.
    void SetActorLoadMax(int32_t nCount) { mMaxCopiesPerAction = nCount; }
    /// Preloads `loadCount` copies of the action, and everything that its tasks request.
    void ParseAction(int32_t actionId, int32_t loadCount, BulletCounts* bulletMap = nullptr);
    /// Preloads the actions of a skill's buffs. Each string contains buff IDs, separated by "|".
    void LoadSkillBuffResources(const PbProtocol::SkillInfosData& skillInfo,
                                const std::vector<std::string>& skillBuffList);
    void _preloadBulletResource(int32_t bulletId, int32_t loadCount);

    template <class Key, class Count>
    static void CollectMaxCountMap(const Key& key, const Count& count, std::map<Key, Count>& map) {
        Count& maxCount = map.try_emplace(key, count).first->second;
        maxCount = std::max(maxCount, count);
    }

private:
    void ParseActions(std::vector<ActionToPreload> actions);
    /// Preloads one action and everything that its tasks need, except other actions. Returns these.
    std::vector<ActionToPreload> PreloadOneAction(ActionToPreload action);
    static void LoadActionResource(const TreeElement& element, ActionPreload& load);
    /// Preloads a skill. `actions` contains the IDs of its actions, and the number of copies to preload of each.
    void LoadSkill(int32_t skillId, const std::map<int32_t, int32_t>& actions);
    void LoadActor(const ActorLoadInfo& actor);

    void PreloadPVELevel();
    /// Fills the pools with monsters. For each ID in the table ActorInfos, `monsters` contains the number of monsters
    /// that may exist at the same time.
    void PreloadMonsters(const GameEntity& scene, const std::map<int32_t, int32_t>& monsters);
    void PreloadPVEActor(const PbProtocol::ActorInfosData& row, int32_t count);
    void PreloadMonsterTree(int32_t root, int32_t count);
    void _preloadPVESkillResources(int32_t pveId);

    /// For each action ID, the number of copies of this action that have been preloaded for the battle.
    std::map<int32_t, int32_t> mLoadedCopies;
    int32_t mMaxCopiesPerAction = 10;
};

}  // namespace Quillory
