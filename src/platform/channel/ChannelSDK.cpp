/*
 * Carries calls from the login providers' SDKs to static methods of the host application, and
 * keeps the last reported name and level of the player's character. Host calls meet in `CallHost`,
 * which turns an `Error` into a log entry and an empty result.
 */
#include "platform/channel/ChannelSDK.h"

#include "engine/base/Debug.h"
#include "engine/content/JsonText.h"
#include "platform/Service.h"

namespace Quillory {

std::optional<HostValue> ChannelSDK::CallHost(const std::string& method, const HostArguments& args) const {
    try {
        // Thrown inside the `try` so that a missing class name is logged like a failed call.
        if (m_ActivityName.empty()) throw Error("the channel has no host class for " + method);
        return Service<HostApplication>().CallStatic(m_ActivityName, method, args);
    } catch (const Error& error) {
        Debug::LogError("CallSdk error:{0}", error.what());
        return std::nullopt;
    }
}

void ChannelSDK::CallSdkFunc(const std::string& sdkFuncName, const HostArguments& args) const {
    CallHost(sdkFuncName, args);
}

bool ChannelSDK::CheckSdkFuncStatic(const std::string& sdkFuncName, const HostArguments& args) const {
    const std::optional<HostValue> result = CallHost(sdkFuncName, args);
    // Null if the host's answer isn't a bool, so such an answer counts as false.
    const bool* yes = result ? std::get_if<bool>(&*result) : nullptr;
    return yes && *yes;
}

void ThirdChannelSDK::CreateRole(const std::string& name, const std::string& id) {
    RoleName = name;
    Level = 0;
    UploadRoleInfo(name, id, 0, 1);
}

void ThirdChannelSDK::NotifyZone(const std::string& name, const std::string& id, int lv) {
    RoleName = name;
    Level = lv;
    UploadRoleInfo(name, id, 1, lv);
}

void ThirdChannelSDK::LevelUp(const std::string& name, const std::string& id, int lv) {
    RoleName = name;
    Level = lv;
    UploadRoleInfo(name, id, 2, lv);
}

std::string ThirdChannelSDK::GetStringFromJson(const std::string& str, const std::string& keystr) {
    // Not an error: `X7SDK` passes empty text to clear its data.
    if (str.empty()) return {};
    std::string error;
    const auto text = MemberText(Json::Parse(str, error).value_or(Json()), keystr);
    if (!text) Debug::LogError("Json 解析失败 {0}", keystr);
    return text.value_or("");
}

}  // namespace Quillory
