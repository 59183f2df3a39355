/*
 * Replaces the device, login, ads, dialog and ping services with objects that tests control
 * through public members. A test fills in the answers first, runs the code under test, and then
 * looks at what was recorded, such as the host calls, the open dialogs or the number of pings
 * started. No fake contacts a real service or waits: the answers come straight from these members.
 */
#pragma once

#include <map>
#include <set>

#include "engine/base/Format.h"
#include "platform/Service.h"
#include "platform/channel/AdsService.h"
#include "platform/channel/SocialLogin.h"
#include "platform/device/HostApplication.h"
#include "platform/device/NativeDialogs.h"
#include "platform/probe/PingService.h"

// Fakes of external services for tests, used like `UseService<HostApplication, FakeHost>()`.

namespace Quillory {

/// Records each call as "target.method(arguments)". Calls return the value in `results` or, if there is none, an object
/// named after the member.
class FakeHost final : public HostApplication {
public:
    // The call is recorded before the result is looked up, so a call that fails still appears in
    // the list. Passing the string "x" and a null to method "b" of class "A" gives
    // "A.b('x',null)".
    HostValue CallStatic(const std::string& className, const std::string& method, const HostArguments& args) override {
        std::string text;
        for (const HostValue& value : args) text += (text.empty() ? "" : ",") + std::visit(Print(), value);
        calls.push_back(className + "." + method + "(" + text + ")");
        return GetStatic(className, method);
    }
    // Only the member's name counts, not its class, so one entry in `results` or `failing` serves
    // that name on every class and object. `failing` is checked first and wins over a result.
    // Reading a field isn't recorded.
    HostValue GetStatic(const std::string&, const std::string& member) override {
        if (failing.contains(member)) throw Error(member + " failed");
        return results.contains(member) ? results[member] : HostObject{member};
    }
    // The handle takes the place of the class name. As an object returned by default is named
    // after its member, a chain of calls stays readable: what "getWindow" returns is recorded as
    // "getWindow.method(...)" when it is called.
    HostValue Call(const HostObject& object, const std::string& method, const HostArguments& args) override {
        return CallStatic(object.handle, method, args);
    }
    HostValue Get(const HostObject& object, const std::string& field) override {
        return GetStatic(object.handle, field);
    }
    HostObject CurrentActivity() override { return {"activity"}; }
    bool HasPermission(const std::string& name) override { return granted.contains(name); }
    // Records the bare name and grants nothing. A test that simulates consent must add the name to
    // `granted` itself.
    void RequestPermission(const std::string& name) override { calls.push_back(name); }

    // Empties the list, so that the next check sees only newer calls.
    std::vector<std::string> TakeCalls() { return std::exchange(calls, {}); }

    std::map<std::string, HostValue> results;
    std::set<std::string> failing, granted;

private:
    struct Print {
        std::string operator()(std::monostate) const { return "null"; }
        std::string operator()(const HostObject& object) const { return object.handle; }
        std::string operator()(const std::string& text) const { return "'" + text + "'"; }
        std::string operator()(auto value) const { return std::to_string(value); }
    };

    std::vector<std::string> calls;
};

class FakeSocialLogin final : public SocialLogin {
public:
    std::optional<AccessToken> CurrentAccessToken() const override { return access; }
    std::optional<AccessToken> access;
};

/// Reports a rewarded ad as completed as soon as it is shown.
class FakeAds final : public AdsService {
public:
    bool IsRewardedVideoAvailable() override { return true; }
    void ShowRewardedVideo() override {
        using enum AdEvent;
        // `Rewarded` is raised before `RewardedClosed`, and all five events are raised before this
        // method returns.
        for (const AdEvent event : {RewardedOpened, RewardedStarted, RewardedEnded, Rewarded, RewardedClosed})
            Raise({event});
    }
};

class FakeDialogs final : public NativeDialogs {
public:
    void Show(const NativeAlert& alert) override { shown.push_back(alert); }
    void Close(int id) override {
        // An unknown ID changes nothing.
        std::erase_if(shown, [&](const NativeAlert& alert) { return alert.id == id; });
    }
    std::vector<NativeAlert> shown;
};

/// Simulates pings. A ping is answered as soon as `times` contains a time for the address.
class FakePings final : public PingService {
public:
    std::unique_ptr<SentPing> Start(const std::string& address) override {
        ++started;
        // `times[address]` creates an empty entry for an unknown address, so that the ping has
        // something to refer to.
        return std::make_unique<FakePing>(times[address]);
    }
    std::map<std::string, std::optional<int>> times;
    int started = 0;

private:
    struct FakePing final : SentPing {
        explicit FakePing(const std::optional<int>& answer) : time(answer) {}
        std::optional<int> Time() override { return time; }
        // A reference, so that a time the test sets after the start is still seen. Other
        // insertions into the map don't move the entry, but it must not be erased while the ping
        // exists.
        const std::optional<int>& time;
    };
};

}  // namespace Quillory
