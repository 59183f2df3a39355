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
    /// Bots belong to the first camp, unless a test chooses another. Their enemies belong to the second one, and so
    /// does the local player.
    static constexpr int32_t kBotCamp = kEnemyCamp, kRivalCamp = kOwnCamp;

    struct NewBot {
        int32_t index = 0;
        /// The bot's row in the table AIInfos, which determines its behaviour tree.
        int32_t row = kIdle;
        int32_t camp = kBotCamp;
        Vector3 position = {};
    };
    struct NewActor {
        int32_t index = 0;
        int32_t camp = 0;
        Vector3 position = {};
    };
    struct NewItem {
        int32_t index = 0;
        /// The item's row in the table ActorInfos.
        int32_t row = 0;
        Vector3 position = {};
    };
    struct Hit {
        int32_t attacker = 0, victim = 0, damage = 1;
    };

    BotTest();

    /// Adds a type of bot to the table AIInfos. Its behaviour tree consists of the node `root` (JSON), which starts
    /// again whenever it ends. Returns the ID of the row.
    int32_t AddRow(const std::string& root);
    static void AddBox(const Vector3& centre, const Vector3& size);
    /// Bakes the navigation mesh, starts the battle and enables the bots.
    void Open(int32_t mode = PbProtocol::EGameModeType_KillEvent);

    /// Returns the data of a bot that walks at 5 m/s and is controlled by this client.
    PbProtocol::ActorInfo BotRecord(const NewBot& bot) const;
    /// Adds a bot that looks along the z axis.
    GameEntity& AddBot(const NewBot& bot);
    /// Adds an actor that isn't controlled by AI. The actor looks along the z axis.
    GameEntity& AddActorWithoutAI(const NewActor& newActor);
    GameEntity& AddItem(const NewItem& newItem);
    /// Tells the bots that an actor has been hit. Doesn't change its health.
    void Hurt(const Hit& hit);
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
