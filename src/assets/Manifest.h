#pragma once

#include "assets/FileItem.h"
#include "assets/RuntimeManifest.h"

namespace Quillory {

/// Finds a path's hash without making a string of it.
struct PathHash {
    using is_transparent = void;
    // Not noexcept: the map then keeps the hashes.
    size_t operator()(std::string_view path) const { return std::hash<std::string_view>()(path); }
};

template <class Value>
using PathMap = std::unordered_map<std::string, Value, PathHash, std::equal_to<>>;

/// Which asset lies where, by relative path. A later entry replaces an earlier one.
class Manifest {
public:
    /// Reads the lists that the packer wrote.
    void Init();

    bool IsEmpty() const { return ms_kAssetPathMap.empty(); }
    /// Where the asset of a path lies; none for a path that no bundle holds.
    std::shared_ptr<const FileItem> GetFileItem(std::string_view relativePath) const;

    void LoadRuntimeAsset(const RuntimeManifestFile& file);
    void LoadRuntimeAtlasConfig(const RuntimeAtlasConfigMap& map);
    /// Adds every file below the root, for a run without bundles.
    void InsertResFileItem(const std::string& rootPath);

private:
    void InitializeBundle();
    void InitAltlasConfig();
    void Insert(FileItem item);

    PathMap<std::shared_ptr<const FileItem>> ms_kAssetPathMap;
};

}  // namespace Quillory
