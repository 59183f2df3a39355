#include "script/NewSkins.h"

#include "battle/FightGame.h"
#include "core/collections/OrderedMap.h"
#include "core/lua/binding/ScriptExport.h"
#include "core/strings/ParseNumber.h"
#include "engine/files/Preferences.h"
#include "protocol/messages/TablesQToW.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {

/// Maps skin IDs to strings. Keeps the IDs in the order in which they were added, even when saved. `ScriptMapType`
/// requires the members below.
struct TextBySkin final : OrderedMap<std::string> {
    using key_type = std::string;
    using mapped_type = std::string;
    auto find(const std::string& skin) const { return std::ranges::find(*this, skin, &Entry::first); }
    void insert_or_assign(const std::string& skin, const std::string& text) { (*this)[skin] = text; }
    void erase(const std::string& skin) {
        RemoveIf([&](const Entry& entry) { return entry.first == skin; });
    }
};

template <>
struct ScriptType<TextBySkin> : ScriptMapType<TextBySkin> {};

namespace {

/// The flags of a skin that the player hasn't seen yet, and of one that the player has seen.
constexpr const char* doNotShow = "0";
constexpr const char* alreadyShow = "1";

/// Records which skins are new to a player. Scripts can access all fields except `loadedKey` directly.
struct SkinMarkers {
    /// `isSkinIDShowDic` maps a skin's ID to its flag, `doNotShow` (new) or `alreadyShow` (seen). `skinIDAndTypeDic`
    /// maps it to the skin's type.
    TextBySkin isSkinIDShowDic, skinIDAndTypeDic;
    /// The stored string from which `isSkinIDShowDic` and `skinIDAndTypeDic` were loaded. Nullopt after they have been
    /// saved.
    std::optional<std::string> showNewDataString;
    /// Name of the preference that stores which skins are new.
    std::string loadedKey;
};

SkinMarkers& Markers() {
    return Runtime::State<SkinMarkers>();
}

/// Returns the local player's markers. If another player was logged in before, discards that player's markers.
SkinMarkers& OwnMarkers() {
    SkinMarkers& markers = Markers();
    const std::string key = ShowNewDataKey();
    if (!markers.loadedKey.empty() && markers.loadedKey != key) markers = {};
    markers.loadedKey = key;
    return markers;
}

std::string TypeOf(const SkinMarkers& markers, const std::string& skin) {
    const std::string* type = markers.skinIDAndTypeDic.Find(skin);
    return type ? *type : "0";
}

bool BelongsTo(const std::string& skin, int32_t actorItemID) {
    const auto id = ParseInteger<int32_t>(skin);
    const auto* row = id ? Tables().GetSkinInfosDataByID(*id) : nullptr;
    const auto actors = row ? ValuesOf(row->ActorItemIds) : std::span<const int32_t>();
    return !actors.empty() && actors[0] == actorItemID;
}

template <class Test>
bool AnyUnseen(Test&& test) {
    return std::ranges::any_of(OwnMarkers().isSkinIDShowDic,
                               [&](const auto& entry) { return entry.second == doNotShow && test(entry.first); });
}

}  // namespace

std::string ShowNewDataKey() {
    const auto* fight = Manager::Get<FightGame>();
    return "SkinShowNewTips" + std::to_string(fight ? fight->localPlayerId : 0);
}

// The markers are stored as a text that contains "type&skin:flag|" for each skin. For example, "3&1005:1|3&1006:0|"
// means that the player has seen skin 1005, but not skin 1006, and that both have type 3.
void GetShowNewData() {
    SkinMarkers& markers = OwnMarkers();
    // `showNewDataString` is the text from which the markers were loaded.
    const bool isLoaded = markers.showNewDataString && !markers.showNewDataString->empty();
    if (isLoaded) return;

    const std::string& stored = markers.showNewDataString.emplace(Preferences::GetString(markers.loadedKey));
    // If nothing is stored yet, keep the markers that were added since the login.
    if (stored.empty()) return;

    markers.isSkinIDShowDic.clear();
    markers.skinIDAndTypeDic.clear();
    for (const std::string_view entry : SplitFields(stored, '|')) {
        const auto typeAndRest = SplitFields(entry, '&');
        if (typeAndRest.size() < 2) continue;
        const auto skinAndFlag = SplitFields(typeAndRest[1], ':');
        if (skinAndFlag.size() < 2) continue;

        const std::string_view type = typeAndRest[0], flag = skinAndFlag[1];
        const std::string skin(skinAndFlag[0]);
        markers.isSkinIDShowDic[skin] = flag;
        markers.skinIDAndTypeDic[skin] = type;
    }
}

void SaveShowNewData() {
    // After a change of account, load the new player's markers before saving. Otherwise, the previous player's markers
    // would be saved.
    if (Markers().loadedKey != ShowNewDataKey()) GetShowNewData();

    SkinMarkers& markers = Markers();
    std::string text;
    for (const auto& [skin, flag] : markers.isSkinIDShowDic)
        text += Format("{0}&{1}:{2}|", TypeOf(markers, skin), skin, flag);
    Preferences::SetString(markers.loadedKey, text);
    // The next `GetShowNewData` loads the text again.
    markers.showNewDataString.reset();
}

void ResetShowNewData() {
    Markers() = {};
}

void SetShowNewData(int32_t skinID) {
    OwnMarkers().isSkinIDShowDic[std::to_string(skinID)] = alreadyShow;
}

bool IsShowNewTips(int32_t skinID, int32_t typeID) {
    SkinMarkers& markers = OwnMarkers();
    const std::string skin = std::to_string(skinID);
    if (const std::string* flag = markers.isSkinIDShowDic.Find(skin)) return *flag == alreadyShow;

    // The skin is new. Despite its name, `doNotShow` is the flag of a skin that the player hasn't seen yet.
    markers.isSkinIDShowDic[skin] = doNotShow;
    markers.skinIDAndTypeDic[skin] = std::to_string(typeID);
    return false;
}

bool IsLobbyShowNewTips() {
    GetShowNewData();
    return AnyUnseen([](const std::string&) { return true; });
}

bool IsActorShowNewTips(int32_t actorItemID) {
    return AnyUnseen([&](const std::string& skin) { return BelongsTo(skin, actorItemID); });
}

bool IsTypeShowNewTips(int32_t actorItemID, int32_t typeID) {
    return AnyUnseen([&](const std::string& skin) {
        return TypeOf(Markers(), skin) == std::to_string(typeID) && BelongsTo(skin, actorItemID);
    });
}

// Scripts call these functions as `Util.GetShowNewData` and so on.
SCRIPT_TABLE(Util) {
    exports.Function<&GetShowNewData>();
    exports.Function<&SaveShowNewData>();
    exports.Function<&SetShowNewData>();
    exports.Function<&IsShowNewTips>();
    exports.Function<&IsLobbyShowNewTips>();
    exports.Function<&IsActorShowNewTips>();
    exports.Function<&IsTypeShowNewTips>();

    // The fields of the `SkinMarkers` that belong to the running game, see `Markers`.
    exports.GameStateProperty<&SkinMarkers::isSkinIDShowDic>();
    exports.GameStateProperty<&SkinMarkers::skinIDAndTypeDic>();
    exports.GameStateProperty<&SkinMarkers::showNewDataString>();
}

}  // namespace Quillory
