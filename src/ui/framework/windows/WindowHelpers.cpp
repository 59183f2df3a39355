/*
 * Manages in-game windows by name through the `UIManager`, and an age tip popup that bypasses it.
 * The functions that move or hide windows fetch the manager on each call and return without effect
 * if there is none. The popup lives in runtime state instead, which the functions that open and
 * destroy it share.
 */
#include "ui/framework/windows/WindowHelpers.h"

#include "assets/Bundles.h"
#include "core/events/RaiseEvent.h"
#include "core/lua/LuaManager.h"
#include "core/lua/binding/ScriptExport.h"
#include "core/strings/StringFunctions.h"
#include "engine/content/ObjectTemplate.h"
#include "ui/framework/helpers/LayoutHelpers.h"
#include "ui/framework/windows/UIManager.h"

namespace Quillory {

namespace {

struct AgeTip {
    Ref<SceneObject> AgeTipPopup;
};

}  // namespace

void MoveIngameWindowsOutScreen(const Vector3& movePosition) {
    auto* windows = Manager::Get<UIManager>();
    if (!windows) return;
    // The event depends on "IngameBaseWindow" alone; the windows below are moved whether or not it
    // is present.
    if (windows->ContainWindow("IngameBaseWindow")) RaiseEvent(Quillory_ECS_UI_ClosePhraseMenu);
    for (const char* name :
         {"InGamePVETargetWindow", "IngamePVEWindow", "PVEWeaponSelectWindow", "InGamePartsWindow"}) {
        windows->MoveRoot(name, movePosition);
    }
}

void DestroyIngameWindows() {
    auto* windows = Manager::Get<UIManager>();
    if (!windows) return;
    for (const char* name :
         {"IngamePVERebirthWindow", "InGameSettingsWindow", "IngameRewardWindow", "InGamePVETargetWindow",
          "IngameTopBattleInfoWindow", "PVEWeaponSelectWindow", "InGamePartsWindow", "InGameTeamInfoWindow",
          "IngameRunnerWindow", "IngameOpenShowWindow", "IngamePVEBaseWindow", "IngamePVELuckyWheelWindow",
          "PVESkillBarWindow", "IngamePVESkillUnlockWindow"}) {
        windows->HideWindow(name, /*auto_animation=*/false);
    }
}

bool IsWindowCanNotFocus(const std::string& wndname, const std::string& stepname) {
    // The developer commands, messages, and windows that block the input never get the focus.
    for (const char* word : {"GMCmd", "WelfareFinishedPopWindow", "TipsWindow", "LockWindow", "BlockWnd"}) {
        // Matches any part of the name, with case, so "ItemTipsWindow" is refused the focus too.
        if (wndname.find(word) != wndname.npos) return true;
    }

    // For windows such as "TutorialEnterShop", the scripts decide. Despite the name of their function, its result means
    // that the window must not get the focus.
    auto* scripts = Manager::Get<LuaManager>();
    // Without the script manager, a tutorial window may get the focus, like any window not matched
    // above.
    if (!scripts || wndname.find("TutorialEnter") == wndname.npos) return false;
    // "TutorialEnterShop" becomes "Shop", the name passed to the scripts.
    const std::string tutorial = ReplaceAll(wndname, "TutorialEnter", "");
    return scripts->InvokeLuaFunction<bool>("TutorialDataCenter.IsCanOpenStepWhenAlreadyOpenedTut", tutorial, stepname);
}

void OpenAgeTipWindow() {
    Ref<SceneObject>& popup = Runtime::State<AgeTip>().AgeTipPopup;
    // A further call shows the existing popup again instead of creating a second one.
    if (popup) return popup->SetActive(true);
    const std::string path = "assets/res/prefab/ui/window/agetippopup";
    const auto bundle = Bundles::Load(path + ".vessand");
    const auto* source = need(bundle.get(), "age tip bundle").LoadAsset<ObjectTemplate>(path + ".prefab");
    // Assigned only once the bundle and the template are found, so a failed load leaves the
    // reference unset and a later call tries again.
    popup = &need(source, "age tip template").Instantiate();
    // "AgeTipPopup(Clone)" becomes "AgeTipPopup". Without the suffix, `rfind` returns `npos` and
    // the whole name is kept.
    popup->SetName(popup->Name().substr(0, popup->Name().rfind("(Clone)")));
    InitObjRectTransform(popup.Get(), /*renderOutsideSafeArea=*/true);
    popup->DontDestroyOnLoad();
}

void DestroyAgeTipWindow() {
    if (const Ref<SceneObject> popup = Runtime::State<AgeTip>().AgeTipPopup) popup->DestroyImmediate();
}

SCRIPT_TABLE(Util) {
    exports.Function<&DestroyIngameWindows>();
    exports.Function<&OpenAgeTipWindow>();
    exports.Function<&DestroyAgeTipWindow>();
}

}  // namespace Quillory
