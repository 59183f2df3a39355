#pragma once

#include "assets/bundle/BundleFile.h"
#include "engine/content/FieldList.h"

namespace Quillory {

class AssetBundle;
class AssetObject;

/// What an asset is made from.
struct AssetSource {
    /// As the bundle names it.
    std::string_view name;
    /// The asset's own name.
    std::string_view title;
    /// Last as long as `file`.
    std::string_view bytes;
    const std::shared_ptr<const BundleFile>& file;
    AssetBundle& bundle;
};

/// A class of assets.
struct AssetClass {
    /// How bundles name it.
    std::string_view kind;
    /// None for broken bytes, or an `Error` with the reason.
    std::shared_ptr<AssetObject> (*make)(const AssetSource& source);
    /// An object of its own with the same value; none for a class that cannot be copied.
    std::shared_ptr<AssetObject> (*clone)(const AssetObject& original);

    /// None while no class has registered for the kind.
    static const AssetClass* OfKind(std::string_view kind);
};

/// Something out of a bundle, whatever its class. The bundle and the asset cache own it.
class AssetObject {
public:
    AssetObject(const AssetClass& type, void* value, std::string_view name)
        : mName(name), mClass(type), mValue(value) {}
    AssetObject(const AssetObject&) = delete;
    virtual ~AssetObject() = default;

    const std::string& Name() const { return mName; }
    void SetName(std::string name) { mName = std::move(name); }
    const AssetClass& Class() const { return mClass; }

    /// None when the asset is of another class.
    template <class T>
    T* As() const;

private:
    std::string mName;
    const AssetClass& mClass;
    void* mValue;
};

/// An asset with its value. The classes need no common base.
template <class T>
class AssetOf final : public AssetObject {
public:
    template <class... Arguments>
    explicit AssetOf(const AssetClass& type, std::string_view name, Arguments&&... arguments)
        : AssetObject(type, &mValue, name), mValue(std::forward<Arguments>(arguments)...) {}

private:
    T mValue;
};

/// How `T` comes out of a bundle: it names its kind in `kAssetKind` and is constructed from the source. Specialised for
/// classes that know nothing of bundles.
template <class T>
struct AssetReader {
    static constexpr std::string_view kKind = T::kAssetKind;
    static std::shared_ptr<AssetObject> Make(const AssetSource& source);
};

/// Records with a field list are stored as JSON; each kind "data" can be read as any of them.
template <HasFields T>
struct AssetReader<T> {
    static constexpr std::string_view KindOf() {
        if constexpr (requires { T::kAssetKind; }) return T::kAssetKind;
        return "data";
    }
    static constexpr std::string_view kKind = KindOf();
    static std::shared_ptr<AssetObject> Make(const AssetSource& source);
};

template <class T>
std::shared_ptr<AssetObject> CloneAsset(const AssetObject& original);

template <class T>
inline constexpr AssetClass kAssetClass{AssetReader<T>::kKind, &AssetReader<T>::Make, &CloneAsset<T>};

template <class T>
std::shared_ptr<AssetObject> AssetReader<T>::Make(const AssetSource& source) {
    return std::make_shared<AssetOf<T>>(kAssetClass<T>, source.title, source);
}

template <HasFields T>
std::shared_ptr<AssetObject> AssetReader<T>::Make(const AssetSource& source) {
    std::optional<T> record = ReadRecord<T>(source.bytes, std::string(source.name));
    return record ? std::make_shared<AssetOf<T>>(kAssetClass<T>, source.title, std::move(*record)) : nullptr;
}

template <class T>
T* AssetObject::As() const {
    return &mClass == &kAssetClass<T> ? static_cast<T*>(mValue) : nullptr;
}

template <class T>
std::shared_ptr<AssetObject> CloneAsset(const AssetObject& original) {
    if constexpr (std::is_copy_constructible_v<T>) {
        return std::make_shared<AssetOf<T>>(kAssetClass<T>, original.Name(), *original.As<T>());
    } else {
        return nullptr;
    }
}

/// Makes the class known for loads that name none.
struct AssetRegistration {
    explicit AssetRegistration(const AssetClass& type);
};

}  // namespace Quillory

/// Ends the .cpp of an asset class.
#define REGISTER_ASSET(Class) \
    static const ::Quillory::AssetRegistration Class##Registration(::Quillory::kAssetClass<Class>);
