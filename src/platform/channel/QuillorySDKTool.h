#pragma once

#include <optional>

#include "engine/scene/Component.h"
#include "platform/device/HostApplication.h"

namespace Quillory {

/// Has the host fetch and install a new application, and shows how far it is. The host knows its object
/// "QuillorySdkObject" and its methods by name.
class QuillorySDKTool final : public Component {
public:
    /// None without that object.
    static QuillorySDKTool* instance();
    /// For `AppOpener::installer`: whether the host took the job.
    static bool Install(const std::string& url);

    /// Both throw `Error` when the host fails; the first comes first.
    void Init();
    void SetApkDowloaCfg(const std::string& url);

    /// A fraction; 1 is all.
    void ApkDowloadCallback(const std::string& Progress);
    void HostLog(const std::string& text);
    METHODS(QuillorySDKTool, ApkDowloadCallback, HostLog)

    /// Whether a report has come, and its percent.
    bool GetSDKUpdateBoolProgress() const { return m_bSDKUpdateProgress; }
    int GetSDKUpdateProgress() const { return m_fSDKUpdateProgress; }

private:
    std::optional<HostObject> mActivity;
    bool m_bSDKUpdateProgress = false;
    int m_fSDKUpdateProgress = 0;
};

}  // namespace Quillory
