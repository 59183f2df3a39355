#pragma once

#include "assets/Asset.h"
#include "engine/content/ObjectTemplate.h"

namespace Quillory {

class Manifest;
class Texture;

/// Loads assets by path, which is relative to the resource root and has no extension ("Atlas/Icons"). Each call of
/// `Load` needs one call of `Release`, even if it returned null for an existing path. Soon after the last release,
/// `Update` unloads the asset. C++ code should prefer `AssetRef` or, for optional assets, `AssetPaths::Load`: both
/// release the asset automatically. Main thread only.
class Assets {
public:
    /// Reads the list of all asset paths. Call this after `Bundles::Init`.
    static void Init();

    /// Loads an asset. Returns null if no bundle contains the path, if the asset is of another class, or if it is still
    /// loading asynchronously.
    static AssetObject* Load(std::string_view relativePath, const AssetClass* type = nullptr);
    /// Loads an asset as a T. `Load<Texture>` also accepts a sprite, and returns the sprite's texture.
    template <class T>
    static T* Load(std::string_view relativePath) {
        return Cast<T>(Load(relativePath, &kAssetClass<T>));
    }
    /// Loads an asset asynchronously. A later `Update` calls the listener, even if the asset is already loaded. If no
    /// bundle contains the path, the listener is called immediately, with null.
    static void LoadAsync(const Asset::Listener& listener, std::string_view relativePath,
                          const AssetClass* type = nullptr);
    template <class T>
    static void LoadAsync(const Asset::Listener& listener, std::string_view relativePath) {
        LoadAsync(listener, relativePath, &kAssetClass<T>);
    }
    template <class T>
    static T* Cast(AssetObject* object);

    static void Release(std::string_view relativePath, const Asset::Listener& listener = {});
    static bool IsFileExist(std::string_view relativePath);

    static void Unload();
    /// Makes the next `Update` unload the sprites that were loaded in the given stage, even those in use.
    static void Unload(AssetSign sign);
    /// Called every frame. Notifies listeners and unloads unused assets. The first call after a new asset was loaded
    /// does nothing.
    static void Update();

    static AssetSign GetSign();
    static void PrintLoadedRes() {}
    static const Manifest& PathManifest();

    /// Loads an asset that isn't cached yet. Null if no bundle contains the path.
    static std::shared_ptr<Asset> LoadInternal(std::string_view relativePath, const AssetClass* type, bool asyncMode);
    /// Returns the cached asset for a path. Null if there is none.
    static std::shared_ptr<Asset> Find(std::string_view relativePath);

private:
    /// Increments the reference count of a cached asset. May call the asset's listeners.
    static std::shared_ptr<Asset> AddUser(std::shared_ptr<Asset> record, const AssetClass* type);
    static Texture* TextureOf(AssetObject* object);
};

template <class T>
T* Assets::Cast(AssetObject* object) {
    if constexpr (std::is_same_v<T, Texture>) return TextureOf(object);
    return object ? object->As<T>() : nullptr;
}

}  // namespace Quillory
