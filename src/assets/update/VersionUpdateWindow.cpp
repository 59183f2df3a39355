/*
 * Shows the progress of the update and asks the player questions in a single dialog.
 * `VersionUpdateView` finds the elements by their paths, and elements that don't exist stay null
 * and are skipped. The variants of `PopNotice` end in `Show`, which stores the callback for the
 * answer, and `Close` hides the dialog and calls it. `AnswerAutomatically` takes the player's
 * place and goes through `Close` as well.
 */
#include "assets/update/VersionUpdateWindow.h"

#include "assets/update/HttpDownLoad.h"
#include "core/Settings.h"
#include "engine/application/Application.h"
#include "engine/base/Debug.h"
#include "ui/framework/listeners/EventTriggerListener.h"

namespace Quillory {

namespace {

// How many dialogs `AnswerAutomatically` confirms before it gives up.
constexpr int kMaxConfirmations = 2;
constexpr const char* kCancelLabel = "Notice_popUp/Content/CancelBtn/CancelBtnLabel";

template <class T>
Ref<T> FindElement(const Transform& root, std::string_view path) {
    const Transform* element = root.Find(path);
    return element ? element->Object().GetComponent<T>() : nullptr;
}

Ref<SceneObject> FindObject(const Transform& root, std::string_view path) {
    const Transform* element = root.Find(path);
    return element ? &element->Object() : nullptr;
}

void SetText(const Ref<Text>& element, const std::string& text) {
    if (element) element->SetText(text);
}

}  // namespace

// The paths and names must match the objects in the scene. A renamed object isn't reported, its
// element just stays null.
void VersionUpdateView::Init(Transform& root) {
    _root = &root;
    percent = FindElement<Image>(root, "Loading_Amount_bg/Loading_Amount");
    descript = FindElement<Text>(root, "Text_Detection");
    PopUp = FindObject(root, "Notice_popUp");
    title_Text = FindElement<Text>(root, "Notice_popUp/Content/Title_PopUp");
    PopContent = FindElement<Text>(root, "Notice_popUp/Content/Title");
    PopContent_2 = FindElement<Text>(root, "Notice_popUp/Content/content_2");
    Yes = FindObject(root, "Notice_popUp/Content/SureBtn");
    // This path starts at the button, not at `root`, so the button must be found first.
    if (Yes) Yes_Text = FindElement<Text>(Yes->GetTransform(), "SureBtnLabel");
    No = FindObject(root, "Notice_popUp/Content/CancelBtn");
}

VersionUpdateWindow::VersionUpdateWindow(Transform& root, const VersionUpdateLocalizationConfig& texts)
    : mTexts(texts) {
    versionUpdateView.Init(root);

    // The name of each label is the key of its text.
    const auto localize = [this](Text& label) { label.SetText(Localize(label.Object().Name())); };
    for (Text* label : root.Object().GetComponentsInChildren<Text>()) localize(*label);
    // `GetComponentsInChildren` skips the dialog, because it is still hidden. `Show` doesn't set the texts of its title
    // and its cancel button, so set them here.
    for (const auto& label : {versionUpdateView.title_Text, FindElement<Text>(root, kCancelLabel)}) {
        if (label) localize(*label);
    }

    const auto bind = [this](const Ref<SceneObject>& button, bool answer) {
        // `answer` is captured by value, because the listener runs long after `bind` has returned.
        // It also captures `this`, so the window must stay at its address while the buttons can be
        // clicked.
        const auto clicked = [this, answer](SceneObject&) { answer ? OnYes() : OnNo(); };
        if (button) EventTriggerListener::Get(*button).onClick.SetListener({this, clicked});
    };
    bind(versionUpdateView.Yes, true);
    bind(versionUpdateView.No, false);
}

void VersionUpdateWindow::SetContenx(const std::string& text) {
    SetText(versionUpdateView.descript, text);
}

void VersionUpdateWindow::SetPercent(float fraction) {
    if (versionUpdateView.percent) versionUpdateView.percent->SetFillAmount(fraction);
}

void VersionUpdateWindow::ShowDownload(double speed, int64_t done, int64_t all) {
    // Rounding up keeps a small download from being shown as 0: 599,999 bytes are 0.57 MB and
    // appear as 1.
    const auto up = [](double value) { return static_cast<int64_t>(std::ceil(value)); };
    SetContenx(Format(Localize("To_update"), up(speed), up(ByteToMb(done)), up(ByteToMb(all))));
}

// There is only one dialog and one callback. Calling this while a question is open replaces it,
// and the earlier callback never gets an answer. The title stays as it was last set.
void VersionUpdateWindow::Show(const std::string& text, bool showNo, bool showYes, const Answer& answer,
                               const std::string& confirmKey) {
    _onButton = answer;
    const VersionUpdateView& view = versionUpdateView;
    if (view.PopUp) view.PopUp->SetActive(true);
    SetText(view.PopContent, text);
    if (view.No) view.No->SetActive(showNo);
    if (view.Yes) view.Yes->SetActive(showYes);
    SetText(view.Yes_Text, Localize(confirmKey));
    if (Application::Current().headless) Debug::Log("Notice: {0}", text);
}

void VersionUpdateWindow::PopNotice(const std::string& text, int btnnum, const Answer& answer,
                                    const std::string& confirmKey) {
    // With `btnnum` 0 there is no button, with 1 only the "No" button, and with 2 or more both. A
    // notice with a single button is therefore answered through `OnNo`.
    Show(text, btnnum > 0, btnnum > 1, answer, confirmKey);
}

void VersionUpdateWindow::PopNoticeWithLanguage(const std::string& key, int btnnum, const Answer& answer,
                                                const std::string& confirmKey) {
    PopNotice(Localize(key), btnnum, answer, confirmKey);
}

// Unlike the shorter overload, this one sets the title, which then also applies to later dialogs
// until it is set again.
void VersionUpdateWindow::PopNoticeWithLanguage(const std::string& titleKey, const std::string& key, bool showNo,
                                                bool showYes, const Answer& answer, const std::string& confirmKey) {
    SetText(versionUpdateView.title_Text, Localize(titleKey));
    std::string text = Localize(key);
    // Texts mark line breaks with a backslash and an "n", because `InnerText` removes real ones.
    // The loop ends because the replacement contains no backslash.
    for (size_t at; (at = text.find("\\n")) != text.npos;) text.replace(at, 2, "\n");
    Show(text, showNo, showYes, answer, confirmKey);
}

void VersionUpdateWindow::SetConten_2(const std::string& text) {
    if (!versionUpdateView.PopContent_2) return;
    versionUpdateView.PopContent_2->Object().SetActive(true);
    SetText(versionUpdateView.PopContent_2, text);
}

void VersionUpdateWindow::Close(bool answer) {
    // Hide the dialog before calling back: the callback may show the next question, which would
    // otherwise be hidden at once.
    if (versionUpdateView.PopUp) versionUpdateView.PopUp->SetActive(false);
    _onButton(answer);
}

bool VersionUpdateWindow::IsAsking() const {
    return versionUpdateView.PopUp && versionUpdateView.PopUp->ActiveSelf();
}

// Answers at most one question per call. Whatever can be refused is refused, unless the setting
// "update-answer" is "yes".
void VersionUpdateWindow::AnswerAutomatically() {
    const VersionUpdateView& view = versionUpdateView;
    if (!IsAsking()) return;
    const bool canRefuse = view.No && view.No->ActiveSelf();
    if (canRefuse && Settings::Get("update-answer") != "yes") return Close(false);
    // Counting from 0, the first two confirmations pass and the third fails the application, so a
    // question that keeps coming back can't loop forever. Refusals aren't counted.
    if (++mConfirmations <= kMaxConfirmations) return Close(true);
    // The callback isn't called here, since the run ends with the text of the dialog as the
    // reason.
    view.PopUp->SetActive(false);
    Application::Fail(view.PopContent ? view.PopContent->GetText() : "The update can't continue");
}

}  // namespace Quillory
