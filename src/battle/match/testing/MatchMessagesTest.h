#pragma once

#include "battle/BattleWorld.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/testing/BattleTest.h"
#include "net/NetManager.h"
#include "protocol/pool/ProtoFactory.h"

namespace Quillory {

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

    /// Starts recording these events. Event 11 is recorded as "11" if it has no parameters, otherwise as
    /// "11(iParam,iParam2,lParam)", followed by `sParam`.
    void Record(std::initializer_list<int32_t> events) {
        for (const int32_t id : events)
            Manager::Get<EventManager>()->AddListen(id, Bind<&MatchMessagesTest::OnEvent>(this));
    }
    /// Runs one or two fixed steps, and returns the events recorded since the last call.
    std::string RecordedEvents() {
        RunFrames(3);
        return std::exchange(mRecordedEvents, {});
    }

    static SceneInfoComponent& Info() { return *GetSceneComponent<SceneInfoComponent>(); }

private:
    void OnEvent(const Event& event) {
        mRecordedEvents += (mRecordedEvents.empty() ? "" : " ") + std::to_string(event.evtName);
        if (const EvtParam* parameters = event.evtParam)
            mRecordedEvents += Format("({0},{1},{2}){3}", parameters->iParam, parameters->iParam2, parameters->lParam,
                                      parameters->sParam);
    }

    std::string mRecordedEvents;
};

}  // namespace Quillory
