#pragma once

#include <set>

#include "Source.h"
#include "assets/BuiltBundle.h"
#include "assets/RuntimeManifest.h"
#include "assets/bundle/BundleWriter.h"

namespace Quillory {

class ContentLoader;

/// A bundle that is being created, to which converters add assets.
struct BundleDraft {
    BundleWriter writer;
    BuiltBundle built;
    /// All strings in the sources that may be asset paths. If a string is the path of an asset, that asset becomes a
    /// dependency of the bundle.
    std::set<std::string> references;
    std::vector<RuntimeAtlasConfig> atlases;
    /// Warnings for content authors, by source path.
    std::map<std::string, std::vector<std::string>> notes;
    /// Gives converters access to other content files.
    ContentLoader* loader = nullptr;
    /// The kind of asset that is needed; empty if all kinds are needed. Set if the file is only converted because
    /// another converter needs one of its assets.
    std::string_view onlyKind;

    /// Returns whether assets of this kind are needed. If not, a converter can skip creating them.
    bool Wants(std::string_view kind) const { return onlyKind.empty() || onlyKind == kind; }

    /// Adds an asset that the game can load by the source's path.
    void Add(const Source& source, std::string_view kind, std::string bytes);
};

/// The bundle that a source is packed into.
enum class TargetBundle {
    /// The bundle of the source's folder.
    Folder,
    /// A separate bundle that contains only this source.
    Own,
    /// A bundle named after the scene.
    Scene,
    Shaders,
};

/// Converts one type of source file. To support another type, add a .cpp file to `converters` with a function and a
/// REGISTER_CONVERTER line.
struct Converter {
    std::string_view extension;
    TargetBundle target;
    /// Converts a file, and adds the result to the bundle. Throws `Error` with the reason if the file is invalid.
    void (*convert)(const Source& source, std::string bytes, BundleDraft& bundle);
    /// Whether the asset is an object template, from which the game creates objects.
    bool isTemplate = false;

    /// Returns the converter for an extension, or null if there is none.
    static const Converter* Of(const std::string& extension);
};

struct ConverterRegistration {
    explicit ConverterRegistration(const Converter& converter);
};

/// Does nothing. For types of files that are only read by the converters of other files.
inline void ConvertToNothing(const Source&, std::string, BundleDraft&) {}

/// Parses a JSON text that must contain an object. Throws `Error` with the line and the reason if it doesn't.
Json ParseJson(const std::string& text);
/// Adds all strings in the JSON value to `paths`. If a string is an asset path, the asset becomes a dependency; other
/// strings are ignored. Wrong paths are reported by the game's `--check-content`, which knows which fields contain
/// paths.
void CollectPaths(const Json& json, std::set<std::string>& paths);

}  // namespace Quillory

#define REGISTER_CONVERTER(name, ...) static const ::Quillory::ConverterRegistration name##Converter({__VA_ARGS__});
