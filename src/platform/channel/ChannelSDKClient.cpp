/*
 * Signs the player in, as a guest with the device ID or through a provider's SDK, and gives the
 * listener the same kind of JSON in both cases. For a provider, `SignInThroughChannel` starts the
 * login, and the answer comes back through `OnAnswer` to `OnLoginSuccess`. A pointer to a member
 * of `LoginListener` travels along this path, so that signing in, binding an account and changing
 * it share the code. Logouts and character reports go to the channel that was selected last.
 */
#include "platform/channel/ChannelSDKClient.h"

#include "core/strings/ParseNumber.h"
#include "engine/application/Application.h"
#include "engine/base/Debug.h"
#include "engine/content/JsonText.h"
#include "engine/files/Preferences.h"
#include "platform/channel/ChannelSDKManager.h"
#include "platform/device/DeviceQueries.h"

namespace Quillory {

namespace {

std::string NameOfLoginType(ChannelClientType type) {
    switch (type) {
        case ChannelClientType::Guest: return "Guest";
        case ChannelClientType::GooglePlayGames: return "GooglePlayGames";
        case ChannelClientType::Facebook: return "Facebook";
        case ChannelClientType::Apple: return "Apple";
        case ChannelClientType::Quillory: return "Quillory";
        case ChannelClientType::Oskara: return "Oskara";
    }
    // The saved number is cast to the enum without a check, so a value such as 1, which the enum
    // skips, ends up here.
    return Format("{0}", type);
}

}  // namespace

void ChannelSDKClient::Init() {
    // Gives the manager a current channel, so that calls made before the first provider login
    // aren't dropped. A guest login doesn't change this choice.
    ChannelSDKManager::Instance().SDK_SetCurrentChannel(ChannelType::GooglePlayGames);
}

void ChannelSDKClient::SignIn() {
    const ChannelClientType type = GetLastLoginType();
    Debug::Log("上次登录方式：{0}", NameOfLoginType(type));
    if (type == ChannelClientType::Guest) {
        return OnLoginSuccess(DeviceQueries::DeviceId(), "", type, &LoginListener::callback_onloginsuccess);
    }
    SignInThroughChannel(type, &LoginListener::callback_onloginsuccess);
}

void ChannelSDKClient::SignInOnBindAccount(ChannelClientType channelClientType) {
    SignInThroughChannel(channelClientType, &LoginListener::callback_OnBindAccountLoginSDK);
}

void ChannelSDKClient::SignInOnChangeAccount(ChannelClientType channelClientType) {
    SignInThroughChannel(channelClientType, &LoginListener::callback_OnChangeAccountLoginSDK);
}

// The order matters: the callback is set only on the current channel, so the channel must be
// selected first, and the callback must be in place before the login can be answered. It replaces
// the callback of an earlier attempt on the same channel.
void ChannelSDKClient::SignInThroughChannel(ChannelClientType type, Target target) {
    ChannelSDKManager& channels = ChannelSDKManager::Instance();
    channels.SDK_SetCurrentChannel(GetChannelType(type));
    channels.SetOnLoginResult(
        {this, [this, type, target](const std::string& answer) { OnAnswer(answer, type, target); }});
    channels.SDK_Login();
}

void ChannelSDKClient::OnAnswer(const std::string& answer, ChannelClientType type, Target target) {
    std::string error;
    const std::optional<Json> data = Json::Parse(answer, error);
    if (!data) return Debug::LogError("The channel's answer cannot be read: {0}", error);
    const std::string openId = GetFromJsonData(*data, "open_id");
    // An answer without an open ID ends here, and the listener isn't called.
    if (!openId.empty()) OnLoginSuccess(openId, GetFromJsonData(*data, "session_key"), type, target);
}

// `target` selects the listener's callback. For a Facebook login, `m_loginType` is 3, because the
// enum continues from `GooglePlayGames = 2`.
void ChannelSDKClient::OnLoginSuccess(const std::string& openId, const std::string& identityToken,
                                      ChannelClientType loginType, Target target) {
    // Don't log the ID: anyone who knows it can sign in as this guest.
    Debug::Log("OnLoginSuccess:{0}", loginType);
    (mListener.*target)(PrintCompact(Json::Members{{"m_id", openId},
                                                   {"m_IdentityToken", identityToken},
                                                   {"m_displayName", std::string()},
                                                   {"m_loginType", static_cast<int64_t>(loginType)}}));
}

void ChannelSDKClient::SignOut() {
    ChannelSDKManager& channels = ChannelSDKManager::Instance();
    channels.SetOnLogout({this, [this](const std::string&) { mListener.callback_onlogoutsuccess(""); }});
    channels.SDK_Logout();
}

ChannelClientType ChannelSDKClient::GetLastLoginType() const {
    return static_cast<ChannelClientType>(Preferences::GetInt(LAST_LOGIN_TYPE));
}

// `SignIn` doesn't call this, so the caller decides which login type the next `SignIn` uses.
void ChannelSDKClient::SaveLoginType(int32_t loginType) {
    Preferences::SetInt(LAST_LOGIN_TYPE, loginType);
    Preferences::Save();
}

ChannelClientType ChannelSDKClient::GetDefaultClientType() const {
    switch (Application::Current().platform) {
        case Platform::IPhone: return ChannelClientType::Apple;
        case Platform::Android: return ChannelClientType::GooglePlayGames;
        default: return ChannelClientType::Guest;
    }
}

// Only the name, ID and level reach the channel, and for a new character not even the level. A
// report type outside the enum matches no case and is ignored.
void ChannelSDKClient::ReportData(const CV_ReportData* data) {
    if (!data) return;
    ChannelSDKManager& channels = ChannelSDKManager::Instance();
    const int level = static_cast<int>(data->RoleLevel);
    switch (data->ReportType) {
        case CV_ReportType::RT_ENTER_GAME: return channels.SDK_EnterServer(data->RoleName, data->RoleId, level);
        case CV_ReportType::RT_CREATE_ROLE: return channels.SDK_CreateRole(data->RoleName, data->RoleId);
        case CV_ReportType::RT_LEVEL_UP: return channels.SDK_LevelUp(data->RoleName, data->RoleId, level);
    }
}

void ChannelSDKClient::Exit() {
    ChannelSDKManager::Instance().SDK_Exit(2);
}

// The two enums number the providers differently, so a cast won't do: Facebook is 3 here but 8 in
// `ChannelType`, where 3 is Huawei. Types without a case become `None`, which has no SDK.
ChannelType ChannelSDKClient::GetChannelType(ChannelClientType type) {
    switch (type) {
        case ChannelClientType::GooglePlayGames: return ChannelType::GooglePlayGames;
        case ChannelClientType::Facebook: return ChannelType::Facebook;
        case ChannelClientType::Quillory: return ChannelType::Quillory;
        default: return ChannelType::None;
    }
}

std::string ChannelSDKClient::GetFromJsonData(const Json& data, const std::string& key) {
    return MemberText(data, key).value_or("");
}

float ChannelSDKClient::GetFloatFromJsonData(const Json& data, const std::string& key) {
    return ParseDecimal<float>(GetFromJsonData(data, key)).value_or(0);
}

}  // namespace Quillory
