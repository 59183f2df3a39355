/*
 * Tests which events reach the cloud log, the analytics service, the attribution service and the
 * lobby, and with which properties. Most tests drive the managers through Lua, as the game's
 * scripts do, and then read the events that the services have recorded. `DataPostManager` and
 * `AFSdkManager` read settings and services when they start, so a test that needs special ones has
 * to install them before that. Purchases need a connected lobby, so their fixture adds a local
 * peer and exchanges messages with it until a condition is met.
 */
#include "platform/telemetry/DataPostManager.h"

#include "core/Settings.h"
#include "core/lua/ScriptTest.h"
#include "engine/application/Application.h"
#include "net/NetManager.h"
#include "net/testing/TestPeer.h"
#include "platform/telemetry/AFSdkManager.h"
#include "platform/telemetry/TelemetrySources.h"
#include "platform/telemetry/TencentLogManager.h"
#include "platform/testing/FakeServices.h"
#include "protocol/codec/Codec.h"
#include "protocol/messages/Common.h"
#include "protocol/messages/Lobby.h"

namespace Quillory {

using namespace PbProtocol;

// `Eval` returns a script's result as text. Scripts that return nothing are therefore compared
// with an empty text.
class DataPostManagerTest : public ScriptTest {
protected:
    /// Posts six events with this upload mask. Returns the names of those that were sent.
    std::vector<std::string> Posted(const std::string& mask) {
        // The source stays installed after this method returns, so it holds its own copy of the
        // mask rather than a reference to the parameter.
        Runtime::State<TelemetrySources>().uploadMask = [mask] { return mask; };
        // The services keep the events of earlier calls, so only those behind this position belong
        // to the current one.
        const size_t before = analytics.LastEvents().size();
        // The last two numbers have no names in the enum. They show that such types are filtered
        // like others and sent under their number.
        for (const int type :
             {int(FDT_GAME_START), int(FDT_INIT_BUNDLE), int(FDT_FPS), int(INSERT_AD_CLOSE), 99, 330000}) {
            DataPostManager::sharedInstance().PostData(static_cast<FunnelDataType>(type), "");
        }
        std::vector<std::string> names;
        for (size_t i = before; i < analytics.LastEvents().size(); ++i) names.push_back(analytics.LastEvents()[i].name);
        // The mask is applied before either service is called, so both must have received equally
        // many events.
        EXPECT_EQ(cloud.LastEvents().size(), analytics.LastEvents().size());
        return names;
    }

    /// Starts the scripts and the manager for the attribution service, which then reports the launch of the game.
    void StartAttribution() {
        // `AFSdkManager::Init` already reports the launch with this ID, so it has to be set before
        // the managers are initialized.
        Settings::Set("device-id", "me");
        Runtime::State<TelemetrySources>().playerId = [] { return int64_t{12}; };
        InitManagers<LuaManager, AFSdkManager>();
        Start();
    }

    AnalyticsService& analytics = Service<AnalyticsService>();
    CloudLogService& cloud = Service<CloudLogService>();
};

TEST_F(DataPostManagerTest, PostsOnlyGroupsInUploadMask) {
    using ::testing::ElementsAre;
    // Each bit of the mask selects a group of 10000 event types: 5 selects the groups 0 and 2, 2 selects group 1. The
    // groups from 32 on use the same bits again, so the type 330000 belongs to group 1.
    EXPECT_THAT(Posted("5"), ElementsAre("FDT_GAME_START", "FDT_FPS", "99"));
    EXPECT_THAT(Posted("2"), ElementsAre("FDT_INIT_BUNDLE", "330000"));
    // Zero is a valid mask without any group, unlike the empty text below, which counts as no
    // mask.
    EXPECT_THAT(Posted("0"), ElementsAre());
    EXPECT_EQ(Posted("").size(), 6u) << "should send everything without a mask";
    // If the leading 5 were accepted as the mask, only three of the six events would be sent.
    EXPECT_EQ(Posted("5x").size(), 6u) << "should ignore an invalid mask";
}

// Covers each kind of value that scripts can store: whole number, fraction, boolean and text. The
// call with nil checks that a missing map is ignored instead of causing an error.
TEST_F(DataPostManagerTest, SendsScriptPropertiesToBothServices) {
    Runtime::State<TelemetrySources>().AppVersion = [] { return "2.1.0"; };
    Application::Current().carrierNetwork = true;
    EXPECT_EQ(Eval(R"(
                  local post = DataPostManager.sharedInstance
                  post.iUid = '77'
                  local map = post:GetEventPropertiesDic()
                  for key, value in pairs({count = 7, part = 0.5, yes = true, nothing = '', text = 'x'}) do
                      post:AddKeyValueToDictionary(map, key, value)
                  end
                  post:AddKeyValueToDictionary(nil, 'a', 1)
                  post:PostData(FunnelDataType.FDT_PING, 'tag', map)
                  return post:GetPhoneMessages().platform_id)"),
              "2")
        << "should be the default";
    // The time since startup is left out, because its value differs from run to run. The entries
    // are looked up one by one, since events contain further properties and `pairs` has no fixed
    // order.
    const EventProperties wanted{{"count", 7},      {"part", 0.5},        {"yes", true},           {"text", "x"},
                                 {"UserID", "77"},  {"Version", "2.1.0"}, {"eventId", "FDT_PING"}, {"network", "3G/4G"},
                                 {"Platform", "2"}, {"Source", "Client"}, {"tagName", "tag"}};
    for (const auto* events : {&analytics.LastEvents(), &cloud.LastEvents()}) {
        ASSERT_EQ(events->size(), 1u);
        for (const auto& entry : wanted) EXPECT_THAT(events->front().properties, ::testing::Contains(entry));
        // Analytics leaves this out only because the cloud log has removed it from the common map
        // before.
        EXPECT_FALSE(events->front().properties.Find("nothing")) << "should leave out empty texts";
    }
}

// The second event is posted without a map, so it falls back to the shared one, which still holds
// the first event's values until `PostData` clears it.
TEST_F(DataPostManagerTest, EventWithoutPropertiesOnlyDescribesDevice) {
    EXPECT_EQ(Eval(R"(
                  local post = DataPostManager.sharedInstance
                  local map = post:GetEventPropertiesDic()
                  post:AddKeyValueToDictionary(map, 'count', 7)
                  post:PostData(FunnelDataType.FDT_PING, 'tag', map)
                  post:PostData('Custom', ''))"),
              "");
    for (const auto* events : {&analytics.LastEvents(), &cloud.LastEvents()}) {
        ASSERT_EQ(events->size(), 2u);
        // "tagName" is missing for a different reason than "count": the second event has an empty
        // tag, and empty texts are removed before sending.
        EXPECT_FALSE(events->back().properties.Find("count") || events->back().properties.Find("tagName"))
            << "should not contain anything from the event before";
    }
    EXPECT_EQ(analytics.LastEvents().back().name, "Custom");
    // The event itself doesn't carry the device's name. It comes from the properties that the
    // constructor registers for all analytics events, just as the device type below comes from the
    // common fields of the cloud log.
    EXPECT_TRUE(analytics.LastEvents().back().properties.Find("DeviceName"));
    EXPECT_EQ(cloud.LastEvents().back().properties.Text("DeviceType"), "Desktop");
    EXPECT_NE(DataPostManager::sharedInstance().kProcessorType, "") << "should be known on all processors";
}

TEST_F(DataPostManagerTest, TakesUserCountryFromLocaleOrLanguage) {
    // The locale, the language and the fake host must be in place before the first call of
    // `sharedInstance`, because the constructor reads the language and the advertising ID and
    // keeps them. The locale and the language name different countries, so that the two sources
    // can't be confused.
    Settings::Set("language", "ko_KR.UTF-8");
    Application::Current().language = SystemLanguage::French;
    UseService<HostApplication, FakeHost>().results["getId"] = "advert";
    DataPostManager& manager = DataPostManager::sharedInstance();
    EXPECT_EQ(manager.kDeviceIDFA, "advert");
    // The first report contains the country of the locale. Later ones contain the device's language instead.
    manager.OnGameInitFinish();
    const std::string id = analytics.UserProperties().Text("DeviceID");
    EXPECT_EQ(id.size(), 32u);
    EXPECT_EQ(analytics.UserProperties().Text("country"), "KOR") << "should be the country of the locale";
    manager.SetUserProperties();
    // Both reports must describe the same device; only the country may change.
    EXPECT_EQ(analytics.UserProperties().Text("DeviceID"), id);
    EXPECT_EQ(analytics.UserProperties().Text("country"), "fra") << "should be the device's language";
}

TEST_F(DataPostManagerTest, CloudLogSkipsEmptyValues) {
    TencentLogManager& log = TencentLogManager::Instance();
    log.AddCommonField("early", "x");  // Ignored, because there are no common fields yet.
    // Property "b" has an empty text and "c" has no value at all. Both kinds have to be dropped.
    EventProperties record{{"a", "x"}, {"b", ""}, {"c", {}}}, empty{{"b", ""}};
    TencentLogManager::_addKeyValue(record, "a", "y");  // Doesn't replace an existing value.
    log.Report(&record);
    // Nothing is left of this record once its empty value is removed, so it must not produce an
    // event. That is why one event is expected after two reports.
    log.Report(&empty);
    ASSERT_EQ(cloud.LastEvents().size(), 1u);
    EXPECT_THAT(cloud.LastEvents()[0].properties, ::testing::ElementsAre(EventProperties::Entry("a", "x")));
    // `Report` removes the empty values from the caller's own map, not from a copy.
    // `DataPostManager` depends on this when it passes the same map on to analytics.
    EXPECT_EQ(record.size(), 1u);
}

// The launch is reported by `Init`, before the script runs, so it comes first. The script keeps
// using the same map for its two events: the first report clears it, and "again" arrives without
// "level".
TEST_F(DataPostManagerTest, ReportsLaunchLoginAndScriptEventsToAttribution) {
    StartAttribution();
    EXPECT_EQ(Eval(R"(AFSdkManager.AFReportLoginEvent(true)
                  local map = AFSdkManager.GetEventDataDic()
                  AFSdkManager.AddKeyValueToDictionary(map, "level", "3")
                  AFSdkManager.AFReportData("up", map)
                  AFSdkManager.AFReportData("again", map))"),
              "");
    // Each event becomes one line, such as "up level=3", so that a single comparison checks names,
    // properties and order.
    std::vector<std::string> sent;
    for (const TelemetryEvent& event : Service<AttributionService>().LastEvents()) {
        std::string text = event.name;
        for (const auto& [key, value] : event.properties) text += " " + key + "=" + ToText(value);
        sent.push_back(text);
    }
    EXPECT_THAT(sent, ::testing::ElementsAre("af_launch af_customer_user_id=me",
                                             "af_login af_customer_user_id=me af_user_id=12", "up level=3", "again"))
        << "sending an event should clear its properties";
    // This call returns the values without sending them.
    EXPECT_EQ(AFSdkManager::AFReportLaunchEvent().Text("af_customer_user_id"), "me");
}

TEST_F(DataPostManagerTest, LevelUpIsNotReportedToAttribution) {
    StartAttribution();
    EXPECT_EQ(Eval("BuyUserMonitorReportManager.Instance:LevelUp('a', 3)"), "");
    // The launch is reported when the manager starts, so one event is there before the script does
    // anything.
    EXPECT_EQ(Service<AttributionService>().LastEvents().size(), 1u) << "should only contain the launch";
}

TEST_F(DataPostManagerTest, AnswersOfAttributionAreOnlyLogged) {
    // Records the log calls instead of passing them on, so the test can compare the method names
    // and texts.
    struct Logging : AttributionService {
        void Log(const std::string& method, const std::string& text) override { lines.push_back(method + " " + text); }
        std::vector<std::string> lines;
    };
    // The replacement has to be installed before the manager starts, so that `Init` already works
    // with it.
    const auto& attribution = UseService<AttributionService, Logging>();
    StartAttribution();
    // The callbacks are called through the interface that `Init` hands to the service.
    IConversionListener& listener = *AFSdkManager::Instance();
    listener.onConversionDataSuccess("1");
    listener.onConversionDataFail("2");
    listener.onAppOpenAttribution("3");
    listener.onAppOpenAttributionFailure("4");
    EXPECT_THAT(attribution.lines,
                ::testing::ElementsAre("didReceiveConversionData 1", "didReceiveConversionDataWithError 2",
                                       "onAppOpenAttribution 3", "onAppOpenAttributionFailure 4"));
}

/// A game that is connected to a lobby.
class PurchaseReportTest : public DataPostManagerTest {
protected:
    void SetUp() override {
        Settings::Set("device-id", "me");
        // `AFSdkManager` isn't initialized here. Its reporting functions are static and work
        // without an instance, and no launch event is sent that would disturb the check for an
        // empty list of events.
        InitManagers<LuaManager>();
        Start("function OnPeerConnected() connected = true end");
        NetManager::Instance().Init();
        NetManager::Instance().TurnGameServer = false;
        NetManager::Instance().ConnectServer(LobbyService, "127.0.0.1", lobby.link->port, EProtocolType_Tcp);
        // The script sets the variable when the connection is established. Purchases sent before
        // that might not reach the lobby, so each test starts only afterwards.
        ASSERT_TRUE(RunUntil([&] { return Eval("return connected") == "true"; }));
    }
    /// Lets the game and the lobby exchange messages until the condition is met. Returns false if that takes too long.
    bool RunUntil(const std::function<bool()>& condition) {
        const auto exchangeMessages = [&] {
            // Time moves on by 10 ms per step under the test's control, so waiting doesn't depend
            // on the real clock.
            clock.Advance(0.01);
            lobby.Poll(clock.Steady());
            NetManager::Instance().Update();
        };
        return StepUntil(exchangeMessages, condition);
    }

    // The peer is created together with the fixture, before `SetUp` runs, so its port is known
    // when the game connects.
    TestPeer lobby{std::make_unique<PeerTcpLink>()};
};

TEST_F(PurchaseReportTest, SendsPurchasesToLobby) {
    // Report two purchases. Sending the first one clears its properties, so the second one has none.
    EXPECT_EQ(Eval(R"(local Add, map = AFSdkManager.AddKeyValueToDictionary, AFSdkManager.GetEventDataDic()
                  Add(map, "af_currency", "EUR")
                  Add(map, "af_revenue", "1.99")
                  AFSdkManager.AFReportData("af_purchase", map)
                  AFSdkManager.AFReportData("af_purchase", map))"),
              "");
    ASSERT_TRUE(RunUntil([&] { return lobby.frames.size() == 2; }));

    // The lobby expects a backslash before each quotation mark.
    const C2LobbyAppsflyerLogReportReq sent{.appsflyerId = "me",
                                            .eventName = "af_purchase",
                                            .eventValue = R"({\"af_currency\" : \"EUR\",\"af_revenue\" : \"1.99\"})",
                                            .eventCurrency = "EUR"};
    constexpr int32_t kLogReport = 983131;
    // Compares the message number and the encoded body, so a change to either the number or the
    // encoding of the fields is noticed.
    EXPECT_EQ(lobby.frames[0], (TestPeer::Frame{kLogReport, Encode(sent)}));
    // The first report has cleared the map, so the second purchase has no entries to format and
    // only the braces remain.
    EXPECT_EQ(Decode<C2LobbyAppsflyerLogReportReq>(lobby.frames[1].body).eventValue, "{}");
    EXPECT_TRUE(Service<AttributionService>().LastEvents().empty()) << "the lobby reports purchases itself";
}

}  // namespace Quillory
