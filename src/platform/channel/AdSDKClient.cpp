#include "platform/channel/AdSDKClient.h"

#include "core/Settings.h"
#include "platform/Service.h"
#include "platform/channel/AdsService.h"
#include "platform/channel/ChannelSDK.h"

namespace Quillory {

namespace {

AdError ErrorOf(const AdNews& news) {
    return {std::to_string(news.code), news.description};
}

void Deliver(const AdNews& news, const InterstitialAdListener& to) {
    switch (news.event) {
        case AdEvent::InterstitialReady: return ChannelSDK::Tell(to.ready);
        case AdEvent::InterstitialLoadFailed: return ChannelSDK::Tell(to.loadFailed, ErrorOf(news));
        case AdEvent::InterstitialShowSucceeded: return ChannelSDK::Tell(to.showSucceeded);
        case AdEvent::InterstitialShowFailed: return ChannelSDK::Tell(to.showFailed, ErrorOf(news));
        case AdEvent::InterstitialClicked: return ChannelSDK::Tell(to.clicked);
        case AdEvent::InterstitialOpened: return ChannelSDK::Tell(to.opened);
        case AdEvent::InterstitialClosed: return ChannelSDK::Tell(to.closed);
        default: return;
    }
}

void Deliver(const AdNews& news, const RewardedAdListener& to) {
    switch (news.event) {
        case AdEvent::RewardedAvailabilityChanged: return ChannelSDK::Tell(to.availabilityChanged, news.available);
        case AdEvent::RewardedOpened: return ChannelSDK::Tell(to.opened);
        case AdEvent::RewardedShowFailed: return ChannelSDK::Tell(to.showFailed, ErrorOf(news));
        case AdEvent::RewardedStarted: return ChannelSDK::Tell(to.started);
        case AdEvent::RewardedEnded: return ChannelSDK::Tell(to.ended);
        case AdEvent::Rewarded: return ChannelSDK::Tell(to.rewarded, "");
        case AdEvent::RewardedClicked: return ChannelSDK::Tell(to.clicked);
        case AdEvent::RewardedClosed: return ChannelSDK::Tell(to.closed);
        default: return;
    }
}

class IronSourceAdChannel final : public IAdChannel, public Tracked {
    static AdsService& Ads() { return Service<AdsService>(); }

    void Init() override { Ads().Init(Settings::Get("ads-key")); }
    void SetInterstitialAdListener(const InterstitialAdListener& listener) override {
        Ads().Subscribe({this, [listener](const AdNews& news) { Deliver(news, listener); }});
    }
    void SetRewardedAdListener(const RewardedAdListener& listener) override {
        Ads().Subscribe({this, [listener](const AdNews& news) { Deliver(news, listener); }});
    }
    void LoadInterstitial() override { Ads().LoadInterstitial(); }
    /// The network loads them by itself.
    void LoadRewardAd() override { Ads().IsRewardedVideoAvailable(); }
    void ShowInterAd() override { Ads().ShowInterstitial(); }
    void ShowRewardAd() override { Ads().ShowRewardedVideo(); }
    bool IsRewardAdReady() override { return Ads().IsRewardedVideoAvailable(); }
};

}  // namespace

AdSDKClient::AdSDKClient() : m_AdChannel(std::make_unique<IronSourceAdChannel>()) {}

}  // namespace Quillory
