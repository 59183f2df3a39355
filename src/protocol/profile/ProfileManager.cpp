/*
 * Decodes the config tables into one message each, and answers lookups from indexes that are built
 * on first use. The constructor creates an empty message for each table, `Init` fills them, and
 * `FindRow`, `FindByName` and `GetEffectTypeData` build their index when they find it empty. The
 * indexes point into the messages, so a table must not be decoded again or changed once it has
 * been searched. A search before `Init` finds no rows and leaves its index empty, so it does no
 * harm to later ones.
 */
#include "protocol/profile/ProfileManager.h"

#include "core/profiling/ProfilerFactory.h"
#include "core/util/FileFunctions.h"
#include "engine/base/Debug.h"
#include "protocol/codec/Codec.h"
#include "protocol/codec/Values.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/messages/TablesQToW.h"

namespace Quillory {

using namespace PbProtocol;

namespace {

/// Index of each table in `_defs`.
enum class TableIndex : size_t {
// Both kinds of table use the same macro, so each gets its position in `PROFILE_TABLES`. The
// constructor fills `_defs` from the same list, which keeps the two in step.
#define PROFILE_PLACE(Table) Table,
    PROFILE_TABLES(PROFILE_PLACE, PROFILE_PLACE)
};

// For maps whose values are pointers: a missing key gives null, just like a stored null would.
template <class Rows, class Key>
auto Find(const Rows& rows, const Key& key) {
    const auto found = rows.find(key);
    return found != rows.end() ? found->second : nullptr;
}

}  // namespace

ProfileManager::ProfileManager() {
    for (const MessageType* type : {
#define PROFILE_TYPE(Table) &Table::Schema,
             PROFILE_TABLES(PROFILE_TYPE, PROFILE_TYPE)}) {
        _defs.push_back({type, std::string("Profile/") + type->name, ProtoFactory::Get(*type)});
    }
}

bool ProfileManager::Init() {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Init.LoadTableInfos");
    for (ProfileDef& def : _defs) {
        // If `Init` runs again, it only retries the tables that failed. Loaded ones keep their
        // rows, and so the pointers to them.
        if (!def.loaded) Load(def);
    }
    return true;
}

void ProfileManager::Load(ProfileDef& def) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Init.LoadTableInfos.", def.path);
    try {
        Decode(*def.type, ProfileLoadBytes(def.path), def.data.Get());
        // Only reached if `Decode` didn't throw.
        def.loaded = true;
    } catch (const std::exception& error) {
        // Decoding may have added some rows before it failed. Dropping them makes the table empty
        // instead of incomplete.
        ResetMessage(*def.type, def.data.Get());
        Debug::LogError("Config table {0} can't be loaded: {1}", def.path, error.what());
    }
}

const void* ProfileManager::Get(const MessageType& type) const {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Profile.Get<T>");
    // Types are compared by address, which works because each message type has a single `Schema`
    // object.
    const auto def = std::ranges::find(_defs, &type, &ProfileDef::type);
    return def != _defs.end() && def->loaded ? def->data.Get() : nullptr;
}

const void* ProfileManager::FindRow(size_t table, int32_t Id) {
    ProfileDef& def = _defs[table];
    // A table without rows leaves the index empty, so each search comes here again, but has
    // nothing to go through.
    const bool isFirstSearch = def.rowsById.empty();
    if (isFirstSearch) {
        // The first field of each table is the list of its rows, and the first field of each row its ID.
        const Field& infos = def.type->fields[0];
        const Field& tblId = infos.record->fields[0];
        const auto& rows = As<RecordListBase>(def.data.Get(), infos.offset);
        for (size_t i = 0; i < rows.size(); ++i) {
            const void* row = rows.Records()[i];
            // `emplace` keeps an existing entry, so the first of several rows with the same ID
            // wins.
            def.rowsById.emplace(As<int32_t>(row, tblId.offset), row);
        }
    }
    return Find(def.rowsById, Id);
}

template <class Table, class Row>
const Row* ProfileManager::FindByName(RowsByName<Row>& byName, std::string_view key) {
    // `Get` returns null for a table that isn't loaded. The map then stays empty, and the search
    // finds nothing.
    const Table* table = byName.empty() ? Get<Table>() : nullptr;
    if (table) {
        // The keys are views of the names in the rows, not copies. As above, the first row with a
        // name wins.
        for (const Row& row : table->infos) byName.emplace(row.name, &row);
    }
    return Find(byName, key);
}

// The list of rows is read without a look at `loaded`. A table that failed to load gives an empty
// list here, whereas `Get<Table>()` gives null.
#define PROFILE_BY_ID(Table)                                                            \
    const RecordList<Table##Data>& ProfileManager::Get##Table##Infos() {                \
        return _defs[size_t(TableIndex::Table)].data.As<Table>()->infos;                \
    }                                                                                   \
    const Table##Data* ProfileManager::Get##Table##DataByID(int32_t Id) {               \
        return static_cast<const Table##Data*>(FindRow(size_t(TableIndex::Table), Id)); \
    }
#define PROFILE_OTHER(Table)
PROFILE_TABLES(PROFILE_BY_ID, PROFILE_OTHER)

std::vector<const GuideInfoData*> ProfileManager::GetGuideInfosByType(int32_t type) {
    std::vector<const GuideInfoData*> guides;
    for (const GuideInfoData& guide : GetGuideInfoInfos()) {
        if (guide.guideType == type) guides.push_back(&guide);
    }
    return guides;
}

const RecordList<EnterBattlePoolData>& ProfileManager::GetEnterBattlePoollinkedList() {
    return GetEnterBattlePoolInfos();
}

const RecordList<EnterBattleActionPoolData>& ProfileManager::GetEnterBattleActionPoollinkedList() {
    return GetEnterBattleActionPoolInfos();
}

const SkillInfosData* ProfileManager::GetSkillInfoByItemID(int32_t itemID) {
    const ItemInfosData* item = GetItemInfosDataByID(itemID);
    // An `item_id` of 0 means that the item refers to nothing, even if the other table has a row
    // with ID 0.
    if (!item || item->item_id == 0 || item->item_type != EItemType_Skill) return nullptr;
    return GetSkillInfosDataByID(item->item_id);
}

const SkinInfosData* ProfileManager::GetSkinInfoByItemID(int32_t itemID) {
    const ItemInfosData* item = GetItemInfosDataByID(itemID);
    if (!item || item->item_id == 0 || item->item_type != EItemType_Skin) return nullptr;
    return GetSkinInfosDataByID(item->item_id);
}

const ActorInfosData* ProfileManager::GetActorInfoByItemID(int32_t itemID) {
    const ItemInfosData* item = GetItemInfosDataByID(itemID);
    // Unlike for skills and skins, the type of the item doesn't matter here.
    return item && item->item_id != 0 ? GetActorInfosDataByID(item->item_id) : nullptr;
}

const EffectTypeData* ProfileManager::GetEffectTypeData(std::string_view path) {
    if (EffectTypeDataDict.empty()) {
        for (const EffectLevelData& level : GetEffectLevelInfos()) {
            // `EffectType` is an `OTHER` table without a generated lookup by ID, so its index is
            // used directly.
            const void* type = FindRow(size_t(TableIndex::EffectType), level.typeId);
            // Levels with an unknown type are left out, so a later level with the same name can
            // still provide one.
            if (type) EffectTypeDataDict.emplace(level.effectName, static_cast<const EffectTypeData*>(type));
        }
    }
    return Find(EffectTypeDataDict, path);
}

const GameConfigData* ProfileManager::GetGameConfigDataByName(std::string_view key) {
    return FindByName<GameConfig>(GameConfigDataDict, key);
}

const PVE2GameConfigData* ProfileManager::GetPVE2GameConfigDataByName(std::string_view key) {
    return FindByName<PVE2GameConfig>(PVE2GameConfigDataDict, key);
}

}  // namespace Quillory
