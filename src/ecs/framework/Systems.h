#pragma once

#include <string>
#include <vector>

#include "ecs/framework/Factory.h"
#include "engine/base/Delegate.h"

namespace Quillory {

class StopwatchProfiler;

/// A part of a world's rules. It implements the phases below that it needs.
///
/// When a battle has ended the system is constructed anew at its address, so every battle finds the initial values of
/// its fields.
class ISystem : public Renewable {
public:
    virtual ~ISystem() = default;
};

/// The phase after each construction: when the world has been made, and between two battles.
class IInitializeSystem {
public:
    virtual void Initialize() = 0;
};

/// The phase at each start of a battle.
class ISetupSystem {
public:
    virtual void SetUp() = 0;
};

/// The phase of each fixed step.
class IFixedExecuteSystem {
public:
    virtual void FixedExecute() = 0;
};

/// The phase of each frame.
class IExecuteSystem {
public:
    virtual void Execute() = 0;
};

/// The phase late in each frame.
class ICleanupSystem {
public:
    virtual void Cleanup() = 0;
};

/// The phase at each end of a battle, when its entities are gone already.
class ITearDownSystem {
public:
    virtual void TearDown() = 0;
};

/// The phase of each fixed step of a paused battle, in place of all other phases.
class IOnPauseFixedUpdateSystem {
public:
    virtual void OnPauseFixedUpdate() = 0;
};

/// Whether a list gives the system its place; that list specialises this.
template <class System>
inline constexpr bool SystemListed = false;

/// A system with the name under which the time of its phase is measured.
template <class Phase>
struct TimedSystem {
    Phase* system;
    std::string name;
    StopwatchProfiler* profiler = nullptr;
};

/// Runs the systems of a world, each phase in the order in which they were added. A phase in which the battle ends
/// stops there.
class Systems final : public ISystem,
                      public IInitializeSystem,
                      public IExecuteSystem,
                      public ICleanupSystem,
                      public ITearDownSystem,
                      public IOnPauseFixedUpdateSystem {
public:
    void Add(std::unique_ptr<ISystem> system);

    void Initialize() override;
    void SetUp();
    void FixedExecute();
    void Execute() override;
    void Cleanup() override;
    void TearDown() override;
    void OnPauseFixedUpdate() override;

    /// Called between two turns of the systems, unless a phase runs inside another.
    Delegate<void()> betweenTurns;
    /// Whether one of the systems has its turn.
    bool Running() const { return mTurns > 0; }

    int count() const { return static_cast<int>(mAll.size()); }
    const std::vector<std::unique_ptr<ISystem>>& GetAllSystems() const { return mAll; }

private:
    template <class Phase, class Call>
    void Run(std::vector<Phase>& phase, Call&& call);

    int mBattlesEnded = 0;
    int mTurns = 0;
    std::vector<std::unique_ptr<ISystem>> mAll;
    std::vector<IInitializeSystem*> mInitialize;
    std::vector<ISetupSystem*> mSetUp;
    std::vector<TimedSystem<IFixedExecuteSystem>> mFixed;
    std::vector<TimedSystem<IExecuteSystem>> mExecute;
    std::vector<ICleanupSystem*> mCleanup;
    std::vector<ITearDownSystem*> mTearDown;
    std::vector<IOnPauseFixedUpdateSystem*> mPause;
};

}  // namespace Quillory

/// Ends the .cpp of a system class.
#define REGISTER_SYSTEM(Class)                                                                    \
    static_assert(::Quillory::SystemListed<Class>,                                                \
                  #Class " is missing in the list of its world's systems, such as GAME_SYSTEMS"); \
    REGISTER_FACTORY(::Quillory::ISystem, Class)
