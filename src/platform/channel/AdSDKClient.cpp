#include "platform/channel/AdSDKClient.h"

#include "core/Settings.h"
#include "platform/Service.h"
#include "platform/channel/AdsService.h"
#include "platform/channel/ChannelSDK.h"

namespace Quillory {

namespace {

AdError ErrorOf(const AdNotification& notification) {
    return {std::to_string(notification.code), notification.description};
}

void Deliver(const AdNotification& notification, const InterstitialAdListener& to) {
    switch (notification.event) {
        case AdEvent::InterstitialReady: return to.ready();
        case AdEvent::InterstitialLoadFailed: return to.loadFailed(ErrorOf(notification));
        case AdEvent::InterstitialShowSucceeded: return to.showSucceeded();
        case AdEvent::InterstitialShowFailed: return to.showFailed(ErrorOf(notification));
        case AdEvent::InterstitialClicked: return to.clicked();
        case AdEvent::InterstitialOpened: return to.opened();
        case AdEvent::InterstitialClosed: return to.closed();
        default: return;
    }
}

void Deliver(const AdNotification& notification, const RewardedAdListener& to) {
    switch (notification.event) {
        case AdEvent::RewardedAvailabilityChanged: return to.availabilityChanged(notification.available);
        case AdEvent::RewardedOpened: return to.opened();
        case AdEvent::RewardedShowFailed: return to.showFailed(ErrorOf(notification));
        case AdEvent::RewardedStarted: return to.started();
        case AdEvent::RewardedEnded: return to.ended();
        case AdEvent::Rewarded: return to.rewarded("");  // The ad network sends no text.
        case AdEvent::RewardedClicked: return to.clicked();
        case AdEvent::RewardedClosed: return to.closed();
        default: return;
    }
}

class IronSourceAdChannel final : public IAdChannel, public Tracked {
    static AdsService& Ads() { return Service<AdsService>(); }

    void Init() override { Ads().Init(Settings::Get("ads-key")); }
    void SetInterstitialAdListener(const InterstitialAdListener& listener) override {
        Ads().Subscribe({this, [listener](const AdNotification& notification) { Deliver(notification, listener); }});
    }
    void SetRewardedAdListener(const RewardedAdListener& listener) override {
        Ads().Subscribe({this, [listener](const AdNotification& notification) { Deliver(notification, listener); }});
    }
    void LoadInterstitial() override { Ads().LoadInterstitial(); }
    /// Only checks whether an ad is available, because the ad network loads rewarded ads automatically.
    void LoadRewardAd() override { Ads().IsRewardedVideoAvailable(); }
    void ShowInterAd() override { Ads().ShowInterstitial(); }
    void ShowRewardAd() override { Ads().ShowRewardedVideo(); }
    bool IsRewardAdReady() override { return Ads().IsRewardedVideoAvailable(); }
};

}  // namespace

AdSDKClient::AdSDKClient() : m_AdChannel(std::make_unique<IronSourceAdChannel>()) {}

}  // namespace Quillory
