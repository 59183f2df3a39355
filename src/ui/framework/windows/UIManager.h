#pragma once

#include <map>

#include "core/managers/Attributes.h"
#include "core/managers/IManager.h"
#include "engine/scene/Component.h"
#include "ui/framework/windows/WndProf.h"

namespace Quillory {

/// Owns the windows. So far it knows their table and opens none.
class UIManager final : public Component, public IManager {
public:
    static constexpr MgrAttribute Mark{Core::coreSessionID};

    bool Init() override { return true; }
    void Terminate() override { _wndProfs.clear(); }

    /// Adds the rows of a window table; what is wrong with it is one error line, and the rows before it count.
    void LoadWindowXML(const std::string& path);
    const std::map<std::string, WndProf>& GetWndProfs() const { return _wndProfs; }
    /// Where the window's canvases begin; 0 for an unknown one.
    int32_t GetWindowOrder(const std::string& windowName) const;
    /// Loads the templates that are marked for it, for the rest of the run.
    void PreloadPrefabAsset();

    void DestroyWindows(WindowType) {}
    /// Also destroys what was made ahead of its first use.
    void ClearPreCreateWindow() {}
    /// Whether destroyed windows count towards the next clean-up of the memory.
    void EnableAutoGC(bool enable) { _enableAutoGC = enable; }

private:
    std::map<std::string, WndProf> _wndProfs;
    bool _enableAutoGC = true;
};

}  // namespace Quillory
