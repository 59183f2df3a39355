#include "ui/hud/tips/CommonLockTipsController.h"

#include "assets/pools/AssetPool.h"
#include "battle/ActorHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/UtilState.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/events/ActorEvents.h"
#include "battle/movement/TransformComponent.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Markers.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

void CommonLockTipsController::Attach() {
    lastGetIndex = 0;
    m_lockTargets.resize(m_View->Trans_LockTargetTips.size());
    for (size_t marker = 0; marker < m_lockTargets.size(); ++marker) Assign(marker, {});
    mEvents.Listen<&CommonLockTipsController::HandleLcokTarget>(this);
}

void CommonLockTipsController::Assign(size_t marker, const LockTarget& lock) {
    m_lockTargets[marker] = lock;
    Transform* transform = m_View->Trans_LockTargetTips[marker].Get();
    if (!lock.target) HudUtil::ShowAtOrigin(transform, false);
    else if (transform)
        HudUtil::SetState(transform->Object().GetComponent<TagStateOperation>(),
                          IsLocalPlayerIndex(lock.playerIndex) ? 0 : 1);
}

std::optional<size_t> CommonLockTipsController::getEmptyLockTip() {
    for (size_t tries = 0; tries < m_lockTargets.size(); ++tries) {
        lastGetIndex = (lastGetIndex + 1) % m_lockTargets.size();
        if (!m_lockTargets[lastGetIndex].target) return lastGetIndex;
    }
    return std::nullopt;
}

void CommonLockTipsController::HandleLcokTarget(const LockTargetChangeEvent& event) {
    if (!event.target) return;
    const auto known = std::ranges::find_if(m_lockTargets, [&](const LockTarget& lock) {
        return lock.target.Get() == event.target && lock.playerIndex == event.aimingIndex;
    });
    if (known != m_lockTargets.end()) {
        if (!event.isLocked) Assign(known - m_lockTargets.begin(), {});
        return;
    }
    std::optional<size_t> marker = event.isLocked ? getEmptyLockTip() : std::nullopt;
    if (!marker) return;
    if (IsLocalPlayerIndex(event.aimingIndex)) {
        Assign(*marker, m_lockTargets.back());
        marker = m_lockTargets.size() - 1;
    }
    Assign(*marker, {event.target, event.aimingIndex});
}

void CommonLockTipsController::PlaceMarkers() {
    if (!SharedWithScripts().isSceneInitOver) return;
    for (size_t marker = 0; marker < m_lockTargets.size(); ++marker) {
        Transform* transform = m_View->Trans_LockTargetTips[marker].Get();
        if (transform && m_lockTargets[marker].target) transform->SetLocalPosition(UpdateTipsPosition(marker));
        else HudUtil::ShowAtOrigin(transform, false);
    }
}

Vector3 CommonLockTipsController::UpdateTipsPosition(size_t marker) const {
    constexpr float kStackStep = 0.02f;
    const EntityRef& target = m_lockTargets[marker].target;
    const Camera* camera = MainCamera();
    const auto* playerTransform = GetPlayerComponent<TransformComponent>();
    const auto* transform = target->GetComponent<TransformComponent>();
    const auto* visual = target->GetComponent<RenderTransformComponent>();
    if (!camera || !playerTransform || !transform || !visual || IsDead(*target) || IsDead(*LocalPlayer()))
        return AssetPool::OutScreenPosition;

    const auto ahead = std::ranges::count(std::span(m_lockTargets).subspan(marker + 1), target, &LockTarget::target);
    return HudUtil::ActorMarkerPosition(*camera, playerTransform->GetForward(), transform->GetPosition(),
                                        visual->GetPosition(), HudUtil::MarkerHeightOf(*m_View),
                                        kStackStep * static_cast<float>(ahead));
}

}  // namespace Quillory
