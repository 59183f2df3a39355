#pragma once

#include "assets/bundle/BundleFile.h"
#include "engine/content/AssetObject.h"

namespace Quillory {

/// A bundle file in use, with the objects that were loaded from it.
class AssetBundle final : public AssetNeighbours {
public:
    /// Opens a file; none, and an error line, when it is missing, broken or not as the check value says (0: no check).
    static std::shared_ptr<AssetBundle> LoadFromFile(const std::string& path, uint32_t check = 0);
    static std::shared_ptr<AssetBundle> LoadFromMemory(std::string_view bytes, std::string place);

    AssetBundle(std::shared_ptr<const BundleFile> file, std::string place);

    /// An asset of the bundle, the same object for every call. Without a class, the first of that name; none when there
    /// is no such asset, and an error line with it when its bytes are broken.
    std::shared_ptr<AssetObject> LoadAsset(std::string_view name, const AssetClass* type = nullptr) override;
    template <class T>
    T* LoadAsset(std::string_view name) {
        const auto asset = LoadAsset(name, &kAssetClass<T>);
        return asset ? asset->template As<T>() : nullptr;
    }
    /// All assets of a class, in the order of their names.
    std::vector<std::shared_ptr<AssetObject>> LoadAllAssets(const AssetClass& type);
    /// All assets, each as the class of its kind.
    std::vector<std::shared_ptr<AssetObject>> LoadAllAssets();
    /// The names of all assets, in their order.
    std::vector<std::string> AssetNames() const;
    void Prefetch(std::string_view name) const;

    /// Ends the use of the file: nothing can be loaded any more. Objects that nobody else holds are destroyed, or all.
    void Unload(bool unloadAllAssets = false);

    /// Where the bundle came from, for messages.
    const std::string& Place() const { return mPlace; }

private:
    std::shared_ptr<AssetObject> LoadAt(size_t index, const AssetClass& type);

    std::string mPlace;
    std::shared_ptr<const BundleFile> mFile;
    /// The object of each entry, made when it is first asked for.
    std::vector<std::shared_ptr<AssetObject>> mObjects;
};

}  // namespace Quillory
