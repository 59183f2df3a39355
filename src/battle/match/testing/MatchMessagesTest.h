#pragma once

#include "battle/BattleWorld.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/testing/BattleTest.h"
#include "core/events/EventDefine.h"
#include "net/NetManager.h"
#include "protocol/pool/ProtoFactory.h"

namespace Quillory {

/// The parameters that tests compare. Scripts read these members, so tests name them, not the fields of a record.
struct RecordedParameters {
    int32_t iParam = 0, iParam2 = 0;
    int64_t lParam = 0;
    std::string sParam = {};

    bool operator==(const RecordedParameters&) const = default;
};

struct RecordedEvent {
    EventDefine event;
    std::optional<RecordedParameters> parameters = {};

    bool operator==(const RecordedEvent&) const = default;
    friend void PrintTo(const RecordedEvent& recorded, std::ostream* out) {
        *out << Name(recorded.event);
        if (const auto& from = recorded.parameters) {
            *out << " {iParam " << from->iParam << ", iParam2 " << from->iParam2 << ", lParam " << from->lParam
                 << ", sParam \"" << from->sParam << "\"}";
        }
    }
};

/// Base class for tests of how the scene entity handles the server's messages.
class MatchMessagesTest : public BattleTest {
protected:
    void SetMode(PbProtocol::GameModeInfosData mode) {
        mode.tblId = 1;
        AddTable(PbProtocol::GameModeInfos{.infos = {mode}});
    }

    template <MessageClass Message>
    static void Receive(int32_t id, const Message& message) {
        auto lent = ProtoFactory::Get<Message>();
        *lent = message;
        NetManager::Instance().Deliver(id, std::move(lent), PbProtocol::BattleService);
    }

    using Events = std::vector<RecordedEvent>;
    using With = RecordedParameters;

    void Record(std::initializer_list<EventDefine> events) {
        for (const EventDefine id : events)
            Manager::Get<EventManager>()->AddListen(id, Bind<&MatchMessagesTest::OnEvent>(this));
    }
    /// Runs one or two fixed steps, and returns the events recorded since the last call.
    Events RecordedEvents() {
        RunFrames(3);
        return std::exchange(mRecordedEvents, {});
    }

    static SceneInfoComponent& Info() { return *GetSceneComponent<SceneInfoComponent>(); }

private:
    void OnEvent(const Event& event) {
        RecordedEvent& recorded = mRecordedEvents.emplace_back(static_cast<EventDefine>(event.evtName));
        if (const EvtParam* from = event.evtParam)
            recorded.parameters = {from->iParam, from->iParam2, from->lParam, from->sParam};
    }

    Events mRecordedEvents;
};

}  // namespace Quillory
