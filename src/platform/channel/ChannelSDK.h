#pragma once

#include "core/CoreServices.h"
#include "platform/device/HostApplication.h"

namespace Quillory {

/// The SDK of a login provider, such as an app store. Signs the player in, and tells the provider about the player's
/// character (the "role"). Most SDKs are part of the host application, which replies through `ChannelBridge`.
class ChannelSDK {
public:
    explicit ChannelSDK(std::string activityName = {}) : m_ActivityName(std::move(activityName)) {}
    virtual ~ChannelSDK() = default;

    virtual void Login() {}
    virtual void Logout() {}
    virtual void CreateRole(const std::string& /*name*/, const std::string& /*id*/) {}
    /// Reports that the player has entered a server with this character.
    virtual void NotifyZone(const std::string& /*name*/, const std::string& /*id*/, int /*lv*/) {}
    virtual void LevelUp(const std::string& /*name*/, const std::string& /*id*/, int /*lv*/) {}
    virtual void Exit(int /*code*/) { OnShowGameExitDialog(2); }

    virtual void LoginResultCallback(const std::string& param) { OnLoginResult(param); }
    virtual void LogoutCallback(const std::string& param) { OnLogout(param); }
    virtual void LoginCancelCallback(const std::string& param) { OnLoginCancel(param); }
    virtual void RealNameResultCallback(const std::string& param) { OnRealNameResult(param); }
    virtual void RegisterSuccessCallback(const std::string& param) { OnRegisterSuccess(param); }
    virtual void LeaveTimeoutCallback(const std::string& param) { OnLeaveTimeout(param); }

    TextCallback OnLoginResult, OnLogout, OnLoginCancel, OnRealNameResult, OnRegisterSuccess, OnLeaveTimeout;
    Delegate<void(int)> OnShowGameExitDialog;
    /// Name of the class in the host application that calls the provider's SDK. If empty, all calls to the host fail.
    std::string m_ActivityName;

protected:
    /// Calls a static method of the host application's class `m_ActivityName`. Logs an error if that fails.
    void CallSdkFunc(const std::string& sdkFuncName, const HostArguments& args = {}) const;
    /// Calls a static method of the host application's class `m_ActivityName`, and returns its result. Logs an error
    /// and returns false if that fails.
    bool CheckSdkFuncStatic(const std::string& sdkFuncName, const HostArguments& args = {}) const;

private:
    std::optional<HostValue> CallHost(const std::string& method, const HostArguments& args) const;
};

/// The SDK of another company. By default, logins are forwarded to the host application.
class ThirdChannelSDK : public ChannelSDK {
public:
    using ChannelSDK::ChannelSDK;

    void Login() override { CallSdkFunc("Login"); }
    void CreateRole(const std::string& name, const std::string& id) override;
    void NotifyZone(const std::string& name, const std::string& id, int lv) override;
    void LevelUp(const std::string& name, const std::string& id, int lv) override;

    /// Returns a member of a JSON object as a string. If that fails, returns an empty string and logs only the key: the
    /// JSON may contain a session key.
    static std::string GetStringFromJson(const std::string& str, const std::string& keystr);

    /// Last reported name of the player's character.
    std::string RoleName;
    /// Last reported level of the player's character; 0 if the character was only just created.
    int Level = 0;

protected:
    /// Reports what has happened to the player's character. `type` is 0 if the character was created, 1 if it entered a
    /// server, and 2 if it reached a new level.
    virtual void UploadRoleInfo(const std::string& /*name*/, const std::string& /*id*/, int /*type*/, int /*lv*/) {}
};

}  // namespace Quillory
