#pragma once

#include <memory>
#include <string>

namespace Quillory {

class FontFace;

/// Font files that are not in bundles, named as files: "Roboto-Black.ttf". The packer copies those that the game uses
/// from the system's font packages into the installed game, so the update screen has them before any bundle.
class InstalledFonts {
public:
    static constexpr const char* kRegular = "Roboto-Medium.ttf";
    static constexpr const char* kBold = "Roboto-Black.ttf";
    /// Chinese and Korean.
    static constexpr const char* kFallback = "wqy-microhei.ttc";

    /// Whether this names an installed file and not an asset.
    static bool IsName(const std::string& name);
    /// Its place in the installed game.
    static std::string PathInGame(const std::string& name);
    /// Its place among the system's fonts; empty when no package has it.
    static std::string PathInSystem(const std::string& name);

    /// The game's copy, else the system's; opened once. None, and one error line, when it is missing or broken.
    static std::shared_ptr<const FontFace> Open(const std::string& name);
};

}  // namespace Quillory
