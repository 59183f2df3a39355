#pragma once

#include "assets/Asset.h"
#include "engine/content/ObjectTemplate.h"

namespace Quillory {

class Manifest;
class Texture;

/// The way to every asset: by its path below the resource root, without extension ("Atlas/Icons"). Each load counts one
/// user, also when it gives none for a path that exists, and each user releases the path once; a pass soon after the
/// last release unloads the asset. Native code takes an `AssetRef`, or `AssetPaths::Load` where none is no error: they
/// do that by themselves. Main thread only.
class Assets {
public:
    /// Reads where the assets lie. Comes after `Bundles::Init`.
    static void Init();

    /// Loads the asset of a path. None when no bundle holds the path, when its asset is of another class, and while it
    /// is still loading over frames.
    static AssetObject* Load(std::string_view relativePath, const AssetClass* type = nullptr);
    /// Loads the asset of a path as a T; the picture of a sprite counts as its texture.
    template <class T>
    static T* Load(std::string_view relativePath) {
        return Cast<T>(Load(relativePath, &kAssetClass<T>));
    }
    /// Loads the asset of a path over frames. The listener hears with a later pass, even of one that is loaded already;
    /// at once only of a path that no bundle holds.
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
    /// Lets the next pass unload the sprites that were loaded in that stage, whoever uses them.
    static void Unload(AssetSign sign);
    /// Does the pass of a frame: tells listeners, unloads what nobody uses. One that follows a new load does nothing.
    static void Update();

    static AssetSign GetSign();
    static void PrintLoadedRes() {}
    static const Manifest& PathManifest();

    /// Loads a path that has no record yet; none when no bundle holds it.
    static std::shared_ptr<Asset> LoadInternal(std::string_view relativePath, const AssetClass* type, bool asyncMode);
    /// The record of a loaded path.
    static std::shared_ptr<Asset> Find(std::string_view relativePath);

private:
    /// Counts one more user of a record. Listeners may be told meanwhile.
    static std::shared_ptr<Asset> Hold(std::shared_ptr<Asset> record, const AssetClass* type);
    static Texture* TextureOf(AssetObject* object);
};

template <class T>
T* Assets::Cast(AssetObject* object) {
    if constexpr (std::is_same_v<T, Texture>) return TextureOf(object);
    return object ? object->As<T>() : nullptr;
}

}  // namespace Quillory
