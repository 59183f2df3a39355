#pragma once

#include "core/CoreServices.h"
#include "platform/device/HostApplication.h"

namespace Quillory {

/// A way to sign in and to report roles: a store's or a publisher's. Most speak to a class of the host application,
/// whose answers come back through `ChannelBridge`.
class ChannelSDK {
public:
    explicit ChannelSDK(std::string activityName = {}) : m_ActivityName(std::move(activityName)) {}
    virtual ~ChannelSDK() = default;

    virtual void Login() {}
    virtual void Logout() {}
    virtual void CreateRole(const std::string& /*name*/, const std::string& /*id*/) {}
    /// Tells that the player entered a server, with the role's name, id and level.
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
    /// The host's class for this channel; without one every call fails.
    std::string m_ActivityName;

protected:
    /// Calls a static method of the host's class. A failure is an error line, and counts as false.
    void CallSdkFunc(const std::string& sdkFuncName, const HostArguments& args = {}) const;
    bool CheckSdkFuncStatic(const std::string& sdkFuncName, const HostArguments& args = {}) const;

private:
    std::optional<HostValue> CallHost(const std::string& method, const HostArguments& args) const;
};

/// A channel that another firm runs.
class ThirdChannelSDK : public ChannelSDK {
public:
    using ChannelSDK::ChannelSDK;

    void Login() override { CallSdkFunc("Login"); }
    void CreateRole(const std::string& name, const std::string& id) override;
    void NotifyZone(const std::string& name, const std::string& id, int lv) override;
    void LevelUp(const std::string& name, const std::string& id, int lv) override;

    /// A text out of JSON, empty when that fails. Only the key is then logged: answers hold the session key.
    static std::string GetStringFromJson(const std::string& str, const std::string& keystr);

    /// The role as it was last reported.
    std::string RoleName;
    int Level = 0;

protected:
    /// Reports a role. The type is 0 for a new role, 1 for entering a server, 2 for a new level.
    virtual void UploadRoleInfo(const std::string& /*name*/, const std::string& /*id*/, int /*type*/, int /*lv*/) {}
};

}  // namespace Quillory
