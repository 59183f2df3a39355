/*
 * Turns names into small numbers and stores shader values and keywords under them. The table of
 * names is shared by the whole process and guarded by a lock, whereas a `ShaderValues` object has
 * no lock of its own. Setters go through `Slot`, which finds or adds an entry, and getters go
 * through `Find`, which searches the entries one by one. A getter returns zero, null or an empty
 * span if the value is missing or has an unsuitable type.
 */
#include "engine/render/materials/ShaderValues.h"

#include <deque>
#include <mutex>

namespace Quillory {

namespace {

/// All names that have an ID. Never destroyed, because static variables contain IDs.
struct PropertyNames {
    static PropertyNames& Get() {
        static auto* names = new PropertyNames();
        return *names;
    }

    // Guards both containers below, which must change together.
    std::mutex lock;
    /// The index of a name is its number. A deque never moves its elements, so the keys of `numbers` can refer to them.
    std::deque<std::string> names{""};
    std::unordered_map<std::string_view, int32_t> numbers{{"", 0}};
};

}  // namespace

PropertyId::PropertyId(std::string_view name) {
    PropertyNames& all = PropertyNames::Get();
    const std::lock_guard guard(all.lock);
    auto found = all.numbers.find(name);
    if (found == all.numbers.end()) {
        // The table starts with the empty name, so the first new name gets the number 1.
        const auto newNumber = static_cast<int32_t>(all.names.size());
        const std::string& storedName = all.names.emplace_back(name);
        // The key must refer to the stored copy, because the characters of `name` may not outlive
        // this call.
        found = all.numbers.emplace(storedName, newNumber).first;
    }
    mNumber = found->second;
}

const std::string& PropertyId::Name() const {
    PropertyNames& all = PropertyNames::Get();
    // Another thread may be adding a name, which can rearrange the deque's internal table. The
    // returned reference stays valid after unlocking, because the names themselves don't move.
    const std::lock_guard guard(all.lock);
    return all.names[mNumber];
}

ShaderValue& ShaderValues::Slot(PropertyId id) {
    if (const ShaderValue* found = Find(id)) return const_cast<ShaderValue&>(*found);
    // A new entry starts as the float 0, the first type of the variant. Adding an entry can move
    // the others, so don't keep the returned reference across another call.
    return mValues.emplace_back(id).value;
}

const ShaderValue* ShaderValues::Find(PropertyId id) const {
    for (const Entry& entry : mValues) {
        if (entry.id.Number() == id.Number()) return &entry.value;
    }
    return nullptr;
}

template <class T>
void ShaderValues::SetArray(PropertyId id, std::span<const T> values) {
    ShaderValue& slot = Slot(id);
    auto* array = std::get_if<std::vector<T>>(&slot);
    // An existing array of the same type is kept, so that its memory can be reused. A value of
    // another type is replaced by an empty array.
    if (!array) array = &slot.emplace<std::vector<T>>();
    array->assign(values.begin(), values.begin() + std::min(values.size(), kMaxArrayLength));
}

void ShaderValues::SetFloatArray(PropertyId id, std::span<const float> values) {
    SetArray(id, values);
}

void ShaderValues::SetVectorArray(PropertyId id, std::span<const Vector4> values) {
    SetArray(id, values);
}

void ShaderValues::SetMatrixArray(PropertyId id, std::span<const Matrix4x4> values) {
    SetArray(id, values);
}

float ShaderValues::GetFloat(PropertyId id) const {
    // `get_if` accepts the null pointer of a missing value and returns null, as it does for
    // another type.
    const float* value = std::get_if<float>(Find(id));
    return value ? *value : 0;
}

Vector4 ShaderValues::GetVector(PropertyId id) const {
    const ShaderValue* value = Find(id);
    if (const auto* color = std::get_if<Color>(value)) return {color->r, color->g, color->b, color->a};
    const auto* vector = std::get_if<Vector4>(value);
    return vector ? *vector : Vector4{};
}

Color ShaderValues::GetColor(PropertyId id) const {
    const Vector4 value = GetVector(id);
    return {value.x, value.y, value.z, value.w};
}

Texture* ShaderValues::GetTexture(PropertyId id) const {
    const auto* texture = std::get_if<AssetRef<Texture>>(Find(id));
    return texture ? texture->Get() : nullptr;
}

std::span<const float> ShaderValues::GetFloatArray(PropertyId id) const {
    const auto* array = std::get_if<std::vector<float>>(Find(id));
    return array ? *array : std::span<const float>();
}

void ShaderValues::SetKeyword(PropertyId keyword, bool enabled) {
    // Without this check, enabling a keyword twice would store it twice, and disabling an absent
    // one would erase a different keyword or the end position.
    if (IsKeywordEnabled(keyword) == enabled) return;
    // The list must stay sorted for the binary search. With the numbers 3 and 7 enabled, 5 is
    // inserted before 7.
    const auto position = std::lower_bound(mKeywords.begin(), mKeywords.end(), keyword);
    enabled ? mKeywords.insert(position, keyword) : mKeywords.erase(position);
}

bool ShaderValues::IsKeywordEnabled(PropertyId keyword) const {
    return std::binary_search(mKeywords.begin(), mKeywords.end(), keyword);
}

void ShaderValues::Clear() {
    mValues.clear();
    mKeywords.clear();
}

}  // namespace Quillory
