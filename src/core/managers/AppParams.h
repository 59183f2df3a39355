#pragma once

namespace Quillory {

/// Switches and base paths of the build: `Runtime::State<AppParams>()`. The scripts see `IsDebug`.
struct AppParams {
    static constexpr const char* ResBasePath = "Assets/Res/";
    static constexpr const char* LuaBasePath = "TLua/";
    static constexpr bool loadFromBundles = true;
    /// Whether effects and models are shown.
    static constexpr bool OpenRender = true;
    /// Whether the build uses the store's asset packs.
    static constexpr bool BuildAppBundle = true;
    static constexpr bool IsDebug = false;

    /// Whether there are downloadable content and the hot update.
    bool OpenDlc = true;
};

}  // namespace Quillory
