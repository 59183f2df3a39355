#pragma once

#include "battle/match/loading/ActionPreload.h"
#include "core/managers/Singleton.h"
#include "engine/scene/Routine.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class GameEntity;
struct ActorLoadInfo;
struct TreeElement;

/// Fills the pools of a battle while it loads, so that the fight makes nothing new. Each step is a routine; one that
/// fails is logged and ends as usual.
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

    /// These three are no part of a usual battle's loading.
    Routine LoadMapItem(std::string scene);
    /// Loads resources for the scripts. The caller releases the paths.
    Routine LoadResourcesToLua(std::vector<std::string> resPaths);
    static void ResPathsRepeatCheck(const std::vector<std::string>& resPaths);

    /// Sets the most copies of one action that are made ready. That also ends circles of actions that start each other.
    void SetActorLoadMax(int32_t nCount) { mLoadActorIdMax = nCount; }
    /// Makes so many copies of the action ready, with all that its tasks ask for.
    void ParseAction(int32_t actionId, int32_t loadCount, BulletCounts* bulletMap = nullptr);
    /// Loads what a skill's buffs show. Each text holds ids of buffs, with "|" between them.
    void LoadSkillBuffResources(const PbProtocol::SkillInfosData& skillInfo,
                                const std::vector<std::string>& skillBuffList);
    void _preloadBulletResource(int32_t bulletId, int32_t loadCount);

    template <class Key, class Count>
    static void CollectMaxCountMap(const Key& key, const Count& count, std::map<Key, Count>& map) {
        Count& most = map.try_emplace(key, count).first->second;
        most = std::max(most, count);
    }

private:
    void ParseActions(std::vector<WantedAction> wanted);
    /// Makes one action ready, and gives the actions that it leads to.
    std::vector<WantedAction> ParseOneAction(WantedAction action);
    static void LoadActionResource(const TreeElement& element, ActionPreload& load);
    void LoadSkill(int32_t skillId, const std::map<int32_t, int32_t>& actions);
    void LoadActor(const ActorLoadInfo& actor);

    void PreloadPVELevel();
    /// Fills the pools with monsters: how many there are at once, by their rows.
    void PreloadMonsters(const GameEntity& scene, const std::map<int32_t, int32_t>& monsters);
    void PreloadPVEActor(const PbProtocol::ActorInfosData& row, int32_t count);
    void PreloadMonsterTree(int32_t root, int32_t count);
    void _preloadPVESkillResources(int32_t pveId);

    /// How many copies of each action were made ready for this battle.
    std::map<int32_t, int32_t> mLoadActorIdList;
    int32_t mLoadActorIdMax = 10;
};

}  // namespace Quillory
