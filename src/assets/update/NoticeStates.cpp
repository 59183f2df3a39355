#include <charconv>
#include <filesystem>

#include "assets/update/ResUpdateManager.h"
#include "assets/update/StateManagerSingle.h"
#include "assets/update/VersionUpdateUtil.h"
#include "core/managers/AppParams.h"
#include "engine/application/Application.h"
#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"
#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "platform/store/AppOpener.h"

namespace Quillory {

namespace {

void Go(StateEnum state) {
    StateManagerSingle::Instance().TransitToState(state);
}

VersionUpdateWindow& Window() {
    return *ResUpdateManager::Current().versionUpdateWindow;
}

/// Offers to go back to the step that failed, or on to the game with what is there.
template <StateEnum kRetry>
void OnRetryAnswer(bool yes) {
    Go(yes ? kRetry : StateEnum::AllSuccessState);
}

class VersionCheckErrorState final : public IState {
    void Enter() override {
        Window().PopNoticeWithLanguage("Download_Error_Content", 2, &OnRetryAnswer<StateEnum::VersionCheckState>, "Btn_Retry");
    }
};

class ResourceVersionErrorState final : public IState {
    void Enter() override {
        Debug::LogWarning(VersionUpdateUtil::Get().Error);
        Window().PopNoticeWithLanguage(VersionUpdateUtil::Get().ErrorTips, 2,
                                       &OnRetryAnswer<StateEnum::ResourceVersionState>, "Btn_Retry");
    }
};

class StreamToPersisErrorState final : public IState {
    void Enter() override {
        Window().PopNoticeWithLanguage("decompression_Error", 2, &OnRetryAnswer<StateEnum::StreamToPersisState>, "Button_Sure");
    }
};

class AssetLoadErrorState final : public IState {
    void Enter() override {
        Window().PopNoticeWithLanguage("错误提示", VersionUpdateUtil::Get().ErrorTips, false, true,
                                       +[](bool) { Go(StateEnum::AssetLoadState); }, "Reload");
    }
};

/// A gentler form of the notice above. No transition leads here.
class AssetLoadWarningState final : public IState {
public:
    void Enter() override {
        Window().PopNoticeWithLanguage("提示", VersionUpdateUtil::Get().ErrorTips, true, true,
                                       +[](bool yes) {
                                           Go(yes                                   ? StateEnum::AssetLoadState
                                              : Runtime::State<AppParams>().OpenDlc ? StateEnum::VersionCheckState
                                                                                    : StateEnum::AllSuccessState);
                                       },
                                       "Btn_Retry");
    }
};

/// Removes everything that was downloaded. Files directly in the device's folder stay.
class DeletAllState final : public IState {
    void Enter() override {
        std::error_code failure;
        bool deleted = true;
        for (const auto& entry : std::filesystem::directory_iterator(Folders::PersistentData(), failure)) {
            if (entry.is_directory(failure) && !entry.is_symlink(failure)) deleted &= Files::Delete(entry.path());
        }
        if (deleted) return Go(StateEnum::VersionCheckState);
        VersionUpdateUtil::Get().Error = "Cannot clean " + Folders::PersistentData();
        Go(StateEnum::VersionCheckErrorState);
    }
};

/// The server wants another application.
class AppVersionState final : public IState {
    void Enter() override {
        Window().PopNoticeWithLanguage("Testing_Version_Content", 2, &OnAnswer, "Button_Sure");
    }

    static void OnAnswer(bool yes) {
        if (!yes) return Application::Quit();
        const std::string& address = VersionUpdateUtil::Get().ServerVersionData.AppUrl;
        const size_t bar = address.find('|');
        const std::string base = address.substr(0, bar);
        int style = 1;
        if (bar != address.npos) {
            const std::string_view number = std::string_view(address).substr(bar + 1);
            const auto [end, failure] = std::from_chars(number.begin(), number.end(), style);
            if (failure != std::errc() || end != number.end()) style = 0;
        }
        const std::string package = base + AppOpener::PackageName() + ".apk";
        Debug::Log(" apkUrl = {0} downlocdStyle = {1}", package, style);
        if (style == 1) AppOpener::Open(package);
        if (style == 3) AppOpener::Open(base);
        if (style != 2 || !AppOpener::Download(package)) return;
        Window().PopNoticeWithLanguage("DownLoad_Apk_Title", "DownLoad_Apk_Content", false, true,
                                       +[](bool) { Application::Quit(); }, "Button_cancel_download");
    }
};

REGISTER_STATE(VersionCheckErrorState, VersionCheckErrorState)
REGISTER_STATE(ResourceVersionErrorState, ResourceVersionErrorState)
REGISTER_STATE(StreamToPersisErrorState, StreamToPersisErrorState)
REGISTER_STATE(AssetLoadErrorState, AssetLoadErrorState)
REGISTER_STATE(DeleteAllPersisSourceState, DeletAllState)
REGISTER_STATE(AppVersionState, AppVersionState)

}  // namespace

}  // namespace Quillory
