#pragma once

#include "engine/content/AssetObject.h"
#include "engine/content/SharedAsset.h"

namespace Quillory {

/// Loads assets by path.
class AssetPaths {
public:
    /// Returns null if there is no asset of this type at the path. The asset stays loaded as long as the pointer is
    /// kept.
    using Loader = Delegate<std::shared_ptr<void>(const std::string& path, const AssetClass& type)>;

    /// Sets the function that loads assets from the bundles. Called at startup.
    static void SetLoader(const Loader& loader);
    /// Adds an asset that was created in code, so that it can be loaded by path. It hides any asset in the bundles with
    /// the same path.
    template <class T>
    static void Put(const std::string& path, std::shared_ptr<T> asset) {
        Put(path, kAssetClass<T>, std::move(asset));
    }

    /// Returns null if there is no such asset, without logging an error. If the class has a function `BuiltIn(path)`,
    /// tries that first.
    template <class T>
    static std::shared_ptr<T> Load(const std::string& path) {
        if constexpr (requires { T::BuiltIn(path); }) {
            if (auto builtIn = T::BuiltIn(path)) return builtIn;
        }
        return std::static_pointer_cast<T>(Load(path, kAssetClass<T>));
    }
    static std::shared_ptr<void> Load(const std::string& path, const AssetClass& type);
    static void ReportMissing(const std::string& path, std::string_view kind);

private:
    static void Put(const std::string& path, const AssetClass& type, std::shared_ptr<void> asset);
};

/// A reference that keeps its asset loaded. Contains either a path, whose asset is loaded on first use, or an asset
/// assigned by code. Only the path is stored in files. A missing asset is logged once as an error. Main thread only.
template <class T>
class AssetRef {
public:
    AssetRef() = default;
    AssetRef(std::nullptr_t) {}
    explicit AssetRef(std::string path) : mPath(std::move(path)), mLoaded(mPath.empty()) {}
    template <class U>
        requires std::is_convertible_v<U*, const T*>
    AssetRef(std::shared_ptr<U> asset) : mAsset(std::const_pointer_cast<std::remove_const_t<U>>(std::move(asset))) {}
    template <class U>
        requires std::is_convertible_v<U*, const T*> && std::is_convertible_v<U*, const SharedAsset*>
    AssetRef(U* asset) {
        if (asset) mAsset = {asset->shared_from_this(), const_cast<std::remove_const_t<U>*>(asset)};
    }

    /// Returns an empty path if there is no asset, or if the asset was assigned by code.
    const std::string& Path() const { return mPath; }
    /// Returns whether there is a path or an asset, without loading the asset.
    bool IsSet() const { return mAsset || !mPath.empty(); }

    const std::shared_ptr<T>& Share() const {
        if (!mLoaded) {
            mLoaded = true;
            mAsset = AssetPaths::Load<T>(mPath);
            if (!mAsset) AssetPaths::ReportMissing(mPath, AssetKindOf<T>());
        }
        return mAsset;
    }
    T* Get() const { return Share().get(); }
    explicit operator bool() const { return Get() != nullptr; }
    T* operator->() const { return &need(Get(), "asset of a reference"); }
    T& operator*() const { return need(Get(), "asset of a reference"); }

    friend bool operator==(const AssetRef& a, const AssetRef& b) {
        return a.mPath.empty() || b.mPath.empty() ? a.Get() == b.Get() : a.mPath == b.mPath;
    }

private:
    std::string mPath;
    mutable std::shared_ptr<T> mAsset;
    mutable bool mLoaded = true;
};

template <class T>
struct FieldValue<AssetRef<T>> {
    static bool Read(const Json& json, AssetRef<T>& value, FieldContext& context) {
        if (!json.Text() && !json.IsNull()) return false;
        value = AssetRef<T>(json.Text() ? *json.Text() : "");
        if (context.assets) AddUse(value.Path(), context);
        return true;
    }
    static Json Write(const AssetRef<T>& value, const FieldContext&) {
        return value.Path().empty() ? Json() : Json(value.Path());
    }

private:
    /// Adds the path to `context.assets`, unless it is that of a built-in asset.
    static void AddUse(const std::string& path, const FieldContext& context) {
        if (path.empty()) return;
        if constexpr (requires { T::BuiltIn(path); }) {
            if (T::BuiltIn(path)) return;
        }
        context.assets->push_back({.path = path, .type = &kAssetClass<T>, .location = context.location});
    }
};

}  // namespace Quillory
