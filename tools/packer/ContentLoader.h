#pragma once

#include <set>

#include "Source.h"
#include "engine/content/AssetRef.h"

namespace Quillory {

/// Gives a converter access to other content files and to the assets made from them. Records which files were read,
/// because the converter's bundle must be packed again when one of them changes.
class ContentLoader {
public:
    explicit ContentLoader(const std::map<std::string, Source>& sources) : mSources(sources) {}

    bool Has(const std::string& path) const { return mSources.contains(path); }
    /// Returns the bytes of a file. `path` is relative to the content folder, and includes the extension. Throws
    /// `Error` if there is no such file.
    std::string Read(const std::string& path);
    /// Returns the asset that the game would load from this path. The asset may also belong to a model. In that case,
    /// `path` starts with the path of the model. Throws `Error` if there is no such asset or its file is invalid.
    template <class T>
    std::shared_ptr<T> Load(const std::string& path) {
        if constexpr (requires { T::BuiltIn(path); }) {
            if (auto own = T::BuiltIn(path)) return own;
        }
        return std::static_pointer_cast<T>(Load(path, kAssetClass<T>));
    }

    /// Paths of all files that were read.
    const std::set<std::string>& FilesRead() const { return mFilesRead; }

private:
    struct Converted;

    std::shared_ptr<void> Load(const std::string& path, const AssetClass& type);
    const Converted& Convert(const Source& source, std::string_view kind);

    const std::map<std::string, Source>& mSources;
    std::set<std::string> mFilesRead;
    /// The files converted so far, by their path and the kind of asset that was needed. Null while a file is being
    /// converted.
    std::map<std::pair<std::string, std::string_view>, std::shared_ptr<const Converted>> mConverted;
};

}  // namespace Quillory
