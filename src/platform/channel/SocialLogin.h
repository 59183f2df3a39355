#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/Delegate.h"

namespace Quillory {

/// Login through a social network. Use `Service<SocialLogin>()` to get the current implementation. The default cancels
/// every login.
class SocialLogin {
public:
    struct AccessToken {
        std::string userId;
        std::string token;
    };

    virtual ~SocialLogin() = default;
    virtual bool IsInitialized() const { return mStarted; }
    virtual void Init(const Delegate<void()>& done) {
        mStarted = true;
        done();
    }
    virtual void ActivateApp() {}
    virtual void LogInWithReadPermissions(const std::vector<std::string>&, const Delegate<void()>& done) { done(); }
    /// Returns the player's access token; nullopt if nobody is signed in.
    virtual std::optional<AccessToken> CurrentAccessToken() const { return std::nullopt; }

private:
    bool mStarted = false;
};

/// Signs the player in to the social network, and passes the result to `ChannelBridge` as the host application would.
struct FacebookStaticLogic {
    static constexpr const char* CHANNEL = "fb";

    static void Init();
    static void Login();

private:
    static void InitCallback();
    static void AuthCallback();
};

}  // namespace Quillory
