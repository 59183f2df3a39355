/*
 * Gives scripts a singleton through which they report milestones such as logins, new characters
 * and new levels. Each call goes on to the client that `SDKClientManager` supplies, whose methods
 * are empty, so a report has no effect. Scripts get the object from the `Instance` property and
 * call the exported methods on it.
 */
#include "core/lua/binding/ScriptExport.h"
#include "core/managers/Singleton.h"
#include "platform/channel/SDKClientManager.h"

namespace Quillory {

/// Placeholder for the client of a user acquisition service: all calls do nothing.
class BuyUserMonitorSDKClient final : public IClient {
public:
    void Init() override {}
    void Register() {}
    void Login(const std::string& /*account*/) {}
    void Logout(const std::string& /*account*/) {}
    void WatchAd(const std::string& /*account*/) {}
    void EnterServer(const std::string& /*account*/, int32_t /*serverId*/, const std::string& /*serverName*/) {}
    void CreateRole(const std::string& /*account*/, const std::string& /*roleName*/) {}
    void LevelUp(const std::string& /*account*/, int32_t /*level*/) {}
};

/// Lets scripts report the player's milestones for user acquisition.
class BuyUserMonitorReportManager final : public Singleton<BuyUserMonitorReportManager>, public Tracked {
public:
    void Init() { Client().Init(); }
    void Register() { Client().Register(); }
    void Login(const std::string& account) { Client().Login(account); }
    void Logout(const std::string& account) { Client().Logout(account); }
    void WatchAd(const std::string& account) { Client().WatchAd(account); }
    void EnterServer(const std::string& account, int32_t serverId, const std::string& serverName) {
        Client().EnterServer(account, serverId, serverName);
    }
    void CreateRole(const std::string& account, const std::string& roleName) { Client().CreateRole(account, roleName); }
    void LevelUp(const std::string& account, int32_t level) { Client().LevelUp(account, level); }

private:
    // Looks the client up on each call, so the manager keeps no reference and no state of its own.
    // The template argument alone selects the client.
    static BuyUserMonitorSDKClient& Client() { return SDKClientManager::GetClient<BuyUserMonitorSDKClient>(); }
};

// A new kind of report needs a method in the client, a forwarding method in the manager and an
// entry here. Without the entry, scripts can't call it.
SCRIPT_CLASS(BuyUserMonitorReportManager) {
    // The lambda turns the reference into a pointer for the property.
    exports.Property<[] { return &BuyUserMonitorReportManager::Instance(); }>("Instance");
    exports.Function<&BuyUserMonitorReportManager::Init>();
    exports.Function<&BuyUserMonitorReportManager::Register>();
    exports.Function<&BuyUserMonitorReportManager::Login>();
    exports.Function<&BuyUserMonitorReportManager::Logout>();
    exports.Function<&BuyUserMonitorReportManager::WatchAd>();
    exports.Function<&BuyUserMonitorReportManager::EnterServer>();
    exports.Function<&BuyUserMonitorReportManager::CreateRole>();
    exports.Function<&BuyUserMonitorReportManager::LevelUp>();
}

}  // namespace Quillory
