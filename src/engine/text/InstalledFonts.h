#pragma once

#include <memory>
#include <string>

namespace Quillory {

class FontFace;

/// Fonts that aren't in a bundle, identified by file name, such as "Roboto-Black.ttf". The packer copies the required
/// system fonts into the installed game, so that the update screen can show text before any bundle exists.
class InstalledFonts {
public:
    static constexpr const char* kRegular = "Roboto-Medium.ttf";
    static constexpr const char* kBold = "Roboto-Black.ttf";
    /// Font for Chinese and Korean characters.
    static constexpr const char* kFallback = "wqy-microhei.ttc";

    /// Returns whether this is the file name of an installed font rather than an asset path.
    static bool IsName(const std::string& name);
    /// Returns the path of the font file in the installed game.
    static std::string PathInGame(const std::string& name);
    /// Returns the path of the font file among the system's fonts; empty if it isn't installed.
    static std::string PathInSystem(const std::string& name);

    /// Opens the font file in the installed game or, if there is none, the system's. Each font is opened only once. If
    /// the file is missing or malformed, logs an error and returns null.
    static std::shared_ptr<const FontFace> Open(const std::string& name);
};

}  // namespace Quillory
