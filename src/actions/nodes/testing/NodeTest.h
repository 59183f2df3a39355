#pragma once

#include <cmath>
#include <functional>
#include <map>

#include "actions/runner/ActionV2Component.h"
#include "battle/testing/BattleTest.h"

namespace Quillory {

/// Base class for tests of actions and their nodes. Each frame is one fixed step of 1/15 s. The test defines the
/// behaviour trees, and the server only records messages. Call `Define` and `AddTable` first, then `Begin`.
class NodeTest : public BattleTest {
protected:
    static constexpr int kStepsPerSecond = 15;
    /// `Remote` is a player in the opposing team. `Bot` is also in the opposing team, but is controlled by this client
    /// with a navigation agent.
    enum class ActorKind { Local, Remote, Bot };
    /// An actor's observed values by name, such as "states", "moveable" or "add velocity".
    using ActorState = std::map<std::string, std::string>;

    NodeTest();

    /// Defines an action whose tree has this root node, and returns the action's ID. `editorData` and `configData` are
    /// additional JSON members for `actionEditorData` and `actionConfigData` in the action's configuration.
    int32_t Define(const std::string& root, const std::string& editorData = {}, const std::string& configData = {});
    int32_t DefineAs(int32_t actionId, const std::string& root, const std::string& editorData = {},
                     const std::string& configData = {});
    /// Starts a battle. The first call also starts the managers.
    void Begin();

    /// Adds a player with 100 health, a speed of 5 m/s (maximum 8) and a jump force of 100. The player's body is a
    /// capsule with a mass of 1.
    GameEntity& AddActor(int32_t index, ActorKind who = ActorKind::Local, const Vector3& position = {});
    void Step(int count = 1);
    /// Runs the steps of the given time.
    void StepFor(float seconds) { Step(static_cast<int>(std::lround(seconds * kStepsPerSecond))); }
    /// Queues the action and runs the step that starts it. `fill` can set further fields of the request.
    void Start(GameEntity& actor, int32_t actionId, const std::function<void(ActionRequestData&)>& fill = {});
    static int32_t Running(const GameEntity& actor, int32_t actionId);

    ActorState Observe(const GameEntity& actor) const;
    /// Returns the values in `after` that differ from those in `before`.
    static ActorState Changes(const ActorState& before, const ActorState& after);
    /// Runs the action three times, each time on a new actor. The first run ends on its own, the second is forced to
    /// stop, and the third ends when its actor is destroyed. Expects `changes` after the first step, and only `lasting`
    /// after the action has ended or stopped. The action must last more than one step and end on its own.
    void ExpectChangesUntilEnd(int32_t actionId, ActorKind who, const ActorState& changes,
                               const ActorState& lasting = {});
    /// Creates the actors for `ExpectChangesUntilEnd`.
    virtual GameEntity& NewActor(int32_t index, ActorKind who) { return AddActor(index, who); }
    /// Additional values that `Observe` returns, by name.
    std::map<std::string, std::function<std::string(const GameEntity&)>> extraObservers;

    /// Returns a list that records every message with this ID that the client sends from now on.
    template <class Message>
    std::vector<Message>& Listen(int32_t messageId) {
        auto list = std::make_shared<std::vector<Message>>();
        OnServer(messageId, Message::Schema, [list](const AnyMessage& sent) { list->push_back(*sent.As<Message>()); });
        return *list;
    }
    template <class Message>
    void Receive(int32_t messageId, const Message& message) {
        auto pooled = ProtoFactory::Get<Message>();
        *pooled = message;
        Deliver(messageId, std::move(pooled));
    }
    /// Returns a list that records the parameters of this event each time it is raised from now on.
    std::vector<EvtParam>& Watch(int32_t event);

private:
    static void OnServer(int32_t messageId, const MessageType& type, std::function<void(const AnyMessage&)> callback);
    static void Deliver(int32_t messageId, AnyMessage message);

    std::map<int32_t, std::pair<std::string, std::string>> mActions;
    int32_t mNextAction = 1000;
    int32_t mNextActor = 900;
};

}  // namespace Quillory
