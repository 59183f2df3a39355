#include "platform/channel/QuillorySDKTool.h"

#include "assets/update/ResUpdateManager.h"
#include "assets/update/VersionUpdateUtil.h"
#include "core/strings/ParseNumber.h"
#include "engine/base/Debug.h"
#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "engine/math/Numbers.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/SceneObject.h"
#include "platform/Service.h"

namespace Quillory {

QuillorySDKTool* QuillorySDKTool::instance() {
    const SceneObject* object = SceneObject::Find("QuillorySdkObject");
    return object ? object->GetComponent<QuillorySDKTool>() : nullptr;
}

bool QuillorySDKTool::Install(const std::string& url) {
    QuillorySDKTool* tool = instance();
    if (!tool) return false;
    try {
        tool->Init();
        // Despite its name, this starts the download.
        tool->SetApkDowloaCfg(url);
        return true;
    } catch (const Error& error) {
        Debug::LogError("CallSdk error:{0}", error.what());
        return false;
    }
}

void QuillorySDKTool::Init() {
    mActivity = Service<HostApplication>().CurrentActivity();
    Debug::LogError("QuillorySDKTool Init");
}

void QuillorySDKTool::SetApkDowloaCfg(const std::string& url) {
    if (!mActivity) throw Error("QuillorySDKTool has no activity yet");
    Debug::LogError(url);  // Not an error, although it is logged as one.

    HostApplication& host = Service<HostApplication>();
    for (const char* permission :
         {"android.permission.WRITE_EXTERNAL_STORAGE", "android.permission.READ_EXTERNAL_STORAGE",
          "android.permission.REQUEST_INSTALL_PACKAGES"}) {
        if (!host.HasPermission(permission)) host.RequestPermission(permission);
    }

    Files::CreateFolder(Folders::PersistentData());
    // The host starts the download, saves the package in this folder and installs it.
    host.Call(*mActivity, "SetApkDowloaCfg", {url, Folders::PersistentData()});
}

void QuillorySDKTool::ApkDowloadCallback(const std::string& Progress) {
    m_bSDKUpdateProgress = true;
    m_fSDKUpdateProgress = ToInt(ParseDecimal<float>(Progress).value_or(0) * 100);
    const ResUpdateManager* update = VersionUpdateUtil::Get().resUpdateManager.Get();
    if (update && update->versionUpdateWindow) {
        update->versionUpdateWindow->SetConten_2(Format("当前进度 {0}%", m_fSDKUpdateProgress));
    }
}

void QuillorySDKTool::HostLog(const std::string& text) {
    Debug::LogError("Host: {0}", text);
}

REGISTER_COMPONENT(QuillorySDKTool)

}  // namespace Quillory
