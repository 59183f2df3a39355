/*
 * Registers the tables and classes through which scripts reach the core: event numbers, quality
 * levels, game-wide values and the word filter. Each block fills one script table or class through
 * `exports`, and most entries take their script name from the C++ name. Renaming such a C++ member
 * therefore also changes what scripts must write.
 */
#include "core/events/EventDefine.h"
#include "core/lua/binding/ScriptExport.h"
#include "core/managers/AppParams.h"
#include "core/managers/GlobalConst.h"
#include "core/strings/WordSearch.h"

// Exports the core to scripts, except for `Util`, which is in "UtilExports.cpp".

namespace Quillory {

SCRIPT_TABLE(EventDefine) {
    // Takes names and numbers from `AllEvents`, so an event in that list needs no line here.
    for (const EventName& event : AllEvents()) exports.Constant(event.name, event.id);
}

SCRIPT_TABLE(QualityEnum) {
    exports.Constant<QualityEnum::NONE>();
    exports.Constant<QualityEnum::LOW>();
    exports.Constant<QualityEnum::MIDDLE>();
    exports.Constant<QualityEnum::HIGH>();
    exports.Constant<QualityEnum::ULTRA>();
}

SCRIPT_TABLE(GlobalConst) {
    exports.GameStateProperty<&GlobalConst::IsShowAllMap>();
    exports.GameStateProperty<&GlobalConst::CurQuality>();
    exports.GameStateProperty<&GlobalConst::user>();
    exports.GameStateProperty<&GlobalConst::StartupStage>();
    exports.GameStateProperty<&GlobalConst::LobbyStage>();
    exports.GameStateProperty<&GlobalConst::BattleStage>();
}

SCRIPT_TABLE(AppParams) {
    exports.Property<&AppParams::IsDebug>();
}

// Scripts get the object as `WordSearch.Instance`, and call its methods under their C++ names.
SCRIPT_CLASS(WordSearch) {
    // Without `auto&`, the lambda would return by value instead of by reference.
    exports.Property<[]() -> auto& { return WordSearch::Instance(); }>("Instance");
    exports.Property<&WordSearch::bOpenCheckDirty>();
    exports.Function<&WordSearch::StartUp>();
    exports.Function<&WordSearch::BuildAcMation>();
    exports.Function<&WordSearch::Filter>();
    exports.Function<&WordSearch::CheckDirty>();
    exports.Function<&WordSearch::Shutdown>();
}

}  // namespace Quillory
