#pragma once

#include <variant>

#include "engine/render/materials/Texture.h"

namespace Quillory {

class ComputeBuffer;

/// Numeric ID for the name of a shader property or keyword. Looking up a name is slow, so store the `PropertyId` if you
/// need it in every frame.
class PropertyId {
public:
    PropertyId() = default;
    PropertyId(std::string_view name);
    PropertyId(const char* name) : PropertyId(std::string_view(name)) {}
    PropertyId(const std::string& name) : PropertyId(std::string_view(name)) {}

    /// IDs are numbered from 1 in the order of first use; 0 is the empty name.
    int32_t Number() const { return mNumber; }
    const std::string& Name() const;
    auto operator<=>(const PropertyId&) const = default;

private:
    int32_t mNumber = 0;
};

using ShaderValue = std::variant<float, Vector4, Color, Matrix4x4, AssetRef<Texture>, std::vector<float>,
                                 std::vector<Vector4>, std::vector<Matrix4x4>, std::shared_ptr<ComputeBuffer>>;

/// Named shader values and keywords of a material, of a single renderer or of all shaders. Changing an existing value
/// doesn't allocate memory. Missing values are read as zero.
class ShaderValues {
public:
    /// Maximum number of values in an array. Longer arrays are truncated.
    static constexpr size_t kMaxArrayLength = 128;

    struct Entry {
        PropertyId id;
        ShaderValue value;
    };

    void Set(PropertyId id, const ShaderValue& value) { Slot(id) = value; }
    void SetFloat(PropertyId id, float value) { Slot(id) = value; }
    void SetInt(PropertyId id, int32_t value) { SetFloat(id, static_cast<float>(value)); }
    void SetVector(PropertyId id, const Vector4& value) { Slot(id) = value; }
    void SetColor(PropertyId id, const Color& value) { Slot(id) = value; }
    void SetTexture(PropertyId id, AssetRef<Texture> value) { Slot(id) = std::move(value); }
    void SetBuffer(PropertyId id, std::shared_ptr<ComputeBuffer> value) { Slot(id) = std::move(value); }
    void SetFloatArray(PropertyId id, std::span<const float> values);
    void SetVectorArray(PropertyId id, std::span<const Vector4> values);
    void SetMatrixArray(PropertyId id, std::span<const Matrix4x4> values);

    float GetFloat(PropertyId id) const;
    /// `GetVector` also reads colours, and `GetColor` also reads vectors.
    Vector4 GetVector(PropertyId id) const;
    Color GetColor(PropertyId id) const;
    Texture* GetTexture(PropertyId id) const;
    std::span<const float> GetFloatArray(PropertyId id) const;

    /// Returns null if the value was never set.
    const ShaderValue* Find(PropertyId id) const;
    const std::vector<Entry>& Values() const { return mValues; }

    void SetKeyword(PropertyId keyword, bool enabled);
    void EnableKeyword(PropertyId keyword) { SetKeyword(keyword, true); }
    void DisableKeyword(PropertyId keyword) { SetKeyword(keyword, false); }
    bool IsKeywordEnabled(PropertyId keyword) const;
    /// Returns the enabled keywords, sorted by `PropertyId::Number`.
    const std::vector<PropertyId>& Keywords() const { return mKeywords; }

    bool IsEmpty() const { return mValues.empty() && mKeywords.empty(); }
    void Clear();

private:
    ShaderValue& Slot(PropertyId id);
    template <class T>
    void SetArray(PropertyId id, std::span<const T> values);

    std::vector<Entry> mValues;
    std::vector<PropertyId> mKeywords;
};

/// Values for a single renderer or draw call. They take precedence over those of the material.
using MaterialPropertyBlock = ShaderValues;

}  // namespace Quillory
