#pragma once

#include "assets/FileItem.h"
#include "assets/RuntimeManifest.h"

namespace Quillory {

/// Hashes a `string_view`, so that a lookup doesn't have to create a string.
struct PathHash {
    using is_transparent = void;
    // Deliberately not `noexcept`: only then does the standard library store the hash of each key in the map.
    size_t operator()(std::string_view path) const { return std::hash<std::string_view>()(path); }
};

template <class Value>
using PathMap = std::unordered_map<std::string, Value, PathHash, std::equal_to<>>;

/// Maps the relative paths of assets to their locations. If several entries have the same path, the last one is used.
class Manifest {
public:
    /// Reads the lists of all assets and sprites.
    void Init();

    bool IsEmpty() const { return ms_kAssetPathMap.empty(); }
    /// Returns the location of an asset. Null if no bundle contains the path.
    std::shared_ptr<const FileItem> GetFileItem(std::string_view relativePath) const;

    /// Adds the assets of all bundles.
    void LoadRuntimeAsset(const RuntimeManifestFile& file);
    /// Adds the sprites of all atlases.
    void LoadRuntimeAtlasConfig(const RuntimeAtlasConfigMap& map);
    /// Adds every file below `rootPath`, for running the game without bundles.
    void InsertResFileItem(const std::string& rootPath);

private:
    void InitializeBundle();
    void InitAltlasConfig();
    void Insert(FileItem item);

    PathMap<std::shared_ptr<const FileItem>> ms_kAssetPathMap;
};

}  // namespace Quillory
