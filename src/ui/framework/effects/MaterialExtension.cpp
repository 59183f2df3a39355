#include "ui/framework/effects/MaterialExtension.h"

namespace Quillory {

bool MaterialExtension::IsGray(const Material* material) {
    return material && material->IsKeywordEnabled("_GRAY");
}

void MaterialExtension::SetGray(Material* material, bool gray) {
    if (!material) return;
    material->SetKeyword("_GRAY", gray);
    material->SetFloat("_Gray", gray ? 1 : 0);
}

bool MaterialExtension::IsSoftClip(const Material* material) {
    return material && material->IsKeywordEnabled("_SOFTCLIP");
}

void MaterialExtension::SetSoftClip(Material* material, bool clips, const Vector4& softness) {
    if (!material) return;
    material->SetKeyword("_SOFTCLIP", clips);
    if (clips && material->HasProperty("_SoftClipSize")) material->SetVector("_SoftClipSize", softness);
}

Vector4 MaterialExtension::GetSoftClipSize(const Material* material) {
    return material ? material->GetVector("_SoftClipSize") : Vector4{};
}

}  // namespace Quillory
