#include "actions/tree/BasicNodes.h"
#include "actions/tree/BehaviourTree.h"
#include "actions/tree/CreationUtility.h"
#include "assets/pools/AssetPoolManager.h"
#include "battle/BattleWorld.h"
#include "battle/GameValues.h"
#include "battle/PVE2GamePlayConstant.h"
#include "battle/actors/model/ActorModels.h"
#include "battle/actors/ragdoll/PVE2SceneRagdollPoolComponent.h"
#include "battle/crowd/ZivIdarIviduve.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/match/loading/LoadBatlleResouce.h"
#include "battle/pve/ActorBornEffectComponent.h"
#include "battle/pve/PVE2MonsterDataComponent.h"
#include "battle/pve/orbs/CollectableItemManager.h"
#include "battle/weapons/bullets/BulletPool.h"
#include "battle/weapons/camera/GyroAnimationController.h"
#include "core/log/LogManager.h"
#include "core/strings/ParseNumber.h"
#include "core/strings/StringFunctions.h"
#include "engine/base/Debug.h"
#include "engine/scene/SceneObject.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/messages/TablesQToW.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {

using namespace PbProtocol;

namespace {

/// Number of objects to preload, by monster ID, action ID or amount of experience, for example. This is the maximum
/// that a single wave of monsters needs.
using WaveCounts = std::map<int32_t, int32_t>;

struct LevelNeeds {
    WaveCounts monsters, experience;
    int32_t bosses = 0;
};

void ReserveForLevel(const std::string& path, int32_t count) {
    if (!path.empty()) need(AssetPoolManager::Instance(), "pools").Reserve(AssetPool::GameObject, path, count);
}

/// Returns the number before the first "|". Logs an error if there is none.
std::optional<int32_t> LeadingNumber(std::string_view text, const PVE2MonsterWaveData& wave) {
    const auto number = ParseInteger<int32_t>(text.substr(0, text.find('|')));
    if (!number) Debug::LogError("PVE2MonsterWave {0}: \"{1}\" doesn't start with a number", wave.tblId, text);
    return number;
}

enum class MonsterKind { Normal, Elite, Boss };

/// Returns what the wave consists of, which its `resId` determines. The ranges are, in ascending order: normal
/// monsters, elites, bosses, and normal monsters in formation.
MonsterKind KindOf(const PVE2MonsterWaveData& wave) {
    using Pve = PVE2GamePlayConstant;
    const bool isNormal = wave.resId <= Pve::MonsterNormalSpawnIdEnd || wave.resId >= Pve::MonsterBoidSpawnIdStart;
    if (isNormal) return MonsterKind::Normal;
    return wave.resId > Pve::EliteMonsterSpawnIdEnd ? MonsterKind::Boss : MonsterKind::Elite;
}

const std::vector<int32_t>& MonstersOfLevel(const SceneInfoComponent& room, MonsterKind kind) {
    switch (kind) {
        case MonsterKind::Boss: return room.CurrentLevelBossIdList;
        case MonsterKind::Elite: return room.CurrentLevelEliteIdList;
        default: return room.CurrentLevelMonsterIdList;
    }
}

/// Adds one kind of monster of a wave. `index` is its index in the level's list of bosses, elites or normal monsters.
void CollectMonster(const GameEntity& scene, const PVE2MonsterWaveData& wave, int32_t index, LevelNeeds& needs) {
    const SceneInfoComponent& room = *scene.sceneInfo();
    const bool isBoss = KindOf(wave) == MonsterKind::Boss;
    const std::vector<int32_t>& ids = MonstersOfLevel(room, KindOf(wave));

    // An index that is too high for the list of normal monsters means the first monster, even for elites and bosses.
    if (index >= std::ssize(room.CurrentLevelMonsterIdList)) index = 0;
    if (isBoss && index >= std::ssize(ids)) {
        Debug::LogError("BOSS配置数量不匹配，刷怪表索引{0}，关卡表只有{1}个 , PveId = {2} , tblId = {3} ", index,
                        ids.size(), room.CurPveId(), wave.tblId);
        index = 0;
    }
    if (index < 0 || index >= std::ssize(ids))
        return Debug::LogError("PVE2MonsterWave {0}: level {1} has no monster {2} of its kind", wave.tblId,
                               room.CurPveId(), index);

    if (isBoss) {
        ++needs.bosses;
        // The boss's cutscene starts at this time.
        if (auto* cutscenes = scene.actorBornEffectComponent())
            cutscenes->SetBossBornLogicTime(index, wave.startTimeInSeconds);
    }
    LoadBatlleResouce::CollectMaxCountMap(ids[index], wave.minimumMonsterCount, needs.monsters);
}

/// `level` is the level's table row, or null if it's missing.
void LogMissingWaves(int32_t pveId, const PveInfoData* level) {
    const bool hasText = level && !ValuesOf(level->monsterId).empty();
    LogManager::Log(Format("monster id config is error , len = {0}",
                           hasText ? SplitFields(ValuesOf(level->monsterId).front(), '|').size() : 0));
    Debug::LogError("PveInfo {0} doesn't list any waves", pveId);
}

/// Returns what the waves of the current level need. Logs errors if the level's tables don't fit together.
LevelNeeds CollectWaves(const GameEntity& scene) {
    const SceneInfoComponent& room = *scene.sceneInfo();
    const auto* level = Tables().GetPveInfoDataByID(room.CurPveId());
    const auto range = level ? PVE2MonsterDataComponent::WaveRangeOf(*level) : std::nullopt;
    if (!range) {
        LogMissingWaves(room.CurPveId(), level);
        return {};
    }

    LevelNeeds needs;
    for (const PVE2MonsterWaveData& wave : Tables().GetPVE2MonsterWaveInfos()) {
        if (wave.tblId < range->first || wave.tblId > range->second) continue;
        for (const std::string& text : ValuesOf(wave.monsterSpawnConfig)) {
            // Each string has the form "index of the monster|seconds|weight".
            if (const auto index = LeadingNumber(text, wave)) CollectMonster(scene, wave, *index, needs);
        }
        // Each monster can drop an orb, whose model depends on the amount of experience.
        if (const auto amount = LeadingNumber(wave.monsterExp, wave))
            LoadBatlleResouce::CollectMaxCountMap(*amount, wave.minimumMonsterCount, needs.experience);
    }
    if (needs.bosses != std::ssize(room.CurrentLevelBossIdList)) {
        Debug::LogError("BOSS配置数量不匹配，刷怪表只有{0}个，关卡表有{1}个 , PveId = {2} , ResId {3}-{4}",
                        needs.bosses, room.CurrentLevelBossIdList.size(), room.CurPveId(), range->first, range->second);
    }
    return needs;
}

void ReserveArmedAnimator(const ActorInfosData& row, int32_t count) {
    const auto skins = ValuesOf(row.default_weaponskin);
    const auto* skin = skins.empty() ? nullptr : Tables().GetWeaponSkinDataByID(skins.front());
    if (skin) ReserveForLevel(acPath + row.avatarId + "_" + skin->ac_path, count);
    else Debug::LogError("ActorInfos {0} has no row of its default_weaponskin", row.tblId);
}

void ReserveOrbs(const WaveCounts& experience) {
    const auto* items = CollectableItemManager::Instance();
    if (!items) return;
    for (const auto& [amount, count] : experience) {
        if (const auto* orb = Tables().GetActorInfosDataByID(items->GetDynamicDropItemId(amount)))
            ReserveForLevel(orb->renderModel_path, count);
    }
}

/// Returns the skills in the game config, such as "101,102".
std::vector<int32_t> DefaultSkills() {
    const auto* row = Tables().GetPVE2GameConfigDataByName("pve_default_skill_weapon");
    if (!row || row->valueStr.empty()) return {};
    std::vector<int32_t> skills;
    for (const std::string_view text : SplitFields(row->valueStr, ',')) {
        if (const auto id = ParseInteger<int32_t>(text)) skills.push_back(*id);
        else Debug::LogError("pve_default_skill_weapon: \"{0}\" isn't a number", text);
    }
    return skills;
}

/// Adds the skills that are unlocked by this level or an earlier one.
void AddUnlockedSkills(int32_t pveId, std::vector<int32_t>& skills) {
    for (const PveInfoData& level : Tables().GetPveInfoInfos()) {
        if (level.tblId < 1 || level.tblId > pveId) continue;
        for (const int32_t id : ValuesOf(level.pve_unlock_skill_array)) {
            if (id > 0 && std::ranges::count(skills, id) == 0) skills.push_back(id);
        }
    }
}

/// Adds the skills that the given ones evolve into: the last number of texts such as "1|550011|3001".
void AddEvolvedSkills(std::vector<int32_t>& skills) {
    // Iterate over a copy, because the loop adds skills.
    for (const int32_t id : std::vector(skills)) {
        const auto* row = Tables().GetPassiveSkillInfosDataByID(id);
        if (!row) continue;
        const auto parts = SplitFields(row->surviorSkillId, '|');
        const int32_t evolved = parts.size() == 3 ? ParseInteger<int32_t>(parts[2]).value_or(0) : 0;
        if (evolved > 0) skills.push_back(evolved);
    }
}

/// Returns the skills that are available in this level.
std::vector<int32_t> SkillsUpToLevel(int32_t pveId) {
    std::vector<int32_t> skills = DefaultSkills();
    AddUnlockedSkills(pveId, skills);
    AddEvolvedSkills(skills);
    return skills;
}

}  // namespace

// Preloads everything that the current level of the monster mode needs: monsters, the items that they drop, and skills.
void LoadBatlleResouce::PreloadPVELevel() {
    GameEntity& scene = need(SceneEntity(), "scene entity");
    const SceneInfoComponent& room = *scene.sceneInfo();
    // Read which bosses have a cutscene. `CollectWaves` adds the times at which the bosses appear.
    if (auto* cutscenes = scene.AddComponent<ActorBornEffectComponent>())
        cutscenes->InitLevelCutsceneConfig(room.CurPveId());
    const LevelNeeds needs = CollectWaves(scene);
    constexpr int32_t kRagdolls = 30;
    scene.sceneRagdollPoolComponent()->InitPhysxSimPool(kRagdolls);
    PreloadMonsters(scene, needs.monsters);
    ReserveOrbs(needs.experience);
    // Items that monsters drop.
    for (const int32_t id : room.CurrentLevelSceneItemIdList) {
        const auto* item = Tables().GetItemInfosDataByID(id);
        if (const auto* row = item ? Tables().GetActorInfosDataByID(item->item_id) : nullptr)
            PreloadPVEActor(*row, room.CurrentLevelMaxSceneItemCount);
    }
    _preloadPVESkillResources(room.CurPveId());
    // Prepare the path finder of the monsters.
    ZivIdarIviduve::Get().Init();
    // In this mode, tilting the device doesn't pan the camera.
    if (auto* pan = SceneObject::FindObjectOfType<GyroAnimationController>()) pan->SetEnabled(false);
}

void LoadBatlleResouce::PreloadMonsters(const GameEntity& scene, const std::map<int32_t, int32_t>& monsters) {
    // Several monsters may use the same model, action or tree. Reserve as many copies as the largest group needs.
    std::map<std::string, int32_t> models;
    WaveCounts actions, trees;
    int32_t maxCount = 0;
    for (const auto& [id, count] : monsters) {
        const auto* row = Tables().GetActorInfosDataByID(id);
        if (!row) continue;
        maxCount = std::max(maxCount, count);
        ReserveForLevel(GetModelPathFromActorId(id, /*bLookUpInGamePath=*/false), count);
        for (const std::string& path : {row->renderModel_path, row->model_path})
            CollectMaxCountMap(path, count, models);
        // The monster's action, and the one that it runs when it dies.
        for (const int32_t action : {row->templateId, row->templateId3}) CollectMaxCountMap(action, count, actions);
        if (!row->death_ragdoll_path.empty())
            scene.sceneRagdollPoolComponent()->InitPool(row->death_ragdoll_path,
                                                        PVE2GamePlayConstant::GetMaxRagdollCount());
        const auto* aiRow = row->agentId > 0 ? Tables().GetAIInfosDataByID(row->agentId) : nullptr;
        if (aiRow && aiRow->btroot > 0) CollectMaxCountMap(aiRow->btroot, count, trees);
        if (row->actor_type == EActorType_Elite || row->actor_type == EActorType_Boss)
            ReserveArmedAnimator(*row, count);
    }
    for (const auto& [path, count] : models) ReserveForLevel(path, count);
    scene.monsterDataComponent()->InitMonsterEntityPool(maxCount);
    for (const auto& [action, count] : actions) ParseAction(action, count);
    for (const auto& [root, count] : trees) PreloadMonsterTree(root, count);
}

void LoadBatlleResouce::PreloadPVEActor(const ActorInfosData& row, int32_t count) {
    for (const std::string& path : {row.renderModel_path, row.model_path}) ReserveForLevel(path, count);
    for (const int32_t action : {row.templateId, row.templateId3}) ParseAction(action, count);
}

// Preloads a behaviour tree. If one of its conditions checks a skill, the skill's action is preloaded, too.
void LoadBatlleResouce::PreloadMonsterTree(int32_t root, int32_t count) {
    // Load the tree, and the trees that are nested in it.
    CreationUtility::ReloadBT(root);
    const PoolItem lent = CreationUtility::GetBehaviourTree(root);
    if (!lent) return;
    ActionPreload load({.count = count});
    for (const TreeNode* node : lent.As<BehaviourTree>()->GetAllNodes()) {
        const bool hasCondition = dynamic_cast<const BinarySelector*>(node) != nullptr;
        const auto* condition = hasCondition ? dynamic_cast<const IPreloadable*>(node->GetTask()) : nullptr;
        if (condition) condition->Preload(load);
    }
    CreationUtility::ReleaseBehaviourTree(root, lent);
    ParseActions(std::move(load.mRequests));
}

// Preloads the skills that the player can choose in this level, and all bullets of the monster mode.
void LoadBatlleResouce::_preloadPVESkillResources(int32_t pveId) {
    constexpr int32_t kLastBulletOfOtherModes = 76;
    BulletCounts bullets;
    for (const int32_t id : SkillsUpToLevel(pveId)) {
        // Each skill has a buff with the same ID. The bullets that the buff's action needs are added to `bullets`.
        const auto* buff = Tables().GetBuffInfosDataByID(id);
        if (buff && !ValuesOf(buff->buffAction).empty()) ParseAction(ValuesOf(buff->buffAction).front(), 1, &bullets);
        else Debug::LogWarning("Skill Id {0} not found in BuffInfos", id);
    }
    for (const BulletInfosData& row : Tables().GetBulletInfosInfos()) {
        if (row.tblId > kLastBulletOfOtherModes) bullets.try_emplace(row.tblId, row.preload_count);
    }
    for (const auto& [id, count] : bullets) _preloadBulletResource(id, count);
    InitBulletPool(bullets);
}

}  // namespace Quillory
