#pragma once

#include "core/CoreServices.h"
#include "platform/channel/ChannelClientType.h"
#include "platform/channel/SDKClientManager.h"

namespace Quillory {

struct Json;
enum class ChannelType : int32_t;

enum class CV_ReportType : int32_t { RT_ENTER_GAME, RT_CREATE_ROLE, RT_LEVEL_UP };
enum class AdState : int32_t { START_PLAY = 1, BAR_CLICK, COMPLETE_PLAY };

/// What has happened to a role.
struct CV_ReportData {
    CV_ReportType ReportType = CV_ReportType::RT_ENTER_GAME;
    std::string RoleId;
    std::string RoleName;
    uint32_t RoleLevel = 0;
    std::string ServerId;
    std::string ServerName;
    std::string RoleCreateTime;
};

/// Hears of logins. A success gets {"m_id", "m_IdentityToken", "m_displayName", "m_loginType"}; no failure is reported.
struct LoginListener {
    TextCallback callback_onloginsuccess;
    TextCallback callback_onlogoutsuccess;
    TextCallback callback_onError;
    TextCallback callback_OnBindAccountLoginSDK;
    TextCallback callback_OnBindAccountLoginSDKFail;
    TextCallback callback_OnChangeAccountLoginSDK;
    TextCallback callback_OnChangeAccountLoginSDKFail;
};

/// Signs the player in and out, as a guest or through a channel.
class ChannelSDKClient final : public IClient {
public:
    static constexpr const char* LAST_LOGIN_TYPE = "ZN_LAST_LOGIN_TYPE";

    void Init() override;
    void SetListener(const LoginListener& listener) { mListener = listener; }

    /// Signs the player in by the way that was saved last; a guest is answered at once.
    void SignIn();
    void SignInOnBindAccount(ChannelClientType channelClientType);
    void SignInOnChangeAccount(ChannelClientType channelClientType);
    void SignOut();

    ChannelClientType GetLastLoginType() const;
    void SaveLoginType(int32_t loginType);
    ChannelClientType GetDefaultClientType() const;
    bool CheckSDKLoginIfInChina() const { return false; }

    void ReportData(const CV_ReportData* data);
    void AdRecord(AdState, const std::string& /*rid*/, const std::string& /*ecpm*/) {}
    /// Whether the channel has a dialog of its own for the end of the game.
    bool SupporExit() const { return false; }
    void Exit();

    static ChannelType GetChannelType(ChannelClientType type);
    /// A value out of JSON; empty, or 0, for what is missing or of another kind.
    static std::string GetFromJsonData(const Json& data, const std::string& key);
    static float GetFloatFromJsonData(const Json& data, const std::string& key);

private:
    using Target = TextCallback LoginListener::*;

    void SignInThroughChannel(ChannelClientType type, Target target);
    void OnAnswer(const std::string& answer, ChannelClientType type, Target target);
    void OnLoginSuccess(const std::string& openId, const std::string& identityToken, ChannelClientType loginType,
                        Target target);

    LoginListener mListener;
};

}  // namespace Quillory
