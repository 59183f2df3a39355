/*
 * Finds font files by name, first in the game's own folder and then among the system's fonts, and
 * shares the opened faces. `Open` ties the steps together and turns an `Error` into a log message
 * and a null result.
 */
#include "engine/text/InstalledFonts.h"

#include <filesystem>

#include "engine/base/Debug.h"
#include "engine/base/Error.h"
#include "engine/base/Format.h"
#include "engine/base/Runtime.h"
#include "engine/files/Files.h"
#include "engine/files/Folders.h"
#include "engine/text/FontFace.h"

namespace Quillory {

namespace {

struct OpenedFonts {
    std::map<std::string, std::shared_ptr<const FontFace>> faces;
};

}  // namespace

bool InstalledFonts::IsName(const std::string& name) {
    return name.find('/') == name.npos && (name.ends_with(".ttf") || name.ends_with(".ttc") || name.ends_with(".otf"));
}

std::string InstalledFonts::PathInGame(const std::string& name) {
    return Folders::ApplicationData() + "/Fonts/" + name;
}

std::string InstalledFonts::PathInSystem(const std::string& name) {
    namespace fs = std::filesystem;
    std::error_code failure;
    // With an error code, a missing folder or a failed step ends the loop instead of throwing, and
    // the font then counts as not installed.
    fs::recursive_directory_iterator entry("/usr/share/fonts", fs::directory_options::skip_permission_denied, failure);
    for (; !failure && entry != fs::end(entry); entry.increment(failure)) {
        if (entry->path().filename() == name) return entry->path();
    }
    return "";
}

std::shared_ptr<const FontFace> InstalledFonts::Open(const std::string& name) {
    // The entry is inserted as null before the font is opened. A failure therefore stays in the
    // map, and later calls return null without searching the disk or logging again.
    const auto [entry, isNew] = Runtime::State<OpenedFonts>().faces.try_emplace(name);
    if (!isNew) return entry->second;
    try {
        if (!IsName(name)) throw Error("not the name of a font file");
        const std::string path = Files::Exists(PathInGame(name)) ? PathInGame(name) : PathInSystem(name);
        if (path.empty()) throw Error("not installed");
        entry->second = FontFace::Open(path);
    } catch (const Error& error) {
        Debug::LogError(Format("Font {0}: {1}", name, error.what()));
    }
    return entry->second;
}

}  // namespace Quillory
