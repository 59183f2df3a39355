#include "battle/actors/model/RenderTransformComponent.h"

#include "engine/base/NotBuiltYet.h"

namespace Quillory {

void RenderTransformComponent::SetTransform(const std::string&, bool) {
    NotBuiltYet("RenderTransformComponent::SetTransform");
}

void RenderTransformComponent::SetActorModel(int32_t) {
    NotBuiltYet("RenderTransformComponent::SetActorModel");
}

void RenderTransformComponent::ClearModel() {
    root = nullptr;
}

const std::vector<AssetRef<Material>>& RenderTransformComponent::GetCharacterMaterial() {
    return characterMaterialList;
}

void RenderTransformComponent::updateActorRenderList() {
    NotBuiltYet("RenderTransformComponent::updateActorRenderList");
}

void RenderTransformComponent::ChangeMaterial(const AssetRef<Material>&, bool) {
    NotBuiltYet("RenderTransformComponent::ChangeMaterial");
}

void RenderTransformComponent::ChangeBaseColor(const Color&) {
    NotBuiltYet("RenderTransformComponent::ChangeBaseColor");
}

void RenderTransformComponent::SetMaterialRenderingMode(Util::RenderingMode, float) {
    NotBuiltYet("RenderTransformComponent::SetMaterialRenderingMode");
}

void RenderTransformComponent::RevertAlpha() {
    NotBuiltYet("RenderTransformComponent::RevertAlpha");
}

void RenderTransformComponent::EnableFresnelEffect(bool, const Color&) {
    NotBuiltYet("RenderTransformComponent::EnableFresnelEffect");
}

void RenderTransformComponent::SetFresnelProperty(const Color&, float, float) {
    NotBuiltYet("RenderTransformComponent::SetFresnelProperty");
}

void RenderTransformComponent::SetOutline(uint64_t, bool) {
    NotBuiltYet("RenderTransformComponent::SetOutline");
}

void RenderTransformComponent::SetOutlinePVE(uint64_t, bool, bool) {
    NotBuiltYet("RenderTransformComponent::SetOutlinePVE");
}

void RenderTransformComponent::SetRenderMode(ShadowCastingMode) {
    NotBuiltYet("RenderTransformComponent::SetRenderMode");
}

void RenderTransformComponent::SetActive(bool) {
    NotBuiltYet("RenderTransformComponent::SetActive");
}

void RenderTransformComponent::HideOffScreen() {
    NotBuiltYet("RenderTransformComponent::HideOffScreen");
}

void RenderTransformComponent::RestoreFromOutScreen() {
    NotBuiltYet("RenderTransformComponent::RestoreFromOutScreen");
}

void RenderTransformComponent::ShowShadowPlane() {
    NotBuiltYet("RenderTransformComponent::ShowShadowPlane");
}

void RenderTransformComponent::HideShadowPlane() {
    NotBuiltYet("RenderTransformComponent::HideShadowPlane");
}

void RenderTransformComponent::SetOpenShowInfo(bool) {
    NotBuiltYet("RenderTransformComponent::SetOpenShowInfo");
}

void RenderTransformComponent::SetPosition(const Vector3&) {
    NotBuiltYet("RenderTransformComponent::SetPosition");
}

void RenderTransformComponent::SetRotation(const Quaternion&) {
    NotBuiltYet("RenderTransformComponent::SetRotation");
}

void RenderTransformComponent::SetForward(const Vector3&) {
    NotBuiltYet("RenderTransformComponent::SetForward");
}

Transform* RenderTransformComponent::GetDamageTipsRoot() {
    NotBuiltYet("RenderTransformComponent::GetDamageTipsRoot");
    return {};
}

REGISTER_ENTITY_COMPONENT(RenderTransformComponent)

}  // namespace Quillory
