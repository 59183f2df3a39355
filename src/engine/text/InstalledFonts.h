#pragma once

#include <memory>
#include <string>

namespace Quillory {

class FontFace;

/// Fonts outside the bundles, identified by file name, such as "Roboto-Black.ttf". The packer copies the fonts that the
/// game uses from the system into the installed game, so that the update screen can show text before any bundle exists.
class InstalledFonts {
public:
    static constexpr const char* kRegular = "Roboto-Medium.ttf";
    static constexpr const char* kBold = "Roboto-Black.ttf";
    /// For Chinese and Korean characters.
    static constexpr const char* kFallback = "wqy-microhei.ttc";

    /// Returns whether this is the file name of an installed font rather than the path of an asset.
    static bool IsName(const std::string& name);
    /// Returns the font's path in the installed game.
    static std::string PathInGame(const std::string& name);
    /// Returns the font's path among the system's fonts; empty if it isn't installed.
    static std::string PathInSystem(const std::string& name);

    /// Opens the game's copy of the font or, without one, the system's. Each font is opened only once. If it is missing
    /// or malformed, logs an error and returns null.
    static std::shared_ptr<const FontFace> Open(const std::string& name);
};

}  // namespace Quillory
