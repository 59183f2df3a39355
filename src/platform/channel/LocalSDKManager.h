#pragma once

#include "core/managers/IManager.h"
#include "engine/scene/Component.h"
#include "platform/channel/AdSDKClient.h"
#include "platform/channel/ChannelSDKClient.h"

namespace Quillory {

/// Script API for logins and ads. Also reports ad events to telemetry.
class LocalSDKManager final : public Component, public IManager {
public:
    using Action = Delegate<void()>;

    /// Returns the manager. Logs an error and returns null if it isn't registered.
    static LocalSDKManager* Instance();

    bool Init() override;
    void Terminate() override {}

    void SetListener(const TextCallback& login, const TextCallback& logout, const TextCallback& error,
                     const TextCallback& bound, const TextCallback& bindFailed, const TextCallback& changed,
                     const TextCallback& changeFailed);
    void showLogin() { Login().SignIn(); }
    void SignOut() { Login().SignOut(); }
    int32_t GetDefaultLoginType() { return static_cast<int32_t>(Login().GetDefaultClientType()); }
    void SaveLoginType(int32_t loginType) { Login().SaveLoginType(loginType); }
    void SignInOnBindAccount(int32_t loginType) { Login().SignInOnBindAccount(ChannelClientType{loginType}); }
    void SignInOnChangeAccount(int32_t loginType) { Login().SignInOnChangeAccount(ChannelClientType{loginType}); }
    bool SupporExit() { return Login().SupporExit(); }
    void Exit() { Login().Exit(); }
    /// Tells the login provider what has happened to the player's character (the "role"). `dataType` is a
    /// `CV_ReportType`.
    void ReportData(int32_t serverId, const std::string& serverName, const std::string& roleId,
                    const std::string& cpOpenId, const std::string& roleName, int32_t roleCreateTime, int32_t roleLevel,
                    int32_t dataType);

    void InitAd();
    void LoadInterstitial();
    void LoadRewardAd();
    bool IsRewardAdReady() { return Ads().IsRewardAdReady(); }
    void ShowInterAd(const std::string& /*scene*/) { Ads().ShowInterAd(); }
    void ShowRewardAd(const std::string& /*scene*/) { Ads().ShowRewardAd(); }
    /// `SetInterstitialAdListener` and `SetRewardedAdListener` add listeners without replacing earlier ones.
    void SetInterstitialAdListener(const Action& ready, const Action& loadFailed, const Action& showSucceeded,
                                   const Action& showFailed, const Action& clicked, const Action& opened,
                                   const Action& closed);
    void SetRewardedAdListener(const Delegate<void(bool)>& availabilityChanged, const Action& opened,
                               const Action& showFailed, const Action& started, const Action& ended,
                               const TextCallback& rewarded, const Action& clicked, const Action& closed);
    void AdRecord(AdState state, const std::string& rid, const std::string& ecpm) {
        Login().AdRecord(state, rid, ecpm);
    }
    static void AdErrorLog(const std::string& message);

private:
    static ChannelSDKClient& Login() { return SDKClientManager::GetClient<ChannelSDKClient>(); }
    static AdSDKClient& Ads() { return SDKClientManager::GetClient<AdSDKClient>(); }
};

}  // namespace Quillory
