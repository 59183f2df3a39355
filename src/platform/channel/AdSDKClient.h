#pragma once

#include <string>

#include "engine/base/Delegate.h"
#include "platform/channel/SDKClientManager.h"

namespace Quillory {

struct AdError {
    /// The ad network's error code, as a decimal number.
    std::string Code;
    std::string Error;
};

struct InterstitialAdListener {
    Delegate<void()> ready;
    Delegate<void(const AdError&)> loadFailed;
    Delegate<void()> showSucceeded;
    Delegate<void(const AdError&)> showFailed;
    Delegate<void()> clicked, opened, closed;
};

struct RewardedAdListener {
    Delegate<void(bool)> availabilityChanged;
    Delegate<void()> opened;
    Delegate<void(const AdError&)> showFailed;
    Delegate<void()> started, ended;
    /// Called when the player has earned the reward. The text is always empty.
    Delegate<void(const std::string&)> rewarded;
    Delegate<void()> clicked, closed;
};

/// An ad network. Setting a listener adds it to the earlier ones, and all of them are called.
class IAdChannel {
public:
    virtual ~IAdChannel() = default;
    virtual void Init() = 0;
    virtual void SetInterstitialAdListener(const InterstitialAdListener& listener) = 0;
    virtual void SetRewardedAdListener(const RewardedAdListener& listener) = 0;
    virtual void LoadInterstitial() = 0;
    virtual void LoadRewardAd() = 0;
    virtual void ShowInterAd() = 0;
    virtual void ShowRewardAd() = 0;
    virtual bool IsRewardAdReady() = 0;
};

/// Shows ads from this build's ad network.
class AdSDKClient final : public IClient {
public:
    AdSDKClient();

    void Init() override { m_AdChannel->Init(); }
    void SetInterstitialAdListener(const InterstitialAdListener& listener) {
        m_AdChannel->SetInterstitialAdListener(listener);
    }
    void SetRewardedAdListener(const RewardedAdListener& listener) { m_AdChannel->SetRewardedAdListener(listener); }
    void LoadInterstitial() { m_AdChannel->LoadInterstitial(); }
    void LoadRewardAd() { m_AdChannel->LoadRewardAd(); }
    void ShowInterAd() { m_AdChannel->ShowInterAd(); }
    void ShowRewardAd() { m_AdChannel->ShowRewardAd(); }
    bool IsRewardAdReady() { return m_AdChannel->IsRewardAdReady(); }

    std::string PlayerId;
    std::string ServiceId;

private:
    const std::unique_ptr<IAdChannel> m_AdChannel;
};

}  // namespace Quillory
