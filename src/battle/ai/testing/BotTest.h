#pragma once

#include "actions/tree/TreeOwner.h"
#include "battle/actors/testing/ActorTest.h"
#include "battle/ai/AIContextComponent.h"
#include "battle/ai/AgentComponent.h"

namespace Quillory {

/// Base class for tests of bots, on a floor of 80 by 80 m. First add the types of bots (`AddRow`) and walls (`AddBox`),
/// then call `Open`.
class BotTest : public ActorTest {
protected:
    /// Row in the table AIInfos for a bot that does nothing. All test bots have a firing range of 10 m, and keep a
    /// distance of 5 m from enemies.
    static constexpr int32_t kIdle = 1;
    static constexpr int64_t kOtherClient = 77;

    BotTest();

    /// Adds a type of bot to the table AIInfos. Its behaviour tree consists of the node `root` (JSON), which starts
    /// again whenever it ends. Returns the ID of the row.
    int32_t AddRow(const std::string& root);
    static void AddBox(const Vector3& centre, const Vector3& size);
    /// Bakes the navigation mesh, starts the battle and enables the bots.
    void Open(int32_t mode = PbProtocol::EGameModeType_KillEvent);

    /// Returns the data of a bot that walks at 5 m/s and is controlled by this client.
    PbProtocol::ActorInfo BotRecord(int32_t index, int32_t row, int32_t camp, const Vector3& position) const;
    /// Adds a bot that looks along the z axis.
    GameEntity& AddBot(int32_t index, int32_t row, int32_t camp, const Vector3& position);
    /// Adds an actor that isn't controlled by AI. The actor looks along the z axis.
    GameEntity& AddActorWithoutAI(int32_t index, int32_t camp, const Vector3& position);
    GameEntity& AddItem(int32_t index, int32_t actorTblId, const Vector3& position);
    void Hurt(int32_t attacker, int32_t victim, int32_t damage = 1);
    /// Steps until `test` returns true. Returns false after the given time.
    [[nodiscard]] bool StepUntil(const std::function<bool()>& test, float seconds = 20);

    static AIContextComponent& ContextOf(const GameEntity& bot) { return need(AIContextOf(bot), "mind"); }
    static Blackboard& BoardOf(const GameEntity& bot) { return need(bot.agentComponent()->blackBoard.Get(), "board"); }
    /// Creates a separate behaviour tree, to test a single node. The node uses the bot's blackboard. The test must tick
    /// the tree.
    static TreeOwner& Probe(const GameEntity& bot, const std::string& node);
    static bool Succeeds(TreeOwner& probe);
    static bool Succeeds(const GameEntity& bot, const std::string& node) { return Succeeds(Probe(bot, node)); }

    PbProtocol::AIInfos botRows;

private:
    GameEntity& Add(const PbProtocol::ActorInfo& record);
};

}  // namespace Quillory
