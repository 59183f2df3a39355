#pragma once

#include "actions/tree/TreeOwner.h"
#include "battle/actors/testing/ActorTest.h"
#include "battle/ai/AIContextComponent.h"
#include "battle/ai/AgentComponent.h"

namespace Quillory {

/// Base of the tests of bots: a battle on a floor of 80 by 80 m, with trees of the test's own. Add rows, tables and
/// walls, then `Open`.
class BotTest : public ActorTest {
protected:
    /// The row of a bot whose tree does nothing. Every row shoots 10 m far and keeps 5 m away.
    static constexpr int32_t kIdle = 1;
    static constexpr int64_t kOtherClient = 77;

    BotTest();

    /// A row of AIInfos whose tree repeats this node; gives its id.
    int32_t AddRow(const std::string& root);
    static void AddBox(const Vector3& centre, const Vector3& size);
    /// Bakes the mesh, starts the battle and switches the bots on.
    void Open(int32_t mode = PbProtocol::EGameModeType_KillEvent);

    /// Of one who walks 5 m a second, and whom this client drives.
    PbProtocol::ActorInfo BotRecord(int32_t index, int32_t row, int32_t camp, const Vector3& place) const;
    /// They look along z.
    GameEntity& AddBot(int32_t index, int32_t row, int32_t camp, const Vector3& place);
    GameEntity& AddPuppet(int32_t index, int32_t camp, const Vector3& place);
    GameEntity& AddItem(int32_t index, int32_t actorTblId, const Vector3& place);
    void Hurt(int32_t attacker, int32_t victim, int32_t damage = 1);
    /// Steps until the test is true; false after so many seconds.
    [[nodiscard]] bool StepUntil(const std::function<bool()>& test, float seconds = 20);

    static AIContextComponent& MindOf(const GameEntity& bot) { return need(AIContextOf(bot), "mind"); }
    static Blackboard& BoardOf(const GameEntity& bot) { return need(bot.agentComponent()->blackBoard.Get(), "board"); }
    /// A node on his blackboard, beside his own tree; the test ticks it.
    static TreeOwner& Probe(const GameEntity& bot, const std::string& node);
    static bool Succeeds(TreeOwner& probe);
    static bool Succeeds(const GameEntity& bot, const std::string& node) { return Succeeds(Probe(bot, node)); }

    PbProtocol::AIInfos botRows;

private:
    GameEntity& Add(const PbProtocol::ActorInfo& record);
};

}  // namespace Quillory
