#include "ui/hud/guide/GuideListen.h"

#include "battle/actors/state/ActorDataComponent.h"
#include "battle/events/PickUpEvents.h"
#include "battle/events/ScoreEvents.h"
#include "core/events/Event.h"
#include "core/events/EventDefine.h"
#include "protocol/messages/Enums.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/messages/TablesGToP.h"

namespace Quillory {

using namespace PbProtocol;

namespace {

/// A condition met by any event of type `Watched`. Derived classes may also check the event's values.
template <EventDefine Watched>
class EventListen : public GuideListen {
public:
    using GuideListen::GuideListen;

private:
    int32_t MoudleEvent() const final { return Watched; }
    bool OnEventTrigger(const EvtParam&) const override { return true; }
};

using VelocityInfoListen = EventListen<Quillory_ECS_GamePlay_Moving>;
using GameFinishListen = EventListen<Quillory_ECS_UI_GuideStepGameOver>;

struct CodeTriggerListen final : EventListen<Quillory_ECS_UI_TrrigerGuideStep> {
    using EventListen::EventListen;
    bool OnEventTrigger(const EvtParam& param) const override { return param.iParam == guideInfo.tblId; }
};

struct KillInfoListen final : EventListen<Quillory_ECS_UI_BattleInfoNotify> {
    using EventListen::EventListen;
    bool OnEventTrigger(const EvtParam& param) const override {
        return ReadEvent<BattleInfoNotifyEvent>(param).kills >= guideInfo.num;
    }
};

struct DoSkillInfoListen final : EventListen<Quillory_ECS_UI_GuideDoSkill> {
    using EventListen::EventListen;
    bool OnEventTrigger(const EvtParam& param) const override { return param.iParam == guideInfo.num; }
};

struct LocalPlayerScoreListen final : EventListen<Quillory_ECS_UI_DropEntityInfo> {
    using EventListen::EventListen;
    bool OnEventTrigger(const EvtParam& param) const override {
        const auto event = ReadEvent<DropEntityInfoEvent>(param);
        return event.actor && event.actor->isLocalPlayer() && event.count >= guideInfo.num;
    }
};

struct EntityDestoryListen final : EventListen<Quillory_ECS_UI_EntityDestory> {
    using EventListen::EventListen;
    bool OnEventTrigger(const EvtParam& param) const override {
        const ActorDataComponent* data = param.eParam ? param.eParam->actorDataComponent() : nullptr;
        return data && data->profileData && data->profileData->tblId == guideInfo.numType_child;
    }
};

}  // namespace

std::unique_ptr<GuideListen> GuideListenFactory::CreateGuideListen(const GuideInfoData& row) {
    switch (row.numType) {
        case EGuideTriggerType_Common: return std::make_unique<CodeTriggerListen>(row);
        case EGuideTriggerType_Kill: return std::make_unique<KillInfoListen>(row);
        case EGuideTriggerType_Move: return std::make_unique<VelocityInfoListen>(row);
        // The player must carry a number of items or, for the next type, an item must have been destroyed.
        case EGuideTriggerType_GetItem: return std::make_unique<LocalPlayerScoreListen>(row);
        case EGuideTriggerType_DeletItem: return std::make_unique<EntityDestoryListen>(row);
        case EGuideTriggerType_FinishGame: return std::make_unique<GameFinishListen>(row);
        case EGuideTriggerType_DoSkill: return std::make_unique<DoSkillInfoListen>(row);
        default: return nullptr;
    }
}

}  // namespace Quillory
