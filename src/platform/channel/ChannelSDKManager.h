#pragma once

#include "core/managers/Singleton.h"
#include "engine/scene/Component.h"
#include "platform/channel/ChannelSDK.h"

namespace Quillory {

enum class ChannelType : int32_t {
    None,
    Bilibili,
    GooglePlayGames,
    Huawei,
    Quick,
    Quillory,
    Xiao7,
    Yingyongbao,
    Facebook
};

/// Owns the SDKs of all login providers, and forwards calls to the current one. If no provider has been selected, calls
/// do nothing.
class ChannelSDKManager : public Singleton<ChannelSDKManager> {
public:
    ChannelSDKManager();

    void SDK_SetCurrentChannel(ChannelType channelType);
    ChannelSDK* CurrentChannel() const { return m_CurrentChannel; }

    /// `SetOnLoginResult` and `SetOnLogout` only affect the current login provider.
    void SetOnLoginResult(const TextCallback& callback);
    void SetOnLogout(const TextCallback& callback);

    void SDK_Login() { Forward(&ChannelSDK::Login); }
    void SDK_Logout() { Forward(&ChannelSDK::Logout); }
    void SDK_CreateRole(const std::string& name, const std::string& id) { Forward(&ChannelSDK::CreateRole, name, id); }
    void SDK_EnterServer(const std::string& name, const std::string& id, int lv) {
        Forward(&ChannelSDK::NotifyZone, name, id, lv);
    }
    void SDK_LevelUp(const std::string& name, const std::string& id, int lv) {
        Forward(&ChannelSDK::LevelUp, name, id, lv);
    }
    void SDK_Exit(int code) { Forward(&ChannelSDK::Exit, code); }

private:
    friend class ChannelBridge;

    template <class Method, class... Arguments>
    void Forward(Method method, const Arguments&... arguments) {
        if (m_CurrentChannel) (m_CurrentChannel->*method)(arguments...);
    }

    std::map<ChannelType, std::unique_ptr<ChannelSDK>> m_ChannelsMap;
    ChannelSDK* m_CurrentChannel = nullptr;
};

/// Forwards the host application's replies to the SDK of the current login provider. The host finds the scene object
/// "ChannelSDK" and these methods by name, so they must not be renamed.
class ChannelBridge final : public Component {
public:
    static ChannelBridge& Instance();

    void LoginResultCallback(const std::string& param) { Pass(&ChannelSDK::LoginResultCallback, param); }
    void LogoutCallback(const std::string& param) { Pass(&ChannelSDK::LogoutCallback, param); }
    void LoginCancelCallback(const std::string& param) { Pass(&ChannelSDK::LoginCancelCallback, param); }
    void RealNameResultCallback(const std::string& param) { Pass(&ChannelSDK::RealNameResultCallback, param); }
    void RegisterSuccessCallback(const std::string& param) { Pass(&ChannelSDK::RegisterSuccessCallback, param); }
    void LeaveTimeoutCallback(const std::string& param) { Pass(&ChannelSDK::LeaveTimeoutCallback, param); }

    METHODS(ChannelBridge, LoginResultCallback, LogoutCallback, LoginCancelCallback, RealNameResultCallback,
            RegisterSuccessCallback, LeaveTimeoutCallback)

private:
    static void Pass(void (ChannelSDK::*answer)(const std::string&), const std::string& param) {
        ChannelSDKManager::Instance().Forward(answer, param);
    }
};

}  // namespace Quillory
