#include "ui/hud/weapon/Crosshair.h"

#include "battle/events/WeaponEvents.h"
#include "engine/scene/ComponentClass.h"
#include "ui/hud/common/UIController.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

void Crosshair::Init() {
    mEvents.Listen(Quillory_ECS_UI_MeleeCharge, Bind<&Crosshair::Charge>(this));
}

void Crosshair::Clear() {
    attacks.clear();
    mEvents.Clear();
}

void Crosshair::ChangeColor(const Color& color) {
    for (const auto& image : m_ChangeColorImage) {
        if (image) image->SetColor(color);
    }
}

void Crosshair::SetRadius(float radius) {
    const auto _SetRadiusInternal = [radius](const Ref<RectTransform>& arm, const Vector3& direction) {
        if (arm) arm->GetTransform().SetLocalPosition(direction * radius);
    };
    _SetRadiusInternal(m_Top, Vector3::Up());
    _SetRadiusInternal(m_Bottom, Vector3::Down());
    _SetRadiusInternal(m_Left, Vector3::Left());
    _SetRadiusInternal(m_Right, Vector3::Right());
}

void Crosshair::Charge(const MeleeChargeEvent& event) {
    const float value = event.charge, before = std::exchange(lastChargeValue, value);
    for (const auto& image : m_ChargeImage) HudUtil::Fill(image, event.isCharging ? value : 0);
    if (!chargeDoneAnimation) return;
    if (value == 1 && before != 1) chargeDoneAnimation->Play("GFX_ChargeFull");
    if (!event.isCharging) chargeDoneAnimation->Play("GFX_InitCharge");
}

REGISTER_COMPONENT(Crosshair)

}  // namespace Quillory
