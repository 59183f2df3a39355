#pragma once

#include "assets/update/VersionUpdateLocalizationConfig.h"
#include "engine/text/Text.h"
#include "engine/ui/graphics/Image.h"

namespace Quillory {

/// The elements of the update screen. What its template lacks is not shown.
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

/// Tells the player how the update goes, and asks.
class VersionUpdateWindow : public Tracked {
public:
    /// Hears the player's answer: true for the confirm button.
    using Answer = Delegate<void(bool)>;

    VersionUpdateWindow(Transform& root, const VersionUpdateLocalizationConfig& texts);
    VersionUpdateWindow(const VersionUpdateWindow&) = delete;

    void SetContenx(const std::string& text);
    void SetContenxWithLanguage(const std::string& key) { SetContenx(Localize(key)); }
    void SetPercent(float fraction);
    /// Shows the speed in KiB per second, and how many of all bytes are there.
    void ShowDownload(double speed, int64_t done, int64_t all);
    /// Above 0 buttons there is a cancel button, above 1 a confirm button too.
    void PopNotice(const std::string& text, int btnnum, const Answer& answer, const std::string& confirmKey);
    void PopNoticeWithLanguage(const std::string& key, int btnnum, const Answer& answer, const std::string& confirmKey);
    void PopNoticeWithLanguage(const std::string& titleKey, const std::string& key, bool showNo, bool showYes,
                               const Answer& answer, const std::string& confirmKey);
    /// Sets the second line of the notice, for the download of a new application.
    void SetConten_2(const std::string& text);

    void OnYes() { Close(true); }
    void OnNo() { Close(false); }

    bool IsAsking() const;
    /// Without a player: gives the answer of the setting "update-answer", or yes where there is no other. What was
    /// agreed to twice and comes back ends the run as failed.
    void AnswerAlone();

    std::string Localize(const std::string& key) const { return mTexts.GetValue(key, "VersionUpdate"); }

    VersionUpdateView versionUpdateView;

private:
    void Close(bool answer);
    void Show(const std::string& text, bool showNo, bool showYes, const Answer& answer, const std::string& confirmKey);

    const VersionUpdateLocalizationConfig& mTexts;
    Answer _onButton;
    int mAgreed = 0;
};

}  // namespace Quillory
