#pragma once

#include "assets/bundle/BundleFile.h"
#include "engine/content/AssetObject.h"

namespace Quillory {

/// An open bundle file, with the objects that were loaded from it.
class AssetBundle final : public BundleAssets {
public:
    /// Opens a bundle file. Logs an error and returns null if the file is missing or malformed, or if its checksum
    /// isn't `check`. If `check` is 0, the checksum isn't verified.
    static std::shared_ptr<AssetBundle> LoadFromFile(const std::string& path, uint32_t check = 0);
    static std::shared_ptr<AssetBundle> LoadFromMemory(std::string_view bytes, std::string origin);

    AssetBundle(std::shared_ptr<const BundleFile> file, std::string origin);

    /// Loads an asset; further calls return the same object. If `type` is null, returns the first asset with that name.
    /// Returns null if there is none. If the data is malformed, logs an error and returns null.
    std::shared_ptr<AssetObject> LoadAsset(std::string_view name, const AssetClass* type = nullptr) override;
    template <class T>
    T* LoadAsset(std::string_view name) {
        const auto asset = LoadAsset(name, &kAssetClass<T>);
        return asset ? asset->template As<T>() : nullptr;
    }
    /// Loads all assets of a class, sorted by name.
    std::vector<std::shared_ptr<AssetObject>> LoadAllAssets(const AssetClass& type);
    /// Loads all assets. Each entry's kind determines the asset class.
    std::vector<std::shared_ptr<AssetObject>> LoadAllAssets();
    /// Returns the names of all assets, sorted.
    std::vector<std::string> AssetNames() const;
    void Prefetch(std::string_view name) const;

    /// Closes the file, so that nothing more can be loaded from it. If `unloadAllAssets` is true, destroys all loaded
    /// objects, otherwise only those that are no longer in use.
    void Unload(bool unloadAllAssets = false);

    /// Path of the file, or name of a bundle in memory. For log messages.
    const std::string& Origin() const { return mOrigin; }

private:
    std::shared_ptr<AssetObject> LoadAt(size_t index, const AssetClass& type);

    std::string mOrigin;
    std::shared_ptr<const BundleFile> mFile;
    /// The object of each entry in the file; null until it is first requested.
    std::vector<std::shared_ptr<AssetObject>> mObjects;
};

}  // namespace Quillory
