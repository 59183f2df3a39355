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

struct AdNotification {
    AdEvent event;
    bool available = false;
    /// The ad network's error code; 0 if the event isn't a failure.
    int code = 0;
    std::string description;
};

/// The ad network. Use `Service<AdsService>()` to get the current implementation. The default has no ads: requests fail
/// in the next frame.
class AdsService : public Tracked {
public:
    static constexpr int kNoAd = 509;

    virtual ~AdsService() = default;
    virtual void Init(const std::string& /*appKey*/) {}
    virtual void LoadInterstitial() { FailLater(AdEvent::InterstitialLoadFailed); }
    virtual void ShowInterstitial() { FailLater(AdEvent::InterstitialShowFailed); }
    virtual bool IsRewardedVideoAvailable() { return false; }
    virtual void ShowRewardedVideo() { FailLater(AdEvent::RewardedShowFailed); }

    /// Adds a listener. Listeners can't be removed, but aren't called after their owner is destroyed.
    void Subscribe(const Delegate<void(const AdNotification&)>& listener) { mListeners.Add(listener); }
    void Raise(const AdNotification& notification);

private:
    /// Reports in the next frame that no ad is available. Reporting it immediately would cause endless recursion if a
    /// listener retries.
    void FailLater(AdEvent event);

    StableList<Delegate<void(const AdNotification&)>> mListeners;
};

}  // namespace Quillory
