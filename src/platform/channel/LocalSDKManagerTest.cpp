#include "platform/channel/LocalSDKManager.h"

#include "core/Settings.h"
#include "core/lua/ScriptTest.h"
#include "core/tasks/CoroutineManager.h"
#include "platform/channel/ChannelSDKManager.h"
#include "platform/channel/QuillorySDKTool.h"
#include "platform/telemetry/TelemetryServices.h"
#include "platform/testing/FakeServices.h"

namespace Quillory {

using ::testing::ElementsAre;
using ::testing::HasSubstr;

class LocalSDKManagerTest : public ScriptTest {
protected:
    LocalSDKManagerTest() {
        Settings::Set("device-id", "phone");
        InitManagers<CoroutineManager, LuaManager, LocalSDKManager>();
        Start(
            "heard = {} function Hear(name) return function(text) print(name) "
            "heard[#heard + 1] = name .. ':' .. tostring(text) end end sdk = LocalSDKManager.Instance "
            "sdk:SetListener(Hear('in'), Hear('out'), nil, Hear('bound'), nil, Hear('changed'), nil)");
    }
    /// Runs a script. Returns what the listeners have received since the last call, as "NAME:TEXT" for each call.
    std::string Heard(const std::string& code = "") {
        return Eval(code + " local text = table.concat(heard, ' ') heard = {} return text");
    }
    /// Returns the text that a listener receives after a login.
    static std::string Account(const char* id, const char* token, int type) {
        return "{" +
               Format(R"("m_id":"{0}","m_IdentityToken":"{1}","m_displayName":"","m_loginType":{2})", id, token, type) +
               "}";
    }
    static void AnswerLogin(const std::string& text) {
        HostApplication::Reply("ChannelSDK", "LoginResultCallback", text);
    }
    /// Checks that neither the log nor these errors, if any are expected, contain the device's ID or the key of a
    /// session.
    void ExpectNoSecretsInLog(const std::vector<std::string>& errors = {}) {
        for (const auto& lines : {errors, TakeLog(), TakeWarnings()})
            EXPECT_THAT(lines, Each(Not(AnyOf(HasSubstr("SECRET"), HasSubstr("phone")))));
    }
    /// Returns the methods of the host application that this channel calls when the player logs in, logs out, and
    /// creates or uses a character, and when the game exits.
    std::string HostMethodsOf(ChannelType type) {
        ChannelSDKManager& channels = ChannelSDKManager::Instance();
        channels.SDK_SetCurrentChannel(type);
        if (ChannelSDK* channel = channels.CurrentChannel()) channel->m_ActivityName = "H";
        channels.SDK_Login();
        channels.SDK_Logout();
        // Report the creation of a character (1), its login (0) and its new level (2). There is no type 3. The
        // character has the ID 42, the name "Ann" and the level 7.
        Eval("for _, type in ipairs({1, 0, 2, 3}) do sdk:ReportData(12, 's', '42', 'o', 'Ann', 5, 7, type) end");
        LocalSDKManager::Instance()->AdRecord(AdState::START_PLAY, "", "");
        // Exit in both ways: immediately (0), and after asking the player (1).
        LocalSDKManager::Instance()->Exit();
        channels.SDK_Exit(1);

        std::string calls;
        for (const std::string& call : host.TakeCalls()) calls += call.substr(std::strlen("H.")) + " ";
        return calls;
    }

    FakeHost& host = UseService<HostApplication, FakeHost>();
    FakeSocialLogin& social = UseService<SocialLogin, FakeSocialLogin>();
};

TEST_F(LocalSDKManagerTest, GuestIsIdentifiedByDevice) {
    EXPECT_EQ(Heard("sdk:showLogin() sdk:SignOut()"), "in:" + Account("phone", "", 0));
    ExpectNoSecretsInLog();
}

TEST_F(LocalSDKManagerTest, SignsInThroughHostApplication) {
    EXPECT_EQ(Heard("sdk:SaveLoginType(4) sdk:showLogin()"), "");
    EXPECT_THAT(host.TakeCalls(), ElementsAre()) << "there is no login of type 4 on this device";
    EXPECT_EQ(Heard("sdk:SaveLoginType(2) sdk:showLogin()"), "");
    EXPECT_THAT(host.TakeCalls(), ElementsAre("com.quillory.gpsdk.MainActivity.Login()"));
    AnswerLogin(R"({"open_id":42,"session_key":"SECRET"})");
    EXPECT_EQ(Heard(), "in:" + Account("42", "SECRET", 2));

    EXPECT_EQ(Heard("sdk:SignOut()"), "") << "should wait for the host's answer";
    HostApplication::Reply("ChannelSDK", "LogoutCallback", "bye");
    EXPECT_EQ(Heard(), "out:");
    ExpectNoSecretsInLog();
}

TEST_F(LocalSDKManagerTest, RejectsInvalidLoginAnswers) {
    Heard("sdk:SaveLoginType(2) sdk:showLogin()");
    const std::string malformed = R"({"session_key":"SECRET")", nestedTooDeeply = std::string(9000, '[') + "SECRET";
    const std::string tooLong = std::string(1 << 20, ' ') + "SECRET";
    for (const std::string& answer : {malformed, nestedTooDeeply, tooLong}) AnswerLogin(answer);

    // Without the player's `open_id`, an answer is ignored. Only this channel also reports an error.
    const std::string withoutId = R"({"session_key":"SECRET"})";
    AnswerLogin(withoutId);
    ChannelSDKManager::Instance().SDK_SetCurrentChannel(ChannelType::Xiao7);
    AnswerLogin(withoutId);

    EXPECT_EQ(Heard(), "");
    const std::vector<std::string> errors = TakeErrors();
    EXPECT_THAT(errors, ElementsAre(HasSubstr("cannot be read"), HasSubstr("cannot be read"), HasSubstr("too long"),
                                    "Json 解析失败 open_id"));
    ExpectNoSecretsInLog(errors);
}

TEST_F(LocalSDKManagerTest, SignsInThroughSocialNetwork) {
    EXPECT_EQ(Heard("sdk:SignInOnBindAccount(3)"), "") << "a cancelled login calls no listener";
    social.access = {"friend", "SECRET"};
    EXPECT_EQ(Heard("sdk:SignInOnBindAccount(3) sdk:SignInOnChangeAccount(3) sdk:SignOut()"),
              "bound:" + Account("friend", "SECRET", 3) + " changed:" + Account("friend", "SECRET", 3));
    ExpectNoSecretsInLog();
}

TEST_F(LocalSDKManagerTest, ChannelsCallTheirHostMethods) {
    // `UploadRoleInfo` receives the character's name, its ID, what has happened (created, logged in or new level), and
    // the level.
    const std::string upload =
        "Login() Logout() UploadRoleInfo('Ann','42','0','1') UploadRoleInfo('Ann','42','1','7') "
        "UploadRoleInfo('Ann','42','2','7') ";
    const std::pair<ChannelType, std::string> cases[] = {
        {ChannelType::Bilibili, "Login() Logout() CreateRole('Ann','42') NotifyZone('Ann','42') "},
        {ChannelType::GooglePlayGames, "Login() "},
        {ChannelType::Huawei, "Login() "},
        {ChannelType::Quick, upload + "Exit(0) CheckHasExitDialog() Exit(1) "},
        {ChannelType::Quillory, "Login() Logout() "},
        {ChannelType::Xiao7, upload + "Exit() Exit() "},
        {ChannelType::Yingyongbao, "Login() "},
        {ChannelType::Facebook, ""},
        {ChannelType::None, ""}};
    host.results["CheckHasExitDialog"] = true;
    for (const auto& [type, methods] : cases) EXPECT_EQ(HostMethodsOf(type), methods) << static_cast<int>(type);
}

TEST_F(LocalSDKManagerTest, ChannelWithoutHostClassLogsError) {
    ChannelSDKManager::Instance().SDK_SetCurrentChannel(ChannelType::Huawei);
    ChannelSDKManager::Instance().SDK_Login();
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("CallSdk error:")));
}

// Services that write the names of events to the log.
struct LoggingAttribution : AttributionService {
    void SendEvent(const std::string& name, const EventProperties&) override { Debug::Log(name); }
};
struct LoggingCloud : CloudLogService {
    void Put(const EventProperties& record) override { Debug::Log("cloud " + record.Text("eventId")); }
};
struct LoggingAnalytics : AnalyticsService {
    void Track(const std::string& name, const EventProperties&) override { Debug::Log(name); }
};

TEST_F(LocalSDKManagerTest, ReportsRewardedAdBeforeCallingScript) {
    UseService<AttributionService, LoggingAttribution>();
    UseService<CloudLogService, LoggingCloud>();
    UseService<AnalyticsService, LoggingAnalytics>();
    UseService<AdsService, FakeAds>();
    TakeLog();
    // Only listen to the reward and the end of the ad. The first one receives a text, which is empty here.
    EXPECT_EQ(
        Heard("sdk:InitAd() sdk:SetRewardedAdListener(nil, nil, nil, nil, nil, Hear('paid'), nil, Hear('closed')) "
              "sdk:LoadRewardAd() if sdk:IsRewardAdReady() then sdk:ShowRewardAd('shop') end"),
        "paid: closed:nil");
    // The cloud log and the analytics service receive every event. The attribution service only receives those with
    // "af_" in their names.
    EXPECT_THAT(TakeLog(), ElementsAre("cloud INSERT_AD_LOAD", "INSERT_AD_LOAD", "af_reward_ad_show",
                                       "cloud REWARD_AD_SHOW_SUCCESS", "REWARD_AD_SHOW_SUCCESS",
                                       "af_reward_ad_complete", "cloud REWARD_AD_GETREWARD", "REWARD_AD_GETREWARD",
                                       HasSubstr("paid"), HasSubstr("closed")));
}

TEST_F(LocalSDKManagerTest, MissingAdFailsOncePerListener) {
    Eval("for i = 1, 2 do sdk:SetInterstitialAdListener(nil, Hear('failed')) end sdk:LoadInterstitial()");
    RunFrames(2);
    EXPECT_EQ(Heard(), "failed:nil failed:nil");
    const TelemetryEvent& event = Service<AnalyticsService>().LastEvents().back();
    EXPECT_EQ(event.name, "INSERT_AD_LOAD_FAIL");
    EXPECT_EQ(event.properties.Text("code"), "509") << "should be `AdsService::kNoAd`";
    LocalSDKManager::AdErrorLog("no fill");
    EXPECT_THAT(TakeErrors(), ElementsAre("no fill"));
}

TEST_F(LocalSDKManagerTest, HostInstallsPackages) {
    EXPECT_FALSE(QuillorySDKTool::Install("http://a/b.apk")) << "should need the tool's object";
    auto& tool = SceneObject::Create("QuillorySdkObject").AddComponent<QuillorySDKTool>();

    // The tool first requests the permissions that haven't been granted yet.
    host.granted = {"android.permission.READ_EXTERNAL_STORAGE"};
    EXPECT_TRUE(QuillorySDKTool::Install("http://a/b.apk"));
    EXPECT_THAT(host.TakeCalls(),
                ElementsAre(HasSubstr("WRITE"), HasSubstr("INSTALL"),
                            "activity.SetApkDowloaCfg('http://a/b.apk','" + Folders::PersistentData() + "')"));

    // The host reports the progress as a fraction.
    for (const auto& [report, percent] : {std::pair("0.4567", 45), {"1", 100}, {"nan", 0}}) {
        HostApplication::Reply("QuillorySdkObject", "ApkDowloadCallback", report);
        EXPECT_EQ(tool.GetSDKUpdateProgress(), percent);
    }
    host.failing = {"SetApkDowloaCfg"};
    EXPECT_FALSE(QuillorySDKTool::Install("http://a/b.apk"));
    EXPECT_THAT(TakeErrors().back(), HasSubstr("CallSdk error:"));
}

}  // namespace Quillory
