#pragma once

#include <optional>

#include "engine/scene/Component.h"
#include "platform/device/HostApplication.h"

namespace Quillory {

/// Has the host fetch and install a new application, and shows how far it is. The host knows its object
/// "QuillorySdkObject" and its methods by name.
class QuillorySDKTool final : public Component {
public:
    /// The tool on the object "QuillorySdkObject"; none without that object.
    static QuillorySDKTool* instance();
    /// Has the host install a package, for `AppOpener::installer`; true when the host took the job.
    static bool Install(const std::string& url);

    /// Readies the tool for `SetApkDowloaCfg`. Both throw `Error` when the host fails.
    void Init();
    void SetApkDowloaCfg(const std::string& url);

    /// The host's report of how much it has fetched, as a fraction; 1 is all.
    void ApkDowloadCallback(const std::string& Progress);
    void HostLog(const std::string& text);
    METHODS(QuillorySDKTool, ApkDowloadCallback, HostLog)

    /// Whether a report has come; `GetSDKUpdateProgress` gives its percent.
    bool GetSDKUpdateBoolProgress() const { return m_bSDKUpdateProgress; }
    int GetSDKUpdateProgress() const { return m_fSDKUpdateProgress; }

private:
    std::optional<HostObject> mActivity;
    bool m_bSDKUpdateProgress = false;
    int m_fSDKUpdateProgress = 0;
};

}  // namespace Quillory
