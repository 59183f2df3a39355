#pragma once

#include "core/CoreServices.h"
#include "platform/channel/ChannelClientType.h"
#include "platform/channel/SDKClientManager.h"

namespace Quillory {

struct Json;
enum class ChannelType : int32_t;

enum class CV_ReportType : int32_t { RT_ENTER_GAME, RT_CREATE_ROLE, RT_LEVEL_UP };
enum class AdState : int32_t { START_PLAY = 1, BAR_CLICK, COMPLETE_PLAY };

/// An event in the life of the player's character (the "role"), such as reaching a new level. The login provider is
/// notified of it.
struct CV_ReportData {
    CV_ReportType ReportType = CV_ReportType::RT_ENTER_GAME;
    std::string RoleId;
    std::string RoleName;
    uint32_t RoleLevel = 0;
    std::string ServerId;
    std::string ServerName;
    std::string RoleCreateTime;
};

/// Callbacks for logins. A successful login passes {"m_id", "m_IdentityToken", "m_displayName", "m_loginType"} as JSON.
/// The callbacks for errors and failures are never called.
struct LoginListener {
    TextCallback callback_onloginsuccess;
    TextCallback callback_onlogoutsuccess;
    TextCallback callback_onError;
    TextCallback callback_OnBindAccountLoginSDK;
    TextCallback callback_OnBindAccountLoginSDKFail;
    TextCallback callback_OnChangeAccountLoginSDK;
    TextCallback callback_OnChangeAccountLoginSDKFail;
};

/// Signs the player in and out, as a guest or through a login provider such as an app store.
class ChannelSDKClient final : public IClient {
public:
    static constexpr const char* LAST_LOGIN_TYPE = "ZN_LAST_LOGIN_TYPE";

    void Init() override;
    void SetListener(const LoginListener& listener) { mListener = listener; }

    /// Signs the player in with the saved login type, and calls `callback_onloginsuccess` if this succeeds. For a
    /// guest, the callback is called before this function returns.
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
    /// Returns whether the login provider's SDK shows its own dialog when the player quits.
    bool SupporExit() const { return false; }
    void Exit();

    static ChannelType GetChannelType(ChannelClientType type);
    /// Returns a member of a JSON object as a string; empty if it is missing, an object or an array.
    static std::string GetFromJsonData(const Json& data, const std::string& key);
    /// Returns a member of a JSON object as a number; 0 if it is missing or not a number.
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
