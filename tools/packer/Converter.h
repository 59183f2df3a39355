#pragma once

#include <set>

#include "Source.h"
#include "assets/BuiltBundle.h"
#include "assets/RuntimeManifest.h"
#include "assets/bundle/BundleWriter.h"

namespace Quillory {

class Borrower;

/// A bundle while its sources are put into it.
struct BundleDraft {
    BundleWriter writer;
    BuiltBundle built;
    /// Texts that may be the paths of assets which the bundle needs.
    std::set<std::string> references;
    std::vector<RuntimeAtlasConfig> atlases;
    /// What the maker of a source may not have meant, by its path.
    std::map<std::string, std::vector<std::string>> notes;
    /// For a converter that needs other files of the content.
    Borrower* borrower = nullptr;
    /// Set for a borrower, which takes only assets of this kind.
    std::string_view onlyKind;

    /// A converter may spare itself the work for what is not wanted.
    bool Wants(std::string_view kind) const { return onlyKind.empty() || onlyKind == kind; }

    /// An asset that the game finds by the source's path.
    void Add(const Source& source, std::string_view kind, std::string bytes);
};

/// Which bundle a source goes to.
enum class Home {
    /// The one of its folder.
    Folder,
    /// One of its own.
    Own,
    /// That of the scene's name.
    Scene,
    Shaders,
};

/// One kind of source file. A new one is a function and a line in a .cpp of `converters`.
struct Converter {
    std::string_view extension;
    Home home;
    /// Throws `Error` with the reason when the file is broken.
    void (*convert)(const Source& source, std::string bytes, BundleDraft& bundle);
    /// Whether the game makes objects of it.
    bool isTemplate = false;

    /// None for an unknown extension.
    static const Converter* Of(const std::string& extension);
};

struct ConverterRegistration {
    explicit ConverterRegistration(const Converter& converter);
};

/// For files that only other files read.
inline void ConvertToNothing(const Source&, std::string, BundleDraft&) {}

/// The object in a JSON text; throws `Error` with the line and the reason.
Json ParseJson(const std::string& text);
/// Collects every text in the value; those that turn out to be an asset's path become needs. Wrong paths are for the
/// game's `--check-content` to find, which knows the fields.
void CollectPaths(const Json& json, std::set<std::string>& paths);

}  // namespace Quillory

#define REGISTER_CONVERTER(name, ...) static const ::Quillory::ConverterRegistration name##Converter({__VA_ARGS__});
