#include "battle/actors/views/PVEActorView.h"

#include "engine/render/MeshRenderer.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

void PVEActorView::Init(GameEntity* gameEntity) {
    if (TrySetOwner(gameEntity) && _damageInfoRootRotation) _damageInfoRootRotation->Init();
}

void PVEActorView::Uinit() {
    if (_damageInfoRootRotation) _damageInfoRootRotation->Uinit();
    ClearOwner();
}

void PVEActorView::UpdateDamageInfoRotation() {
    if (_damageInfoRootRotation) _damageInfoRootRotation->UpdateRotation();
}

void PVEActorView::ShowShadowPlane() {
    if (auto* renderer = _shadow ? _shadow->GetComponent<MeshRenderer>() : nullptr) renderer->SetEnabled(true);
    ShowPart(_shadow, true);
}

void PVEActorView::OnFoot() {
    if (TryStartFootstepCooldown() && OwnerIsOnGround()) PlaySound(m_footStepMusicId, !OwnerIsLocalPlayer());
}

REGISTER_COMPONENT(PVEActorView)

}  // namespace Quillory
