#include "ui/hud/phrases/PhraseViews.h"

#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/GameValues.h"
#include "battle/SyncRounding.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/queries/QueryBuffers.h"
#include "battle/queries/RayQueries.h"
#include "battle/weapons/WeaponComponent.h"
#include "engine/render/Camera.h"
#include "engine/scene/ComponentClass.h"
#include "engine/time/Time.h"
#include "net/Requests.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesGToP.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/phrases/ChatMenu.h"

namespace Quillory {

namespace {

Vector3 FeetOf(const GameEntity& entity) {
    const auto* transform = entity.GetComponent<TransformComponent>();
    return transform ? transform->GetPosition() : Vector3();
}

/// Returns the position at which the player is aiming: the feet of an enemy, or a point on the ground. (0, 0, 0) if
/// there is neither.
Vector3 GetAimingPosition(const GameEntity& player) {
    const Camera* camera = MainCamera();
    const auto* weapon = player.GetComponent<WeaponComponent>();
    if (!camera || !weapon) return {};

    // Start at the centre of the screen, as far from the camera as the weapon is.
    const Vector2 middle = BattleValues().ScreenCenter;
    const float depth = camera->WorldToScreenPoint(weapon->shootPos).z;
    const Vector3 from = camera->ScreenToWorldPoint({middle.x, middle.y, depth});
    // Find what a shot would hit. If it is an enemy, mark the ground on which they stand.
    GameEntity* target = nullptr;
    const RaycastHit* hit = InAimingScope(from, weapon->shootDir, GetPlayerCamp(), &player, target);
    if (target) return FeetOf(*target);
    if (!hit) return {};
    return hit->point;
}

std::string NameOfActor(int32_t index) {
    const GameEntity* entity = FindEntity(index);
    const auto* actor = entity ? entity->GetComponent<ActorDataComponent>() : nullptr;
    return actor ? actor->actorName : std::string();
}

}  // namespace

void PhraseItemView::SetData(const PbProtocol::PhraseData* row) {
    phraseData = row;
    if (!row || !content) return;
    content->SetText(HudUtil::Localize(row->txt, "Ingame"));
    if (row->text_type == kDefencePhrase) content->SetColor(defenseColor);
    else if (row->text_type == kAttackPhrase) content->SetColor(attackColor);
    else content->SetColor(normalColor);
}

void PhraseItemView::OnClickPhraseItemHandler() {
    const PbProtocol::PhraseData* row = phraseData;
    ChatMenu::CloseAllWithCooldown();
    const GameEntity* player = LocalPlayer();
    if (!row || !player) return;

    // Tactical phrases also mark a position. For all others, `mark` stays (0, 0, 0).
    Vector3 mark;
    const bool isAttack = row->text_type == kAttackPhrase, isDefence = row->text_type == kDefencePhrase;
    if (isAttack || isDefence) {
        mark = isAttack ? GetAimingPosition(*player) : FeetOf(*player);
        if (!MarkPointTipsView::IsMark(mark)) return;
    }

    auto request = ProtoFactory::Get<PbProtocol::C2BattleUsePhraseReq>();
    request->phraseTblId = row->tblId;
    ToHundredths(mark, request->markPointPosition.Make());
    request->sendPlayerIndex = static_cast<int64_t>(player->Index());
    request->phraseType = PbProtocol::EphraseType_P2Camp;
    Send(std::move(request));
}

void ScreenPhraseView::SetData(const PbProtocol::PhraseData& row, int32_t first, int32_t second) {
    leftTime = Time::RealtimeSinceStartup();  // Despite its name, the time at which the phrase appears.
    if (content) {
        content->SetRichText(false);
        content->SetTextFormat(HudUtil::Localize(row.txt, "Ingame"), NameOfActor(first), NameOfActor(second));
    }
    if (!phraseAnimation) return;
    phraseAnimation->Rewind();
    phraseAnimation->Play();
}

REGISTER_COMPONENT(PhraseItemView)
REGISTER_COMPONENT(ScreenPhraseView)
REGISTER_COMPONENT(MarkPointTipsView)

}  // namespace Quillory
