#pragma once

#include <optional>

#include "engine/scene/Component.h"
#include "platform/device/HostApplication.h"

namespace Quillory {

/// Lets the host application download and install a new version of the game, and shows the progress. The host finds the
/// scene object "QuillorySdkObject" and the methods below by name, so they must not be renamed.
class QuillorySDKTool final : public Component {
public:
    /// Returns the tool on the scene object "QuillorySdkObject". Null if the object doesn't exist.
    static QuillorySDKTool* instance();
    /// Asks the host to download and install a package. Returns whether the host accepted the request. Used as
    /// `AppOpener::installer`.
    static bool Install(const std::string& url);

    /// Must be called before `SetApkDowloaCfg`. Throws `Error` if the host fails.
    void Init();
    /// Makes the host download and install the package at `url`. Also asks the player for the necessary permissions,
    /// but doesn't wait for the answer. Throws `Error` if the host fails.
    void SetApkDowloaCfg(const std::string& url);

    /// Called by the host during the download. `Progress` is the downloaded fraction, from 0 to 1.
    void ApkDowloadCallback(const std::string& Progress);
    void HostLog(const std::string& text);
    METHODS(QuillorySDKTool, ApkDowloadCallback, HostLog)

    /// Returns whether the host has reported any progress yet.
    bool GetSDKUpdateBoolProgress() const { return m_bSDKUpdateProgress; }
    /// Returns the last reported progress in percent.
    int GetSDKUpdateProgress() const { return m_fSDKUpdateProgress; }

private:
    std::optional<HostObject> mActivity;
    bool m_bSDKUpdateProgress = false;
    int m_fSDKUpdateProgress = 0;
};

}  // namespace Quillory
