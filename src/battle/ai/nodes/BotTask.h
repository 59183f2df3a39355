#pragma once

#include "actions/tree/Task.h"
#include "battle/ai/AIContextComponent.h"
#include "battle/ai/BlackboardNames.h"
#include "ecs/world/WorldModule.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class AIJobHelperCheckEnemy;
class AIWayPointComponent;
class NavMeshAgent;

/// The bot whom a node serves.
class BotOfNode {
public:
    /// None before the tree first reaches the node.
    EntityRef player;
    Ref<AIEntity> entity;

    /// Whether he has a mind, a place and actor data; the rest of this class counts on that.
    bool HasBot() const;

    GameEntity& Bot() const { return *player.Get(); }
    AIContextComponent& Mind() const { return *entity->aiContextComponent(); }
    ActorDataComponent& Actor() const { return *player->actorDataComponent(); }
    Vector3 Position() const;
    Vector3 Forward() const;
    float DistanceTo(const GameEntity& other) const;
    /// The angle is the fan's whole opening, in degrees.
    bool InFan(const GameEntity& other, float angle, float range) const;
    /// An actor with an index, and not he himself.
    bool IsOther(const GameEntity& other) const;
    /// Another who lives and whom he may hurt.
    bool IsLivingEnemy(const GameEntity& other) const;

    /// Each none where he has none; they may be asked without a bot.
    NavMeshAgent* Agent() const;
    const PbProtocol::AIInfosData* Row() const;
    AIJobHelperCheckEnemy* CreateJobHelper() const;
    /// How far he shoots, by his row.
    float ShootDistance() const;
    /// He has an agent, and that is not on a link.
    bool IsOnFoot() const;

    static WorldModule& World();
    static AIWayPointComponent& WayPoints();

protected:
    void FindBot(const Variables& blackboard);
};

/// Base of the actions of bots' trees. Without its bot one fails.
class DefaultActionV2 : public ActionTask, protected BotOfNode {
protected:
    /// The names under which the start and the ticks are timed.
    explicit DefaultActionV2(const char* profiler = nullptr, const char* updateProfiler = nullptr)
        : mProfiler(profiler), mUpdateProfiler(updateProfiler) {}

    /// Once for each bot who gets the tree, ahead of the first start.
    virtual void Init() {}
    virtual void Execute() = 0;
    virtual void Update() {}

    void OnExecute() override;

private:
    void OnInit() final;
    void OnUpdate() final;

    const char* mProfiler;
    const char* mUpdateProfiler;
};

/// Base of the conditions of bots' trees. Without its bot one is false.
class DefaultConditionV2 : public ConditionTask, protected BotOfNode {
protected:
    explicit DefaultConditionV2(const char* profiler = nullptr) : mProfiler(profiler) {}

    virtual void Init() {}
    virtual bool Check() = 0;

private:
    void OnInit() final;
    bool OnCheck() final;

    const char* mProfiler;
};

/// A variable of the tree that holds an actor.
using ActorParameter = BoundParameter<GameEntity>;

/// For captions. The first is empty for none.
std::string NameOf(const GameEntity* actor);
std::string RemarkOf(const GameEntity& actor);
std::string TextOf(const Vector3& point);

}  // namespace Quillory
