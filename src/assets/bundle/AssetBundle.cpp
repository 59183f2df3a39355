#include "assets/bundle/AssetBundle.h"

#include "assets/bundle/TextAsset.h"
#include "engine/base/Debug.h"
#include "engine/base/Error.h"
#include "engine/content/AssetUseCollector.h"

namespace Quillory {

namespace {

/// Adds the file's name to the start of each `AssetUse::location` that doesn't contain it yet. The code that reads a
/// part of a file doesn't know the name of the file.
void NameFile(std::string_view file, std::span<AssetUse> uses) {
    for (AssetUse& use : uses) {
        if (!use.location.starts_with(file)) use.location = Format("{0}: {1}", file, use.location);
    }
}

/// Returns the asset class for an entry. Entries of an unknown kind become text assets, which contain plain bytes.
const AssetClass& ClassOf(const BundleFile::Entry& entry) {
    const AssetClass* type = AssetClass::OfKind(entry.kind);
    return type ? *type : kAssetClass<TextAsset>;
}

/// Creates the object for an entry. If the content check is running, it collects the paths of the assets that the
/// object uses; this adds the entry's name to them.
std::shared_ptr<AssetObject> MakeObject(const AssetClass& type, const BundleFile::Entry& entry,
                                        const std::shared_ptr<const BundleFile>& file, AssetBundle* bundle) {
    std::vector<AssetUse>* uses = AssetUseCollector::Current();
    const size_t previousCount = uses ? uses->size() : 0;
    auto object = type.make({entry.name, entry.title, entry.bytes, file, bundle});
    if (uses) NameFile(entry.name, std::span(*uses).subspan(previousCount));
    return object;
}

/// Creates a bundle from the file that `open` returns. If that fails, logs an error and returns null.
template <class OpenFile>
std::shared_ptr<AssetBundle> Open(const std::string& origin, OpenFile&& open) {
    try {
        return std::make_shared<AssetBundle>(open(), origin);
    } catch (const Error& error) {
        Debug::LogError("Cannot load bundle {0}: {1}", origin, error.what());
        return nullptr;
    }
}

}  // namespace

std::shared_ptr<AssetBundle> AssetBundle::LoadFromFile(const std::string& path, uint32_t check) {
    return Open(path, [&] { return BundleFile::Open(path, check); });
}

std::shared_ptr<AssetBundle> AssetBundle::LoadFromMemory(std::string_view bytes, std::string origin) {
    return Open(origin, [&] { return BundleFile::FromBytes(bytes); });
}

AssetBundle::AssetBundle(std::shared_ptr<const BundleFile> file, std::string origin)
    : mOrigin(std::move(origin)), mFile(std::move(file)), mObjects(mFile->Count()) {}

std::shared_ptr<AssetObject> AssetBundle::LoadAsset(std::string_view name, const AssetClass* type) {
    if (!mFile) return nullptr;
    for (size_t i = mFile->Find(name); i < mFile->Count(); ++i) {
        const BundleFile::Entry entry = mFile->At(i);
        if (entry.name != name) break;
        if (!type || entry.kind == type->kind) return LoadAt(i, type ? *type : ClassOf(entry));
    }
    return nullptr;
}

std::vector<std::shared_ptr<AssetObject>> AssetBundle::LoadAllAssets(const AssetClass& type) {
    std::vector<std::shared_ptr<AssetObject>> found;
    for (size_t i = 0; mFile && i < mFile->Count(); ++i) {
        if (mFile->At(i).kind != type.kind) continue;
        if (auto object = LoadAt(i, type)) found.push_back(std::move(object));
    }
    return found;
}

std::vector<std::shared_ptr<AssetObject>> AssetBundle::LoadAllAssets() {
    std::vector<std::shared_ptr<AssetObject>> found;
    for (size_t i = 0; mFile && i < mFile->Count(); ++i) {
        if (auto object = LoadAt(i, ClassOf(mFile->At(i)))) found.push_back(std::move(object));
    }
    return found;
}

std::vector<std::string> AssetBundle::AssetNames() const {
    std::vector<std::string> names;
    for (size_t i = 0; mFile && i < mFile->Count(); ++i) names.emplace_back(mFile->At(i).name);
    return names;
}

std::shared_ptr<AssetObject> AssetBundle::LoadAt(size_t index, const AssetClass& type) {
    // An entry can be loaded as different classes. Only the object that was loaded last is cached.
    if (mObjects[index] && &mObjects[index]->Class() == &type) return mObjects[index];

    // Keep the file open: creating an object may load other objects from this bundle, or unload the bundle.
    const auto file = mFile;
    const BundleFile::Entry entry = file->At(index);
    try {
        if (!file->Intact()) throw Error("the file was cut short while in use");
        auto object = MakeObject(type, entry, file, this);
        // Don't cache the object if the bundle has been unloaded in the meantime.
        if (mFile) mObjects[index] = object;
        return object;
    } catch (const std::exception& error) {
        Debug::LogError("Broken asset {0} in {1}: {2}", entry.name, mOrigin, error.what());
        return nullptr;
    }
}

void AssetBundle::Prefetch(std::string_view name) const {
    const size_t index = mFile ? mFile->Find(name) : 0;
    if (mFile && index < mFile->Count()) mFile->Prefetch(index);
}

void AssetBundle::Unload(bool unloadAllAssets) {
    mFile = nullptr;
    for (const auto& object : std::exchange(mObjects, {})) {
        if (object && unloadAllAssets) object->Destroy();
    }
}

}  // namespace Quillory
