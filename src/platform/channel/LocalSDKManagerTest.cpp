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

    FakeHost& host = UseService<HostApplication, FakeHost>();
    FakeSocialLogin& social = UseService<SocialLogin, FakeSocialLogin>();
};

TEST_F(LocalSDKManagerTest, SignsInWithoutLoggingSecrets) {
    // Each script returns which listeners it has called. Without a login type, the player is a guest, whose account is
    // the device's ID.
    EXPECT_EQ(Heard("sdk:showLogin() sdk:SignOut()"), "in:" + Account("phone", "", 0));

    // Type 4 has no login on this device. Type 2 signs in through the host application.
    EXPECT_EQ(Heard("sdk:SaveLoginType(4) sdk:showLogin() sdk:SaveLoginType(2) sdk:showLogin()"), "");
    EXPECT_THAT(host.TakeCalls(), ElementsAre("com.quillory.gpsdk.MainActivity.Login()"));
    // Answers that are malformed, nested too deeply or too long are reported as errors.
    for (const std::string& broken : {std::string(R"({"session_key":"SECRET")"), std::string(9000, '[') + "SECRET",
                                      std::string(1 << 20, ' ') + "SECRET"}) {
        AnswerLogin(broken);
    }
    // An answer without the player's `open_id` is ignored.
    AnswerLogin(R"({"session_key":"SECRET"})");
    EXPECT_EQ(Heard(), "");
    AnswerLogin(R"({"open_id":42,"session_key":"SECRET"})");
    EXPECT_EQ(Heard(), "in:" + Account("42", "SECRET", 2));

    // Type 3 signs in through a social network.
    EXPECT_EQ(Heard("sdk:SignInOnBindAccount(3)"), "") << "a cancelled login calls no listener";
    social.access = {"friend", "SECRET"};
    EXPECT_EQ(Heard("sdk:SignInOnBindAccount(3) sdk:SignInOnChangeAccount(3) sdk:SignOut()"),
              "bound:" + Account("friend", "SECRET", 3) + " changed:" + Account("friend", "SECRET", 3));
    HostApplication::Reply("ChannelSDK", "LogoutCallback", "bye");
    EXPECT_EQ(Heard(), "out:");

    // This channel also needs the player's `open_id`, and reports an error if it is missing.
    ChannelSDKManager::Instance().SDK_SetCurrentChannel(ChannelType::Xiao7);
    AnswerLogin(R"({"session_key":"SECRET"})");
    const std::vector<std::string> errors = TakeErrors();
    EXPECT_THAT(errors, ElementsAre(HasSubstr("cannot be read"), HasSubstr("cannot be read"), HasSubstr("too long"),
                                    "Json 解析失败 open_id"));
    for (const auto& lines : {errors, TakeLog(), TakeWarnings()})
        EXPECT_THAT(lines, Each(Not(AnyOf(HasSubstr("SECRET"), HasSubstr("phone")))));
}

TEST_F(LocalSDKManagerTest, ChannelsCallTheirHostMethods) {
    // The methods of the host application that each channel calls when the player logs in, logs out, and creates or
    // uses a character, and when the game exits. `UploadRoleInfo` receives the character's name, its ID, what has
    // happened (created, logged in or new level), and the level.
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
    ChannelSDKManager& channels = ChannelSDKManager::Instance();
    channels.SDK_SetCurrentChannel(ChannelType::Huawei);
    channels.SDK_Login();
    EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("CallSdk error:"))) << "this channel has no host class";
    for (const auto& [type, wanted] : cases) {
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
        for (const std::string& call : host.TakeCalls()) calls += call.substr(2) + " ";
        EXPECT_EQ(calls, wanted) << static_cast<int>(type);
    }
}

TEST_F(LocalSDKManagerTest, ReportsRewardedAdBeforeCallingScript) {
    struct Attribution : AttributionService {
        void SendEvent(const std::string& name, const EventProperties&) override { Debug::Log(name); }
    };
    struct Cloud : CloudLogService {
        void Put(const EventProperties& record) override { Debug::Log("cloud " + record.Text("eventId")); }
    };
    struct Analytics : AnalyticsService {
        void Track(const std::string& name, const EventProperties&) override { Debug::Log(name); }
    };
    UseService<AttributionService, Attribution>();
    UseService<CloudLogService, Cloud>();
    UseService<AnalyticsService, Analytics>();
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
