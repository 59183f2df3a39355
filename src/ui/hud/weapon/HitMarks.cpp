#include "ui/hud/weapon/HitMarks.h"

#include "engine/scene/ComponentClass.h"
#include "engine/time/Time.h"

namespace Quillory {

void Attack::PlayAnimation() {
    for (const auto& animation : AttackAniamtions) {
        if (!animation) continue;
        animation->Rewind();
        animation->Play();
    }
}

void HitMarks::PlayHit() {
    const double now = Time::RealtimeSinceStartup();
    if (m_AttackPath.empty() || (!attacks.empty() && attacks.back().time == now)) return;
    PooledUIObject mark(m_AttackPath, GetTransform().Parent());
    if (!mark) return;
    mark.Stretch();
    if (auto* attack = mark.GetComponent<Attack>()) attack->PlayAnimation();
    attacks.push_back({now, std::move(mark)});
}

void HitMarks::UpdateHit() {
    if (!attacks.empty() && Time::RealtimeSinceStartup() - attacks.front().time > m_AttackDuration) {
        attacks.erase(attacks.begin());
    }
}

REGISTER_COMPONENT(Attack)

}  // namespace Quillory
