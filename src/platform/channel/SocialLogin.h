#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/Delegate.h"

namespace Quillory {

/// The sign-in of a social network: `Service<SocialLogin>()`. The default starts quietly and cancels each sign-in.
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
    /// The token of the player; none while nobody is signed in.
    virtual std::optional<AccessToken> CurrentAccessToken() const { return std::nullopt; }

private:
    bool mStarted = false;
};

/// Signs in at the social network, and answers as the host application would.
struct FacebookStaticLogic {
    static constexpr const char* CHANNEL = "fb";

    static void Init();
    static void Login();

private:
    static void InitCallback();
    static void AuthCallback();
};

}  // namespace Quillory
