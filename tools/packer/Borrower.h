#pragma once

#include <set>

#include "Source.h"
#include "engine/content/AssetRef.h"

namespace Quillory {

/// Lends a converter other files of the content, and what they become. The bundle is packed again when one of those
/// changes.
class Borrower {
public:
    explicit Borrower(const std::map<std::string, Source>& sources) : mSources(sources) {}

    bool Has(const std::string& path) const { return mSources.contains(path); }
    /// The bytes of a file, by its path in the content with the extension. Throws `Error` when there is none.
    std::string Read(const std::string& path);
    /// The asset that the game finds under the path: that of a file of this name, or one of those that a file with a
    /// leading part of it makes. Throws `Error` when there is none, or its file is broken.
    template <class T>
    std::shared_ptr<T> Load(const std::string& path) {
        if constexpr (requires { T::BuiltIn(path); }) {
            if (auto own = T::BuiltIn(path)) return own;
        }
        return std::static_pointer_cast<T>(Load(path, kAssetClass<T>));
    }

    /// The paths of the files that it has read.
    const std::set<std::string>& Borrowed() const { return mBorrowed; }

private:
    struct Made;

    std::shared_ptr<void> Load(const std::string& path, const AssetClass& type);
    const Made& Convert(const Source& source, std::string_view kind);

    const std::map<std::string, Source>& mSources;
    std::set<std::string> mBorrowed;
    /// By the source's path and the kind of asset; none while it is being converted.
    std::map<std::pair<std::string, std::string_view>, std::shared_ptr<const Made>> mMade;
};

}  // namespace Quillory
