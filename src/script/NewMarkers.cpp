/*
 * Remembers for each skin whether the player has already seen its "new" marker, and answers
 * whether the lobby, an actor or a type still has an unseen one. The markers live in the runtime
 * state and are stored in the preferences as one text per player. Most functions reach them
 * through `OwnMarkers`, which drops them when the player changes. Changes stay in memory until
 * `SaveShowNewData` is called.
 */
#include "script/NewMarkers.h"

#include "battle/game/FightGame.h"
#include "core/base/OrderedMap.h"
#include "core/lua/ScriptExport.h"
#include "core/strings/ParseNumber.h"
#include "engine/files/Preferences.h"
#include "protocol/messages/TablesQToW.h"
#include "protocol/profile/TableValues.h"

namespace Quillory::Util {

namespace {

constexpr const char* doNotShow = "0";
constexpr const char* alreadyShow = "1";

// The default flag is empty, which `AnyUnseen` doesn't count as unseen.
struct SkinMarker {
    std::string type = "0";
    std::string flag;
};

struct SkinMarkers {
    /// By the skin's id.
    OrderedMap<SkinMarker> skins;
    /// What was last loaded; empty after a save.
    std::string showNewDataString;
    /// Of the player whose markers these are.
    std::string loadedKey;
};

SkinMarkers& Markers() {
    return Runtime::State<SkinMarkers>();
}

/// The markers, without those of a player who was here before.
SkinMarkers& OwnMarkers() {
    SkinMarkers& markers = Markers();
    const std::string key = ShowNewDataKey();
    // An empty `loadedKey` means that the markers have no owner yet, so they are kept and assigned
    // to the current player.
    if (!markers.loadedKey.empty() && markers.loadedKey != key) markers = {};
    markers.loadedKey = key;
    return markers;
}

bool BelongsTo(const std::string& skin, int32_t actorItemID) {
    const auto id = ParseInteger<int32_t>(skin);
    const auto* row = id ? Tables().GetSkinInfosDataByID(*id) : nullptr;
    const auto actors = row ? ValuesOf(row->ActorItemIds) : std::span<const int32_t>();
    // Only the first actor in the row counts. An id that isn't a number, an unknown skin or an
    // empty list gives false.
    return !actors.empty() && actors[0] == actorItemID;
}

template <class Test>
bool AnyUnseen(Test&& test) {
    return std::ranges::any_of(OwnMarkers().skins, [&](const auto& entry) {
        return entry.second.flag == doNotShow && test(entry.first, entry.second);
    });
}

}  // namespace

std::string ShowNewDataKey() {
    const auto* fight = Manager::Get<FightGame>();
    // Without a `FightGame`, the key is that of player 0.
    return "SkinShowNewTips" + std::to_string(fight ? fight->localPlayerId : 0);
}

void GetShowNewData() {
    SkinMarkers& markers = OwnMarkers();
    // A second call does nothing until a save clears the text, so it can't overwrite unsaved
    // changes with the stored state.
    if (!markers.showNewDataString.empty()) return;
    markers.showNewDataString = Preferences::GetString(markers.loadedKey);
    if (markers.showNewDataString.empty()) return;
    markers.skins.clear();
    // The text "2&1001:0|" gives skin "1001" the type "2" and the flag "0". Pieces without both
    // separators are skipped, such as the empty one after the last "|".
    for (const std::string_view piece : SplitFields(markers.showNewDataString, '|')) {
        const auto typeAndRest = SplitFields(piece, '&');
        if (typeAndRest.size() < 2) continue;
        const auto skinAndFlag = SplitFields(typeAndRest[1], ':');
        if (skinAndFlag.size() < 2) continue;
        markers.skins[std::string(skinAndFlag[0])] = {std::string(typeAndRest[0]), std::string(skinAndFlag[1])};
    }
}

void SaveShowNewData() {
    // Right after a change of account there is nothing of this player's to save.
    if (Markers().loadedKey != ShowNewDataKey()) GetShowNewData();
    SkinMarkers& markers = Markers();
    std::string text;
    for (const auto& [skin, marker] : markers.skins) text += Format("{0}&{1}:{2}|", marker.type, skin, marker.flag);
    Preferences::SetString(markers.loadedKey, text);
    // Makes the next `GetShowNewData` read the preferences again.
    markers.showNewDataString.clear();
}

void ResetShowNewData() {
    // Discards unsaved changes too, but leaves the preferences as they are.
    Markers() = {};
}

void SetShowNewData(int32_t skinID) {
    // A skin that isn't known yet is added with the default type "0".
    OwnMarkers().skins[std::to_string(skinID)].flag = alreadyShow;
}

// Returns true once the skin has been marked as seen, whereas the functions below return true
// while something is unseen. The first query for an unknown skin adds it as unseen, so asking
// changes the state and a later save includes it.
bool IsShowNewTips(int32_t skinID, int32_t typeID) {
    auto& skins = OwnMarkers().skins;
    const std::string skin = std::to_string(skinID);
    if (const SkinMarker* known = skins.Find(skin)) return known->flag == alreadyShow;
    skins[skin] = {std::to_string(typeID), doNotShow};
    return false;
}

bool IsLobbyShowNewTips() {
    // Loads the stored markers first. The two functions below don't, so they see only what is
    // already in memory.
    GetShowNewData();
    return AnyUnseen([](const std::string&, const SkinMarker&) { return true; });
}

bool IsActorShowNewTips(int32_t actorItemID) {
    return AnyUnseen([&](const std::string& skin, const SkinMarker&) { return BelongsTo(skin, actorItemID); });
}

bool IsTypeShowNewTips(int32_t actorItemID, int32_t typeID) {
    return AnyUnseen([&](const std::string& skin, const SkinMarker& marker) {
        return marker.type == std::to_string(typeID) && BelongsTo(skin, actorItemID);
    });
}

SCRIPT_TABLE(Util) {
    exports.Function<&GetShowNewData>();
    exports.Function<&SaveShowNewData>();
    exports.Function<&SetShowNewData>();
    exports.Function<&IsShowNewTips>();
    exports.Function<&IsLobbyShowNewTips>();
    exports.Function<&IsActorShowNewTips>();
    exports.Function<&IsTypeShowNewTips>();
}

}  // namespace Quillory::Util
