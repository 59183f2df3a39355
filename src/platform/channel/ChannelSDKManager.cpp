/*
 * Defines the SDKs of the login providers and creates them all with the manager, so that selecting
 * a channel only changes a pointer. Calls go from the manager to the current SDK and from there,
 * mostly through `CallSdkFunc`, to the host application. Replies arrive at the `ChannelBridge`
 * component, which passes them to whichever SDK is current at that moment, not to the one that
 * made the call.
 */
#include "platform/channel/ChannelSDKManager.h"

#include "engine/scene/SceneObject.h"
#include "platform/channel/SocialLogin.h"

namespace Quillory {

namespace {

constexpr const char* kMainActivity = "com.quillory.gpsdk.MainActivity";

// The base class only stores the name and level here, since its `UploadRoleInfo` is empty, so the
// host gets separate calls with the name and ID. A new level isn't sent to the host.
class BLSDK final : public ThirdChannelSDK {
    void Logout() override { CallSdkFunc("Logout"); }
    void CreateRole(const std::string& name, const std::string& id) override {
        ThirdChannelSDK::CreateRole(name, id);
        CallSdkFunc("CreateRole", {name, id});
    }
    void NotifyZone(const std::string& name, const std::string& id, int lv) override {
        ThirdChannelSDK::NotifyZone(name, id, lv);
        CallSdkFunc("NotifyZone", {name, id});
    }
};

class GooglePlaySDK final : public ThirdChannelSDK {
public:
    GooglePlaySDK() : ThirdChannelSDK(kMainActivity) {}
};

class HuaweiSDK final : public ThirdChannelSDK {};
class YYBSDK final : public ThirdChannelSDK {};

class QYSDK final : public ChannelSDK {
    void Login() override { CallSdkFunc("Login"); }
    void Logout() override { CallSdkFunc("Logout"); }
};

/// Base class for SDKs that must be notified when the player logs out, and when the player's character is created,
/// enters a server or reaches a new level.
class ReportingChannel : public ThirdChannelSDK {
    void Logout() override { CallSdkFunc("Logout"); }
    void UploadRoleInfo(const std::string& name, const std::string& id, int type, int lv) override {
        // All values are sent as text. Creating the character "Ann" with ID "7" sends "Ann", "7",
        // "0", "1".
        CallSdkFunc("UploadRoleInfo", {name, id, std::to_string(type), std::to_string(lv)});
    }
};

class QKSDK final : public ReportingChannel {
    // A code other than 1 goes straight to the host with false. For 1, the host is first asked
    // whether it has an exit dialog. If it has, it gets `Exit` with true; if it hasn't, or the
    // question fails, the game's own dialog is requested.
    void Exit(int code) override {
        if (code != 1) return CallSdkFunc("Exit", {false});
        CheckSdkFuncStatic("CheckHasExitDialog") ? CallSdkFunc("Exit", {true}) : OnShowGameExitDialog(1);
    }
};

class X7SDK final : public ReportingChannel {
    void Login() override {
        // Forgets the earlier login first, so that its data doesn't remain if this attempt fails
        // or is cancelled.
        Remember({});
        ThirdChannelSDK::Login();
    }
    void Exit(int) override { CallSdkFunc("Exit"); }
    void LoginResultCallback(const std::string& param) override {
        // Stored before the callback runs, so that the data is already up to date when the
        // callback is called.
        Remember(param);
        ChannelSDK::LoginResultCallback(param);
    }
    void LogoutCallback(const std::string& param) override {
        Remember({});
        ChannelSDK::LogoutCallback(param);
    }
    void Remember(const std::string& answer) {
        mLoginResultJson = answer;
        mGuid = GetStringFromJson(answer, "open_id");
    }

    std::string mLoginResultJson;
    std::string mGuid;
};

class FBSDK final : public ThirdChannelSDK {
public:
    // Facebook is initialized as soon as the manager is created, even if the player never selects
    // it.
    FBSDK() : ThirdChannelSDK(kMainActivity) { FacebookStaticLogic::Init(); }
    void Login() override { FacebookStaticLogic::Login(); }
};

struct KnownBridge {
    Ref<ChannelBridge> instance;
};

}  // namespace

ChannelSDKManager::ChannelSDKManager() {
    m_ChannelsMap[ChannelType::Bilibili] = std::make_unique<BLSDK>();
    m_ChannelsMap[ChannelType::GooglePlayGames] = std::make_unique<GooglePlaySDK>();
    m_ChannelsMap[ChannelType::Huawei] = std::make_unique<HuaweiSDK>();
    m_ChannelsMap[ChannelType::Quick] = std::make_unique<QKSDK>();
    m_ChannelsMap[ChannelType::Quillory] = std::make_unique<QYSDK>();
    m_ChannelsMap[ChannelType::Xiao7] = std::make_unique<X7SDK>();
    m_ChannelsMap[ChannelType::Yingyongbao] = std::make_unique<YYBSDK>();
    m_ChannelsMap[ChannelType::Facebook] = std::make_unique<FBSDK>();
    // Create the scene object to which the host application sends its replies.
    ChannelBridge::Instance();
}

// A type without an entry, such as `None`, clears the current channel instead of keeping the
// previous one. The plain pointer stays valid because the map owns the SDKs and isn't changed
// after construction.
void ChannelSDKManager::SDK_SetCurrentChannel(ChannelType channelType) {
    const auto found = m_ChannelsMap.find(channelType);
    m_CurrentChannel = found == m_ChannelsMap.end() ? nullptr : found->second.get();
}

void ChannelSDKManager::SetOnLoginResult(const TextCallback& callback) {
    if (m_CurrentChannel) m_CurrentChannel->OnLoginResult = callback;
}

void ChannelSDKManager::SetOnLogout(const TextCallback& callback) {
    if (m_CurrentChannel) m_CurrentChannel->OnLogout = callback;
}

ChannelBridge& ChannelBridge::Instance() {
    Ref<ChannelBridge>& bridge = Runtime::State<KnownBridge>().instance;
    // Searches the scene before creating anything, so that a bridge that already exists is reused
    // and the host finds a single object by name.
    if (!bridge) bridge = SceneObject::FindObjectOfType<ChannelBridge>();
    if (!bridge) {
        bridge = &SceneObject::Create("ChannelSDK").AddComponent<ChannelBridge>();
        // Without this, loading another scene would destroy the object, and the host's replies
        // would have no receiver.
        bridge->Object().DontDestroyOnLoad();
    }
    return *bridge;
}

}  // namespace Quillory
