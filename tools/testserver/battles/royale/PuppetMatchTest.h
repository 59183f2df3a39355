#pragma once

#include "battle/ActorHelpers.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/weapons/OperatorControllerNew.h"
#include "core/events/EventManager.h"
#include "core/managers/Manager.h"
#include "engine/files/Preferences.h"
#include "engine/ui/testing/UIDriver.h"
#include "protocol/messages/Enums.h"
#include "testserver/testing/PairedGamesTest.h"
#include "ui/framework/windows/UIManager.h"

namespace Quillory {

/// Base class for tests of matches in which the test controls all other players. Actor 1 is the local player. Auto-fire
/// is off.
class PuppetMatchTest : public PairedGamesTest {
protected:
    PuppetMatchTest() { Preferences::SetInt("FireMode", OperatorControllerNew::kManualFire); }

    template <class View>
    static View& ViewOf() {
        return need(SceneObject::FindObjectOfType<View>(), "view");
    }
    static bool IsOpen(const std::string& window) { return Manager::Get<UIManager>()->ContainWindow(window); }

    void PlaceActor(int32_t index, const Vector3& position, float yaw = 90) {
        Room().Find(index)->Place(position, yaw);
        Room().SendActor(*Room().Find(index), PbProtocol::EActorInfoParseType_Position);
        Play(0.2f);
    }
    void Kill(int32_t killer, int32_t victim) {
        Room().Hurt({.srcIndex = killer, .desIndex = victim, .damage = 10'000});
    }
    int Sent(int32_t message) { return Room().players[0].messageCounts[message]; }
    template <MessageClass Message>
    Message LastSent(int32_t message) {
        return Decode<Message>(Room().players[0].lastMessages[message]);
    }

    /// From now on, counts how often each of these events is raised. The numbers are stored in `eventCounts`.
    void CountEvents(std::initializer_list<int32_t> events) {
        for (const int32_t id : events)
            Manager::Get<EventManager>()->AddListen(id, {this, [this, id](const Event&) { ++eventCounts[id]; }});
    }

    std::map<int32_t, int> eventCounts;
    UIDriver ui{[this] { RunFrames(1); }};
};

}  // namespace Quillory
