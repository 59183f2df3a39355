#pragma once

namespace Quillory {

/// Build options and base paths. Access those that aren't constant with `Runtime::State<AppParams>()`. Scripts can read
/// `IsDebug`.
struct AppParams {
    static constexpr const char* ResBasePath = "Assets/Res/";
    static constexpr const char* LuaBasePath = "TLua/";
    static constexpr bool loadFromBundles = true;
    /// Whether effects and models are shown.
    static constexpr bool OpenRender = true;
    /// Whether the build gets some of its bundles from the app store, as asset packs.
    static constexpr bool BuildAppBundle = true;
    static constexpr bool IsDebug = false;

    /// Whether the game has downloadable content and hot updates.
    bool OpenDlc = true;
};

}  // namespace Quillory
