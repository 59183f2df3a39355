#include "ui/hud/common/IngamePlayerInfoView.h"

#include "battle/BattleWorld.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "engine/scene/ComponentClass.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/profile/TableValues.h"
#include "ui/framework/helpers/ImageHelpers.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Widgets.h"

namespace Quillory {

void IngamePlayerInfoView::InitPlayerInfo(const GameEntity& entity, bool isSameSide) {
    HudUtil::Show(m_kBlueBg, isSameSide);
    HudUtil::Show(m_kRedBg, !isSameSide);

    // While there is no local player, the icon and the mark for the player's own cell stay as they are.
    if (!LocalPlayer()) return;
    HudUtil::Show(m_kSelfTag, IsLocalPlayer(&entity));
    const auto* actor = entity.GetComponent<ActorDataComponent>();
    if (const auto* row = actor ? Tables().GetActorInfosDataByID(actor->actorTblId) : nullptr)
        SetImage(m_kIcon.Get(), row->iconIngame);
}

void IngamePlayerInfoView::StartTimer(int32_t seconds) {
    if (m_kReviveTime < 1) m_kReviveTime = seconds;
}

void IngamePlayerInfoView::Update() {
    if (m_kReviveTime < 1 || !HudUtil::ResetIfElapsed(m_kLastRecordTime, 1)) return;
    --m_kReviveTime;
    if (m_kDeathTimeTxt) m_kDeathTimeTxt->SetTextFormat("{0}", m_kReviveTime);
}

REGISTER_COMPONENT(IngamePlayerInfoView)

}  // namespace Quillory
