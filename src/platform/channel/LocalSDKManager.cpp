/*
 * Offers scripts one object for logins, character reports and ads. Logins and reports are
 * forwarded to the client from `Login()`, ad calls to the one from `Ads()`. Around the ads it adds
 * telemetry: load requests are reported before they are forwarded, and selected script callbacks
 * are wrapped so that the event is reported first and the script is called afterwards. The
 * listeners must be set before an ad is requested, or its outcome reaches neither telemetry nor
 * the script.
 */
#include "platform/channel/LocalSDKManager.h"

#include "core/lua/binding/ScriptExport.h"
#include "core/managers/Manager.h"
#include "engine/files/Preferences.h"
#include "platform/Service.h"
#include "platform/channel/ChannelSDK.h"
#include "platform/telemetry/DataPostManager.h"
#include "platform/telemetry/TelemetryServices.h"

namespace Quillory {

namespace {

/// Reports an event to telemetry. If `attributionEvent` isn't null, also reports it under this name to the attribution
/// service.
void PostAdEvent(FunnelDataType type, const char* attributionEvent = nullptr) {
    if (attributionEvent) Service<AttributionService>().SendEvent(attributionEvent, {});
    DataPostManager::sharedInstance().PostData(type, "");
}

/// Wraps a callback so that telemetry reports the event first.
template <class... Parameters>
Delegate<void(Parameters...)> WithTelemetry(const Tracked* owner, const Delegate<void(Parameters...)>& callback,
                                            FunnelDataType type, const char* attributionEvent = nullptr) {
    // Captures by copy because the wrapper is called long after this function has returned. Of
    // `attributionEvent` only the pointer is copied, so it must be a string literal or live
    // equally long.
    return {owner, [=](Parameters... arguments) {
                PostAdEvent(type, attributionEvent);
                callback(arguments...);
            }};
}

/// Wraps a callback so that telemetry reports the error first.
Delegate<void(const AdError&)> WithErrorTelemetry(const Tracked* owner, const Delegate<void()>& callback,
                                                  FunnelDataType type) {
    // The script's callback takes no arguments, so the error's code and description go to
    // telemetry only.
    return {owner, [=](const AdError& error) {
                EventProperties properties{{"code", error.Code}, {"description", error.Error}};
                DataPostManager::sharedInstance().PostData(type, "", &properties);
                callback();
            }};
}

}  // namespace

// Returns null if no such manager is registered, so callers must check the result. Scripts get the
// same null from the `Instance` property.
LocalSDKManager* LocalSDKManager::Instance() {
    auto* manager = Manager::Get<LocalSDKManager>();
    if (!manager) Debug::LogError("SDKManager  instance == null ");
    return manager;
}

// Always returns true because the client's `Init` has no result. Ads aren't initialized here but
// in `InitAd`.
bool LocalSDKManager::Init() {
    Login().Init();
    return true;
}

void LocalSDKManager::SetListener(const TextCallback& login, const TextCallback& logout, const TextCallback& error,
                                  const TextCallback& bound, const TextCallback& bindFailed,
                                  const TextCallback& changed, const TextCallback& changeFailed) {
    // Fills `LoginListener` by position. All its fields have the same type, so the compiler
    // wouldn't notice if the order here differed from the order there. The new listener replaces
    // the earlier one as a whole.
    Login().SetListener({login, logout, error, bound, bindFailed, changed, changeFailed});
}

void LocalSDKManager::ReportData(int32_t serverId, const std::string& serverName, const std::string& roleId,
                                 const std::string& /*cpOpenId*/, const std::string& roleName, int32_t roleCreateTime,
                                 int32_t roleLevel, int32_t dataType) {
    // `dataType` is 0 for entering the game, 1 for a new character and 2 for a new level. Don't
    // mix these up with the types of `UploadRoleInfo`, where 0 is a new character and 1 is
    // entering a server.
    const CV_ReportData data{.ReportType = CV_ReportType{dataType},
                             .RoleId = roleId,
                             .RoleName = roleName,
                             .RoleLevel = static_cast<uint32_t>(roleLevel),
                             .ServerId = std::to_string(serverId),
                             .ServerName = serverName,
                             .RoleCreateTime = std::to_string(roleCreateTime)};
    // The data need only live until this call returns, as the client doesn't keep the pointer.
    Login().ReportData(&data);
}

// The IDs are copied at this moment. If the player or the saved lobby service changes later, the
// ad client keeps the old values until this is called again.
void LocalSDKManager::InitAd() {
    Ads().Init();
    Ads().PlayerId = DataPostManager::sharedInstance().playerID;
    Ads().ServiceId = std::to_string(Preferences::GetInt("lobbyServiceid"));
}

// Counts the request, not its outcome. Success or failure is reported later by the callbacks that
// `SetInterstitialAdListener` wraps.
void LocalSDKManager::LoadInterstitial() {
    PostAdEvent(INSERT_AD_LOAD);
    Ads().LoadInterstitial();
}

void LocalSDKManager::LoadRewardAd() {
    PostAdEvent(INSERT_AD_LOAD);
    Ads().LoadRewardAd();
}

void LocalSDKManager::SetInterstitialAdListener(const Action& ready, const Action& loadFailed,
                                                const Action& showSucceeded, const Action& showFailed,
                                                const Action& clicked, const Action& opened, const Action& closed) {
    // The ad network keeps earlier listeners, so calling this twice reports and delivers each
    // event twice. `clicked` and `opened` go to the script without telemetry, and only closing is
    // also sent to the attribution service.
    Ads().SetInterstitialAdListener(
        {.ready = WithTelemetry(this, ready, INSERT_AD_LOAD_SUCCESS),
         .loadFailed = WithErrorTelemetry(this, loadFailed, INSERT_AD_LOAD_FAIL),
         .showSucceeded = WithTelemetry(this, showSucceeded, INSERT_AD_SHOW_SUCCESS),
         .showFailed = WithErrorTelemetry(this, showFailed, INSERT_AD_SHOW_FAIL),
         .clicked = clicked,
         .opened = opened,
         .closed = WithTelemetry(this, closed, INSERT_AD_CLOSE, /*attributionEvent=*/"af_interstitial_ad_close")});
}

void LocalSDKManager::SetRewardedAdListener(const Delegate<void(bool)>& availabilityChanged, const Action& opened,
                                            const Action& showFailed, const Action& started, const Action& ended,
                                            const TextCallback& rewarded, const Action& clicked, const Action& closed) {
    // Written by hand because `WithTelemetry` fixes the event type when it wraps, whereas here the
    // type depends on the argument: true reports `REWARD_AD_LOAD_SUCCESS`, false reports
    // `REWARD_AD_LOAD_FAIL`.
    const auto onAvailability = [availabilityChanged](bool available) {
        // Telemetry counts each loss of availability as a failure to load.
        PostAdEvent(available ? REWARD_AD_LOAD_SUCCESS : REWARD_AD_LOAD_FAIL);
        availabilityChanged(available);
    };
    // The wrapped callbacks report an event to telemetry first. They expire with their owner, this manager.
    Ads().SetRewardedAdListener(
        {.availabilityChanged = {this, onAvailability},
         .opened = WithTelemetry(this, opened, REWARD_AD_SHOW_SUCCESS, /*attributionEvent=*/"af_reward_ad_show"),
         .showFailed = WithErrorTelemetry(this, showFailed, REWARD_AD_SHOW_FAIL),
         .started = started,
         .ended = ended,
         .rewarded = WithTelemetry(this, rewarded, REWARD_AD_GETREWARD, /*attributionEvent=*/"af_reward_ad_complete"),
         .clicked = clicked,
         .closed = closed});
}

void LocalSDKManager::AdErrorLog(const std::string& message) {
    Debug::LogError(message);
}

// Scripts can only use what is listed here. `Init` isn't, so it is left to native code.
SCRIPT_CLASS(LocalSDKManager) {
    exports.Property<[] { return LocalSDKManager::Instance(); }>("Instance");
    exports.Function<&LocalSDKManager::SetListener>();
    exports.Function<&LocalSDKManager::showLogin>();
    exports.Function<&LocalSDKManager::SignOut>();
    exports.Function<&LocalSDKManager::GetDefaultLoginType>();
    exports.Function<&LocalSDKManager::SaveLoginType>();
    exports.Function<&LocalSDKManager::SignInOnBindAccount>();
    exports.Function<&LocalSDKManager::SignInOnChangeAccount>();
    exports.Function<&LocalSDKManager::ReportData>();
    exports.Function<&LocalSDKManager::SetInterstitialAdListener>();
    exports.Function<&LocalSDKManager::SetRewardedAdListener>();
    exports.Function<&LocalSDKManager::InitAd>();
    exports.Function<&LocalSDKManager::LoadInterstitial>();
    exports.Function<&LocalSDKManager::LoadRewardAd>();
    exports.Function<&LocalSDKManager::IsRewardAdReady>();
    exports.Function<&LocalSDKManager::ShowInterAd>();
    exports.Function<&LocalSDKManager::ShowRewardAd>();
}

}  // namespace Quillory
