#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "core/managers/IManager.h"
#include "protocol/messages/Forward.h"
#include "protocol/pool/ProtoFactory.h"

namespace Quillory {

template <class T>
class RecordList;

/// All config tables in the order in which they are loaded. Rows can be found by ID in the `BY_ID` tables.
// clang-format off
#define PROFILE_TABLES(BY_ID, OTHER)                                                                                  \
    BY_ID(EffectLevel) BY_ID(PlayerCardInfos) BY_ID(BuffInfos) BY_ID(PassiveSkillInfos) BY_ID(FootSteepInfos)         \
    BY_ID(PVE2SkillWeaponInfos) BY_ID(BulletInfos) BY_ID(MusicInfo) BY_ID(SkillInfos) BY_ID(SkinInfos)                \
    BY_ID(WeaponInfos) BY_ID(WeaponGrowInfo) BY_ID(StarUpgradeInfos) BY_ID(PveInfo) BY_ID(ActorInfos) BY_ID(AIInfos)  \
    OTHER(EffectType) BY_ID(ItemInfos) BY_ID(PlayerIconColor) OTHER(PVE2GameConfig) BY_ID(UnionStore)                 \
    BY_ID(UnionScoreRule) BY_ID(BulletFunction) BY_ID(RarityColor) BY_ID(SceneInfos) BY_ID(SoundbusInfos)             \
    BY_ID(WeaponSkin) BY_ID(EnterBattleActionPool) OTHER(GameConfig) BY_ID(FaceInfos) BY_ID(GameRuleInfo)             \
    BY_ID(DynamicDrop) BY_ID(GameModeInfos) BY_ID(GuideInfo) BY_ID(Phrase) BY_ID(PlayerIconInfos)                     \
    BY_ID(SceneScoreRule) BY_ID(EnterBattlePool) BY_ID(PVE2MonsterWave) BY_ID(PickUpItemInfos) BY_ID(PVE2WeaponInfos)
// clang-format on

/// Loads the config tables at startup, and finds rows in them. Lookups return null if there is no such row. A table
/// that failed to load has no rows. Pointers to rows stay valid until the game ends.
class ProfileManager final : public IManager {
public:
    ProfileManager();
    /// Loads the tables. Logs an error for each malformed one, but still returns true.
    bool Init() override;
    /// Does nothing, because the tables stay in memory.
    void Terminate() override {}

    /// Returns the whole table. Null if it failed to load.
    template <MessageClass Table>
    const Table* Get() const {
        return static_cast<const Table*>(Get(Table::Schema));
    }

    // Two functions for each `BY_ID` table, for example: `GetSkillInfosInfos()` returns all rows in the order of the
    // file, `GetSkillInfosDataByID(7)` the first row with this ID.
#define PROFILE_BY_ID(Table)                                        \
    const RecordList<PbProtocol::Table##Data>& Get##Table##Infos(); \
    const PbProtocol::Table##Data* Get##Table##DataByID(int32_t Id);
#define PROFILE_OTHER(Table)
    PROFILE_TABLES(PROFILE_BY_ID, PROFILE_OTHER)
#undef PROFILE_BY_ID
#undef PROFILE_OTHER

    std::vector<const PbProtocol::GuideInfoData*> GetGuideInfosByType(int32_t type);
    const RecordList<PbProtocol::EnterBattlePoolData>& GetEnterBattlePoollinkedList();
    const RecordList<PbProtocol::EnterBattleActionPoolData>& GetEnterBattleActionPoollinkedList();

    // These functions return the table row for an item. Null if there is none.
    const PbProtocol::SkillInfosData* GetSkillInfoByItemID(int32_t itemID);
    const PbProtocol::SkinInfosData* GetSkinInfoByItemID(int32_t itemID);
    const PbProtocol::ActorInfosData* GetActorInfoByItemID(int32_t itemID);

    /// Returns the type of the effect at `path`.
    const PbProtocol::EffectTypeData* GetEffectTypeData(std::string_view path);
    const PbProtocol::GameConfigData* GetGameConfigDataByName(std::string_view key);
    const PbProtocol::PVE2GameConfigData* GetPVE2GameConfigDataByName(std::string_view key);

private:
    struct ProfileDef {
        const MessageType* type;
        std::string path;
        AnyMessage data;
        bool loaded = false;
        /// The table's rows by ID. Filled by the first lookup.
        std::unordered_map<int32_t, const void*> rowsById;
    };
    template <class Row>
    using RowsByName = std::unordered_map<std::string_view, const Row*>;

    static void Load(ProfileDef& def);
    const void* Get(const MessageType& type) const;
    /// Returns the first row with this ID in `_defs[table]`. Null if there is none.
    const void* FindRow(size_t table, int32_t Id);
    template <class Table, class Row>
    const Row* FindByName(RowsByName<Row>& byName, std::string_view key);

    std::vector<ProfileDef> _defs;
    RowsByName<PbProtocol::EffectTypeData> EffectTypeDataDict;
    RowsByName<PbProtocol::GameConfigData> GameConfigDataDict;
    RowsByName<PbProtocol::PVE2GameConfigData> PVE2GameConfigDataDict;
};

}  // namespace Quillory
