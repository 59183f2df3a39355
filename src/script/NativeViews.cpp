/*
 * Gives scripts native dialogs with one or two buttons and a web view for notices. Both dialog
 * functions go through `PresentAlert`, which wraps the callbacks so that a click closes the dialog
 * first. A notice is built from the page template in the runtime state, written to a file and
 * loaded from there. `InitWebView` sets up and shows the view, `LoadWebView` only changes its
 * page, and `CloseWebView` hides it.
 */
#include "core/lua/binding/ScriptExport.h"
#include "core/strings/StringFunctions.h"
#include "engine/application/Application.h"
#include "engine/application/Screen.h"
#include "engine/base/InstanceId.h"
#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "platform/Service.h"
#include "platform/device/NativeDialogs.h"
#include "platform/device/WebViewObject.h"

// Lets scripts show operating system dialogs, and notices in a web view.

namespace Quillory {

namespace {

/// Web page for a notice. In `HtmlFormatString`, {0} is the title, {1} the style and {2} the text. Scripts may replace
/// both strings.
struct NoticePage {
    std::string HtmlFormatString = "<html><head><title>{0}</title></head><style>{1}</style><body>{2}</body></html>";
    std::string HtmlStyleString =
        "body { background: #d6d0eb } table { border-top: 1px solid #ccc; border-left: 1px solid #ccc; } "
        "table td, table th { border-bottom: 1px solid #ccc; border-right: 1px solid #ccc; padding: 3px 5px; } "
        "table th { border-bottom: 2px solid #ccc; text-align: center; } "
        "blockquote { display: block; border-left: 8px solid #d0e5f2; padding: 5px 10px; margin: 10px 0; "
        "line-height: 1.4; font-size: 100%; background-color: #f1f1f1; } "
        "code { display: inline-block; *display: inline; *zoom: 1; background-color: #f1f1f1; border-radius: 3px; "
        "padding: 3px 5px; margin: 0 3px; } pre code { display: block; }  ul, ol { margin: 10px 0 10px 20px; }";
};

/// Shows a dialog on Android and iOS. Only Android uses the button roles.
void PresentAlert(const std::string& title, const std::string& message, std::vector<NativeAlert::Button> buttons) {
    const auto platform = Application::Current().platform;
    const bool onApple = platform == Platform::IPhone;
    // On other platforms no dialog appears and none of the callbacks run.
    if (!onApple && platform != Platform::Android) return;
    // The id is chosen before the dialog exists because the click handlers need it to close the
    // dialog.
    const int id = NextInstanceId();
    for (NativeAlert::Button& button : buttons) {
        if (onApple) button.role = NativeAlert::Role::Default;
        // The capture copies the old callback before `onClick` is overwritten, so the new handler
        // doesn't call itself. Closing comes first, so the dialog has been told to close before
        // the script's callback runs, which may open another one.
        button.onClick = [id, callback = button.onClick] {
            Service<NativeDialogs>().Close(id);
            callback();
        };
    }
    Service<NativeDialogs>().Show({.id = id,
                                   .style = onApple ? NativeAlert::Style::Alert : NativeAlert::Style::LightMaterial,
                                   .title = title,
                                   .message = message,
                                   .buttons = std::move(buttons)});
}

void ShowAlert(const std::string& title, const std::string& message, const std::string& btnLabel,
               const Delegate<void()>& onClickCallback) {
    PresentAlert(title, message, {{btnLabel, NativeAlert::Role::Positive, onClickCallback}});
}

void ShowChoice(const std::string& title, const std::string& message, const std::string& leftBtnLabel,
                const Delegate<void()>& onClickLeftButtonCallback, const std::string& rightBtnLabel,
                const Delegate<void()>& onClickRightButtonCallback) {
    // The left button is the negative one and the right button the positive one. On iOS,
    // `PresentAlert` replaces both roles with the default.
    PresentAlert(title, message,
                 {{leftBtnLabel, NativeAlert::Role::Negative, onClickLeftButtonCallback},
                  {rightBtnLabel, NativeAlert::Role::Positive, onClickRightButtonCallback}});
}

void InitWebView(WebViewObject& view) {
    view.Init({.zoom = false, .androidForceDarkMode = 1});
    view.SetScrollbarsVisibility(true);
    view.SetTextZoom(100);
    view.SetVisibility(true);
    const int width = Screen::Width(), height = Screen::Height();
    // The margins leave 42% of the width and 40% of the height. A screen of 1000 by 500 gets 330
    // and 250 at the sides and 160 and 140 above and below, which leaves 420 by 200. The
    // multiplication has to come first, since 33 / 100 is 0 for integers. The values are computed
    // once here and don't follow a later change of the screen size.
    view.SetMargins(width * 33 / 100, height * 32 / 100, width * 25 / 100, height * 28 / 100);
}

void LoadWebView(WebViewObject& view, const std::string& title, const std::string& content) {
    // Each notice overwrites the same file.
    const std::string path = Folders::PersistentData() + "/notice.html";
    const NoticePage& page = Runtime::State<NoticePage>();
    // If the file can't be written, the view keeps the page it had.
    if (!Files::Write(path, Format(page.HtmlFormatString, title, page.HtmlStyleString, content))) return;
    view.LoadURL("file://" + ReplaceAll(path, " ", "%20"));
}

void CloseWebView(WebViewObject& view) {
    // The view is hidden but not destroyed. `LoadWebView` doesn't make it visible again, but
    // `InitWebView` does.
    view.SetVisibility(false);
}

/// There is no tutorial video, so this calls back immediately.
void PlayGuideCG(const ScriptFunction& fun) {
    fun();
}

}  // namespace

// Scripts call these functions as `Util.ShowAlert`, `Util.InitWebView` and so on.
SCRIPT_TABLE(Util) {
    // With arguments for a second button, `Util.ShowAlert` calls `ShowChoice`.
    exports.Function<&ShowAlert>();
    exports.Function<&ShowChoice>("ShowAlert");
    exports.Function<&InitWebView>();
    exports.Function<&LoadWebView>();
    exports.Function<&CloseWebView>();
    exports.Function<&PlayGuideCG>();
    // `LoadWebView` reads both strings on each call, so a replacement takes effect with the next
    // notice.
    exports.GameStateProperty<&NoticePage::HtmlFormatString>();
    exports.GameStateProperty<&NoticePage::HtmlStyleString>();
}

}  // namespace Quillory
