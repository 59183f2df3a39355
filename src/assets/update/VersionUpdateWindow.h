#pragma once

#include "assets/update/VersionUpdateLocalizationConfig.h"
#include "engine/text/Text.h"
#include "engine/ui/graphics/Image.h"

namespace Quillory {

/// The elements of the update screen; null if its template doesn't contain them.
struct VersionUpdateView {
    Ref<Transform> _root;
    Ref<Image> percent;
    Ref<Text> descript;
    Ref<SceneObject> PopUp;
    Ref<Text> title_Text;
    Ref<Text> PopContent;
    Ref<Text> PopContent_2;
    Ref<SceneObject> Yes;
    Ref<Text> Yes_Text;
    Ref<SceneObject> No;

    void Init(Transform& root);
    void Clear() { *this = {}; }
};

/// Shows the progress of the update, and asks the player questions.
class VersionUpdateWindow : public Tracked {
public:
    /// Receives the player's answer: true for the confirm button.
    using Answer = Delegate<void(bool)>;

    VersionUpdateWindow(Transform& root, const VersionUpdateLocalizationConfig& texts);
    VersionUpdateWindow(const VersionUpdateWindow&) = delete;

    void SetContenx(const std::string& text);
    void SetContenxWithLanguage(const std::string& key) { SetContenx(Localize(key)); }
    void SetPercent(float fraction);
    /// Shows the speed in KiB/s, and that `done` of `all` bytes have been downloaded.
    void ShowDownload(double speed, int64_t done, int64_t all);
    /// Value of `btnnum` for a dialog with both buttons.
    static constexpr int kCancelAndConfirm = 2;
    /// Shows a dialog with `btnnum` buttons: 1 for cancel, 2 for cancel and confirm.
    void PopNotice(const std::string& text, int btnnum, const Answer& answer, const std::string& confirmKey);
    void PopNoticeWithLanguage(const std::string& key, int btnnum, const Answer& answer, const std::string& confirmKey);
    void PopNoticeWithLanguage(const std::string& titleKey, const std::string& key, bool showNo, bool showYes,
                               const Answer& answer, const std::string& confirmKey);
    /// Shows a second text in the dialog, for the download of a new application.
    void SetConten_2(const std::string& text);

    void OnYes() { Close(true); }
    void OnNo() { Close(false); }

    bool IsAsking() const;
    /// Answers the open dialog in headless mode. The answer is the setting "update-answer", or yes if there is no
    /// cancel button. Instead of confirming a third time, ends the program with an error, because the dialog might keep
    /// coming back.
    void AnswerAutomatically();

    std::string Localize(const std::string& key) const { return mTexts.GetValue(key, "VersionUpdate"); }

    VersionUpdateView versionUpdateView;

private:
    void Close(bool answer);
    void Show(const std::string& text, bool showNo, bool showYes, const Answer& answer, const std::string& confirmKey);

    const VersionUpdateLocalizationConfig& mTexts;
    Answer _onButton;
    int mConfirmations = 0;
};

}  // namespace Quillory
