#include "ui/framework/effects/MaterialExtension.h"

#include "engine/render/materials/Material.h"

namespace Quillory {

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
    // The shaders use numbers for blend factors: 0 for "zero", 1 for "one", 5 for "source alpha", and 10 for "one minus
    // source alpha".
    static constexpr struct {
        int queue, source, destination;
    } kModes[] = {{2000, 1, 0}, {3000, 5, 10}, {2450, 1, 0}, {3000, 5, 1}};

    if (!material) return;
    const int number = static_cast<int>(mode);
    material->SetInt("_BlendMode", number);
    if (number < 0 || number >= std::ssize(kModes)) return;
    material->renderQueue = kModes[number].queue;
    material->SetKeyword("_ALPHATEST_ON", mode == ShaderBlendMode::AlphaTest);
    material->SetInt("_SrcBlend", kModes[number].source);
    material->SetInt("_DstBlend", kModes[number].destination);
}

void MaterialExtension::CopyAtlasModeFrom(Material* material, const Material* source) {
    if (!material || !source) return;
    for (const char* keyword : kAtlasModes) material->SetKeyword(keyword, source->IsKeywordEnabled(keyword));
    material->SetTexture("_AlphaTex", source->GetTexture("_AlphaTex"));
}

}  // namespace Quillory
