#include "platform/channel/SocialLogin.h"

#include "engine/base/Clock.h"
#include "engine/base/Debug.h"
#include "engine/content/JsonText.h"
#include "platform/Service.h"
#include "platform/channel/ChannelSDKManager.h"

namespace Quillory {

void FacebookStaticLogic::Init() {
    SocialLogin& social = Service<SocialLogin>();
    social.IsInitialized() ? social.ActivateApp() : social.Init(&InitCallback);
}

void FacebookStaticLogic::InitCallback() {
    SocialLogin& social = Service<SocialLogin>();
    social.IsInitialized() ? social.ActivateApp() : Debug::Log("Failed to Initialize the Facebook SDK");
}

void FacebookStaticLogic::Login() {
    Service<SocialLogin>().LogInWithReadPermissions({"public_profile", "email"}, &AuthCallback);
}

// Called when the player has finished or cancelled the login. The result doesn't contain the player's name.
void FacebookStaticLogic::AuthCallback() {
    // The timestamp in the result is in ticks of 100 ns since the year 1.
    constexpr int64_t kTicksAMillisecond = 10'000, kTicksAt1970 = 621'355'968'000'000'000;
    const auto access = Service<SocialLogin>().CurrentAccessToken();
    if (!access) return Debug::Log("User cancelled login");
    ChannelBridge::Instance().LoginResultCallback(
        PrintCompact(Json::Members{{"open_id", access->userId},
                                   {"username", std::string()},
                                   {"session_key", access->token},
                                   {"channel_id", std::string(CHANNEL)},
                                   {"timestamp", kTicksAt1970 + Clock::Current().Wall() * kTicksAMillisecond}}));
}

}  // namespace Quillory
