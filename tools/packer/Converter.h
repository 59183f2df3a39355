#pragma once

#include <set>

#include "Source.h"
#include "assets/BuiltBundle.h"
#include "assets/RuntimeManifest.h"
#include "assets/bundle/BundleWriter.h"

namespace Quillory {

class Borrower;

/// A bundle that is being created, to which converters add assets.
struct BundleDraft {
    BundleWriter writer;
    BuiltBundle built;
    /// All texts that may be paths of assets. Those that are become dependencies of the bundle.
    std::set<std::string> references;
    std::vector<RuntimeAtlasConfig> atlases;
    /// Warnings for the authors of the content, by path of the source.
    std::map<std::string, std::vector<std::string>> notes;
    /// Lets converters read other files of the content.
    Borrower* borrower = nullptr;
    /// If set, the bundle is for a `Borrower`, which uses only assets of this kind.
    std::string_view onlyKind;

    /// Returns whether assets of this kind are used. If not, a converter can skip creating them.
    bool Wants(std::string_view kind) const { return onlyKind.empty() || onlyKind == kind; }

    /// Adds an asset that the game finds by the source's path.
    void Add(const Source& source, std::string_view kind, std::string bytes);
};

/// The bundle that a source is packed into.
enum class Home {
    /// The bundle of its folder.
    Folder,
    /// A bundle of its own.
    Own,
    /// A bundle named after the scene.
    Scene,
    Shaders,
};

/// Converts one type of source file. To add a type, write a function and a REGISTER_CONVERTER line in a .cpp of
/// `converters`.
struct Converter {
    std::string_view extension;
    Home home;
    /// Converts a file, and adds the result to the bundle. Throws `Error` with the reason if the file is invalid.
    void (*convert)(const Source& source, std::string bytes, BundleDraft& bundle);
    /// Whether the game instantiates the asset.
    bool isTemplate = false;

    /// Returns the converter for an extension, or null if there is none.
    static const Converter* Of(const std::string& extension);
};

struct ConverterRegistration {
    explicit ConverterRegistration(const Converter& converter);
};

/// Does nothing. For files that are only used by the converters of other files.
inline void ConvertToNothing(const Source&, std::string, BundleDraft&) {}

/// Returns the object in a JSON text. Throws `Error` with the line and the reason if there is none.
Json ParseJson(const std::string& text);
/// Adds every text in the value to `paths`. Those that are paths of assets become dependencies. The others are ignored:
/// the game's `--check-content` reports wrong paths, because it knows which fields contain them.
void CollectPaths(const Json& json, std::set<std::string>& paths);

}  // namespace Quillory

#define REGISTER_CONVERTER(name, ...) static const ::Quillory::ConverterRegistration name##Converter({__VA_ARGS__});
