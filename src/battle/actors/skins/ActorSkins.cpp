/*
 * Builds the list of table rows that an actor wears. Position in the list is priority: default
 * skins go in first, then the source skins, each after the skin bound to it, and conflicts are
 * then settled in favour of the later entry. The default head decoration comes last, so it depends
 * on which skins survived and isn't itself checked for conflicts.
 */
#include "battle/actors/skins/ActorSkins.h"

#include <map>
#include <ranges>

#include "core/strings/ParseNumber.h"
#include "engine/base/Runtime.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/messages/TablesQToW.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {

using PbProtocol::SkinInfosData;

namespace {

constexpr int32_t kHeadDecoration = 5;

struct HeadDecorations {
    /// Default head decoration of each avatar, as a skin ID.
    std::map<std::string, int32_t> defaultHeadDecoration;
};

void AppendSkin(SkinList& skins, int32_t id) {
    if (const auto* row = Tables().GetSkinInfosDataByID(id)) skins.push_back(row);
}

// A row without a part list shares nothing. Parts {1, 2} and {2, 3} share 2.
bool SharePart(const SkinInfosData& a, const SkinInfosData& b) {
    return a.part && b.part && std::ranges::find_first_of(a.part->values, b.part->values) != a.part->values.end();
}

/// Returns whether a later skin in the list covers the same body part. If the list contains `skin` several times, only
/// checks the skins after its last occurrence.
bool IsCovered(const SkinList& skins, const SkinInfosData& skin) {
    // Searches from the end and stops at the skin's own ID, so a duplicate never covers itself. If
    // A and B share a part, the list A, B, A becomes A, A.
    for (const SkinInfosData* later : std::views::reverse(skins)) {
        if (later->tblId == skin.tblId) break;
        if (SharePart(*later, skin)) return true;
    }
    return false;
}

/// Reads the default decorations from the game config, where they are listed as "avatar|skin|avatar|skin".
void ReadHeadDecorations(std::map<std::string, int32_t>& decorations) {
    const auto* row = Tables().GetGameConfigDataByName("default_head_decoration_skin_id");
    if (!row) return;
    const auto pieces = SplitFields(row->valueStr, '|');
    // A trailing avatar without a skin is ignored: "a|7|b" gives only a = 7. Pairs whose ID isn't
    // a number are skipped.
    for (size_t i = 0; i + 1 < pieces.size(); i += 2) {
        if (const auto id = ParseInteger<int32_t>(pieces[i + 1])) decorations[std::string(pieces[i])] = *id;
    }
}

}  // namespace

void GetFinalSkinData(SkinList& targetSkinData, std::span<const int32_t> sourceSkinData,
                      const PbProtocol::ActorInfosData& actorInfosData, bool isAddHeadDecoration) {
    if (actorInfosData.default_skin) AddDefaultSkin(targetSkinData, actorInfosData.default_skin->values);
    AddSourceSkinAndBindSkin(targetSkinData, sourceSkinData);
    ExcludeConflictSkin(targetSkinData);
    if (isAddHeadDecoration) AddHeadDecoration(targetSkinData, actorInfosData.avatarId);
}

void AddDefaultSkin(SkinList& skins, std::span<const int32_t> defaultSkinData) {
    for (const int32_t id : defaultSkinData) AppendSkin(skins, id);
}

void AddSourceSkinAndBindSkin(SkinList& skins, std::span<const int32_t> sourceSkinData) {
    for (const int32_t id : sourceSkinData) {
        const auto* row = Tables().GetSkinInfosDataByID(id);
        if (!row) continue;
        // The bound skin goes in first, so that the skin itself wins if both cover the same part.
        if (row->binds_parts && !row->binds_parts->values.empty()) AppendSkin(skins, row->binds_parts->values[0]);
        skins.push_back(row);
    }
}

void ExcludeConflictSkin(SkinList& skins) {
    for (auto skin = skins.begin(); skin != skins.end();) {
        // Each skin is compared with all later ones, even those removed afterwards. With parts A
        // {1}, B {1, 2} and C {2}, B removes A and C removes B, so only C stays.
        skin = IsCovered(skins, **skin) ? skins.erase(skin) : skin + 1;
    }
}

void AddHeadDecoration(SkinList& skins, const std::string& avatarId) {
    if (std::ranges::find(skins, kHeadDecoration, &SkinInfosData::classify) != skins.end()) return;
    auto& decorations = Runtime::State<HeadDecorations>().defaultHeadDecoration;
    // The config is read on first use. While it yields no pairs, the map stays empty and each call
    // that gets here reads it again.
    if (decorations.empty()) ReadHeadDecorations(decorations);
    if (const auto found = decorations.find(avatarId); found != decorations.end()) AppendSkin(skins, found->second);
}

}  // namespace Quillory
