#include "ui/framework/effects/MaterialExtension.h"

#include "engine/render/materials/Material.h"

namespace Quillory {

namespace {

// Blend factors, as the shaders number them.
constexpr int kZero = 0, kOne = 1, kSourceAlpha = 5, kOneMinusSourceAlpha = 10;

/// How a material is drawn: its render queue, and the blend factors of the material and of the background.
struct BlendSettings {
    int queue, source, destination;
};

/// Returns nothing for an invalid mode.
std::optional<BlendSettings> SettingsOf(ShaderBlendMode mode) {
    constexpr int kAlphaTestQueue = 2450;
    switch (mode) {
        case ShaderBlendMode::Opaque: return BlendSettings{Material::kOpaqueQueue, kOne, kZero};
        case ShaderBlendMode::AlphaBlend:
            return BlendSettings{Material::kTransparentQueue, kSourceAlpha, kOneMinusSourceAlpha};
        case ShaderBlendMode::AlphaTest: return BlendSettings{kAlphaTestQueue, kOne, kZero};
        case ShaderBlendMode::Additive: return BlendSettings{Material::kTransparentQueue, kSourceAlpha, kOne};
        case ShaderBlendMode::Invalid: break;
    }
    return std::nullopt;
}

}  // namespace

bool MaterialExtension::IsGray(const Material* material) {
    return material && material->IsKeywordEnabled(GrayKeyword);
}

void MaterialExtension::SetGray(Material* material, bool gray) {
    if (!material) return;
    material->SetKeyword(GrayKeyword, gray);
    material->SetFloat("_Gray", gray);
}

bool MaterialExtension::IsSoftClip(const Material* material) {
    return material && material->IsKeywordEnabled(SoftClipKeyword);
}

void MaterialExtension::SetSoftClip(Material* material, bool softClip, const Vector4& softness) {
    if (!material) return;
    material->SetKeyword(SoftClipKeyword, softClip);
    if (softClip && material->HasProperty("_SoftClipSize")) material->SetVector("_SoftClipSize", softness);
}

Vector4 MaterialExtension::GetSoftClipSize(const Material* material) {
    return material ? material->GetVector("_SoftClipSize") : Vector4();
}

int MaterialExtension::GetBlendMode(const Material* material) {
    return material ? ToInt(material->GetFloat("_BlendMode")) : -1;
}

void MaterialExtension::SetBlendMode(Material* material, ShaderBlendMode mode) {
    if (!material) return;
    material->SetInt("_BlendMode", static_cast<int>(mode));
    const std::optional<BlendSettings> settings = SettingsOf(mode);
    if (!settings) return;
    material->renderQueue = settings->queue;
    material->SetKeyword("_ALPHATEST_ON", mode == ShaderBlendMode::AlphaTest);
    material->SetInt("_SrcBlend", settings->source);
    material->SetInt("_DstBlend", settings->destination);
}

void MaterialExtension::CopyAtlasModeFrom(Material* material, const Material* source) {
    if (!material || !source) return;
    for (const char* keyword : kAtlasModes) material->SetKeyword(keyword, source->IsKeywordEnabled(keyword));
    material->SetTexture("_AlphaTex", source->GetTexture("_AlphaTex"));
}

}  // namespace Quillory
