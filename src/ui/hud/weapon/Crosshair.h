#pragma once

#include "core/events/Subscriptions.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/graphics/Image.h"
#include "ui/hud/weapon/HitMarks.h"

namespace Quillory {

struct MeleeChargeEvent;

/// A crosshair made of four images. Other images show how far a melee weapon is charged.
class Crosshair final : public HitMarks {
public:
    Ref<RectTransform> m_Top, m_Bottom, m_Left, m_Right;
    std::vector<Ref<Image>> m_ChangeColorImage, m_ChargeImage;
    Ref<Animation> chargeDoneAnimation;

    FIELDS_AND_BASE(Crosshair, HitMarks, m_Top, m_Bottom, m_Left, m_Right, m_ChangeColorImage, m_ChargeImage,
                    chargeDoneAnimation)

    void Init();
    void Clear();
    void ChangeColor(const Color& color);
    void SetRadius(float radius);

protected:
    void Update() override { UpdateHit(); }

private:
    void Charge(const MeleeChargeEvent& event);

    float lastChargeValue = 0;
    Subscriptions mEvents;
};

}  // namespace Quillory
