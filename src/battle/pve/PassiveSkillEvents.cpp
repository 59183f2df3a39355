#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/NotifyEvents.h"
#include "battle/TimeManager.h"
#include "battle/UtilState.h"
#include "battle/combat/skills/HasPassiveSkillsNotify.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/match/loading/InitBattleComponent.h"
#include "battle/pve/PartsInfoComponent.h"
#include "core/events/RaiseEvent.h"
#include "engine/base/Debug.h"
#include "net/Requests.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

namespace {

/// Values of `chooseType` in the server's offers and in the player's answers: skills to choose from, a lucky wheel, or
/// all skills of the player. In an offer, any other value also means a lucky wheel.
constexpr int32_t kChoosePart = 1, kLuckyWheel = 2, kAllOwnedParts = 3;

/// Returns the component with the local player's skills, creating it if necessary. Null if `actorIndex` belongs to
/// another actor.
PartsInfoComponent* PartsOfLocalPlayer(int32_t actorIndex) {
    GameEntity* player = FindLocalPlayer(actorIndex);
    if (!player) return nullptr;
    PartsInfoComponent* parts = player->AddComponent<PartsInfoComponent>();
    parts->Init(need(GetSceneInfo(), "scene info").CurPveId());
    return parts;
}

}  // namespace

/// Receives an offer of passive skills. Pauses the battle and shows the offer or, in auto battle, answers immediately.
class ChooseSkillNotify final : public NotifyEvent<ChooseSkillNotify> {
    void Handle(const Message* message) override {
        // "Parts" are the player's passive skills.
        PartsInfoComponent* parts = message ? PartsOfLocalPlayer(message->actorIndex) : nullptr;
        if (!parts) return;
        if (message->chooseType == kChoosePart) {
            parts->SetNeedSelectParts(*message);
            Offer(*parts);
        } else if (message->chooseType == kAllOwnedParts) {
            // Not an offer, but an update of the skills that the player already has.
            parts->SetAllParts(*message);
            RaiseEvent(Quillory_ECS_GamePlay_RefreshAllSkillInfos);
        } else {
            // A lucky wheel, on which the player wins skills.
            parts->SetLucyWheelSkills(*message);
            Spin(*parts);
        }
    }

    static void Offer(const PartsInfoComponent& parts) {
        const PartsList* offer = parts.GetCurSelectParts();
        if (!offer) return Debug::LogError("PartsList = 0!");
        // Auto battle chooses the first skill. Otherwise, the HUD lets the player choose.
        const PartInfo& first = offer->parts.front();
        if (IsAutoBattle()) return Answer(parts, kChoosePart, first.timeStamp, first.PartId);
        // During the opening sequence, the HUD can't show the offer yet. The event is raised when the sequence is over.
        if (PostponeUntilFight(Quillory_ECS_UI_PartsOnGet)) return;
        // `bParam`: whether the player may choose a skill.
        RaiseEvent(Quillory_ECS_UI_PartsOnGet, [](EvtParam& param) { param.bParam = true; });
        // Only pause if the offer is still open. A listener may have answered it, and a server in the same process may
        // already have confirmed the answer.
        const GameEntity* player = LocalPlayer();
        if (player && player->partsInfoComponent() && player->partsInfoComponent()->GetCurSelectParts()) {
            TimeManager::PauseFightGameClient(true);
        }
    }

    static void Spin(const PartsInfoComponent& parts) {
        if (!IsAutoBattle()) {
            if (!PostponeUntilFight(Quillory_ECS_UI_PVE2ShowLuckyWheel)) RaiseEvent(Quillory_ECS_UI_PVE2ShowLuckyWheel);
        } else if (!parts.LuckyWheelList.empty()) {
            Answer(parts, kLuckyWheel, parts.LuckyWheelList.front().timeStamp, 0);
        }
    }

    /// During the opening sequence, returns true and queues the event: `InitBattleComponent` raises it when the
    /// sequence is over. Afterwards, does nothing and returns false.
    static bool PostponeUntilFight(EventDefine event) {
        if (SharedWithScripts().isSceneInitOver) return false;
        if (auto* start = GetSceneComponent<InitBattleComponent>()) start->AddPendingChooseSkillEvent(event);
        return true;
    }

    static void Answer(const PartsInfoComponent& parts, int32_t chooseType, int64_t timeStamp, int32_t partId) {
        Send(PbProtocol::C2BattlePassiveSkillChooseReq{.timeStamp = timeStamp,
                                                       .choosePassiveSkillId = partId,
                                                       .actorIndex = ActorIndex(*parts.GetEntity()),
                                                       .chooseType = chooseType});
    }
};

/// Called when the server has confirmed which skill the player has chosen. Resumes the battle.
class PassiveSkillChooseEvent final : public NotifyEvent<PassiveSkillChooseEvent> {
    void Handle(const Message* message) override {
        const GameEntity* player = message ? FindLocalPlayer(message->actorIndex) : nullptr;
        if (!player) return;
        auto* parts = player->partsInfoComponent();
        const bool isForWheel = message->chooseType == kLuckyWheel;
        if (parts && !isForWheel) parts->RemoveOffer(message->timeStamp);
        // The event below closes all offers. If the player still has to choose a skill, keep that offer open.
        if (parts && isForWheel && parts->GetCurSelectParts()) return;
        RaiseEvent(Quillory_ECS_UI_PartsOnSelect);
        TimeManager::PauseFightGameClient(false);
    }
};

int32_t HasPassiveSkillsNotify::MsgID() const {
    return PbProtocol::MSGID_BATTLE2C_HASSCENEITEM_NOTIFY;
}

const MessageType& HasPassiveSkillsNotify::MsgType() const {
    return PbProtocol::Battle2CHasPassiveSkillsNotify::Schema;
}

void HasPassiveSkillsNotify::MsgHandle(PbProtocol::EServiceType, const AnyMessage& any) {
    const auto* message = any.As<PbProtocol::Battle2CHasPassiveSkillsNotify>();
    PartsInfoComponent* parts = message ? PartsOfLocalPlayer(message->actorIndex) : nullptr;
    if (!parts) return;
    parts->SetAllParts(message->hasPassiveSkills);
    RaiseEvent(Quillory_ECS_UI_PartsOnGet);
    RaiseEvent(Quillory_ECS_UI_AllPartsInfoGot);
}

REGISTER_NOTIFY_EVENT(ChooseSkillNotify)
REGISTER_NOTIFY_EVENT(PassiveSkillChooseEvent)

}  // namespace Quillory
