#pragma once

#include <string>

#include "engine/base/Delegate.h"
#include "engine/base/StableList.h"

namespace Quillory {

enum class AdEvent {
    InterstitialReady,
    InterstitialLoadFailed,
    InterstitialShowSucceeded,
    InterstitialShowFailed,
    InterstitialClicked,
    InterstitialOpened,
    InterstitialClosed,
    RewardedAvailabilityChanged,
    RewardedOpened,
    RewardedShowFailed,
    RewardedStarted,
    RewardedEnded,
    Rewarded,
    RewardedClicked,
    RewardedClosed,
};

struct AdNews {
    AdEvent event;
    bool available = false;
    /// The network's number of a failure; 0 for other news.
    int code = 0;
    std::string description;
};

/// The network that has the ads: `Service<AdsService>()`. The default has none, and says so in the next frame.
class AdsService : public Tracked {
public:
    static constexpr int kNoAd = 509;

    virtual ~AdsService() = default;
    virtual void Init(const std::string& /*appKey*/) {}
    virtual void LoadInterstitial() { FailLater(AdEvent::InterstitialLoadFailed); }
    virtual void ShowInterstitial() { FailLater(AdEvent::InterstitialShowFailed); }
    virtual bool IsRewardedVideoAvailable() { return false; }
    virtual void ShowRewardedVideo() { FailLater(AdEvent::RewardedShowFailed); }

    /// Adds a listener for good.
    void Subscribe(const Delegate<void(const AdNews&)>& listener) { mListeners.Add(listener); }
    void Raise(const AdNews& news);

private:
    /// Tells of the missing ad in the next frame. Not at once: a listener may well try again.
    void FailLater(AdEvent event);

    StableList<Delegate<void(const AdNews&)>> mListeners;
};

}  // namespace Quillory
