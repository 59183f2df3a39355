#pragma once

#include <functional>
#include <map>

#include "actions/runner/ActionV2Component.h"
#include "battle/testing/BattleTest.h"

namespace Quillory {

/// Base of the tests of actions and their nodes: a battle of one fixed step of 1/15 s a frame, with trees of the test's
/// own and a server that only listens. `Define` trees and add tables, then `Begin`.
class NodeTest : public BattleTest {
protected:
    /// The local player, a remote player of the other camp, and one whom this client drives by an agent.
    enum class Who { Local, Remote, Bot };
    /// What a test can see of an actor, by name: "states", "moveable", "add velocity", ...
    using ActorState = std::map<std::string, std::string>;

    NodeTest();

    /// An action with this node as its root, and further members of its `actionEditorData` and `actionConfigData`.
    /// Gives its id.
    int32_t Define(const std::string& root, const std::string& editorData = {}, const std::string& configData = {});
    int32_t DefineAs(int32_t actionId, const std::string& root, const std::string& editorData = {},
                     const std::string& configData = {});
    /// Starts the managers, the first time, and a battle.
    void Begin();

    /// A role with a body of mass 1 and a capsule, 100 health, a speed of 5 at most 8, and a jump of 100.
    GameEntity& AddActor(int32_t index, Who who = Who::Local, const Vector3& position = {});
    void Step(int count = 1);
    /// Queues the action, lets `fill` complete its request, and makes the step that starts it.
    void Start(GameEntity& actor, int32_t actionId, const std::function<void(ActionRequestData&)>& fill = {});
    static int32_t Running(const GameEntity& actor, int32_t actionId);

    ActorState Note(const GameEntity& actor) const;
    /// What differs between the two, with its later value.
    static ActorState Changes(const ActorState& before, const ActorState& after);
    /// Runs the action, which has to last more than one step and end by itself, on a new actor three times: to its end,
    /// to a forced stop and to the actor's destruction. Its first step has to make these changes, and the first two
    /// ends have to leave only those of `lasting`.
    void ExpectRuns(int32_t actionId, Who who, const ActorState& changes, const ActorState& lasting = {});
    /// Whom `ExpectRuns` takes.
    virtual GameEntity& NewActor(int32_t index, Who who) { return AddActor(index, who); }
    /// For what the node under test changes beyond the usual.
    std::map<std::string, std::function<std::string(const GameEntity&)>> alsoNoted;

    /// From now on what the client sends under this id is appended to the list.
    template <class Message>
    std::vector<Message>& Listen(int32_t messageId) {
        auto list = std::make_shared<std::vector<Message>>();
        OnServer(messageId, Message::Schema, [list](const AnyMessage& sent) { list->push_back(*sent.As<Message>()); });
        return *list;
    }
    template <class Message>
    void Receive(int32_t messageId, const Message& message) {
        auto lent = ProtoFactory::Get<Message>();
        *lent = message;
        Deliver(messageId, std::move(lent));
    }
    /// From now on the parameters of this event on the game's bus are appended to the list.
    std::vector<EvtParam>& Watch(int32_t event);

private:
    static void OnServer(int32_t messageId, const MessageType& type, std::function<void(const AnyMessage&)> hear);
    static void Deliver(int32_t messageId, AnyMessage message);

    std::map<int32_t, std::pair<std::string, std::string>> mActions;
    int32_t mNextAction = 1000;
    int32_t mNextActor = 900;
};

}  // namespace Quillory
