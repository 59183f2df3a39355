#pragma once

#include <string>
#include <vector>

#include "ecs/framework/Factory.h"
#include "engine/base/Delegate.h"

namespace Quillory {

class StopwatchProfiler;

/// Base class of systems, which implement the rules of a world. A system also derives from one or more of the phases
/// below.
///
/// After a battle, the system is reconstructed at the same address, so all fields start the next battle with their
/// initial values.
class ISystem : public ReusableObject {
public:
    virtual ~ISystem() = default;
};

/// Phase that runs after the systems have been constructed: when the world is created, and after each battle.
class IInitializeSystem {
public:
    virtual void Initialize() = 0;
};

/// Phase that runs when a battle starts.
class ISetupSystem {
public:
    virtual void SetUp() = 0;
};

/// Phase that runs in each fixed step.
class IFixedExecuteSystem {
public:
    virtual void FixedExecute() = 0;
};

/// Phase that runs in each frame.
class IExecuteSystem {
public:
    virtual void Execute() = 0;
};

/// Phase that runs in each frame, after `IExecuteSystem`.
class ICleanupSystem {
public:
    virtual void Cleanup() = 0;
};

/// Phase that runs when a battle ends, after its entities have been destroyed.
class ITearDownSystem {
public:
    virtual void TearDown() = 0;
};

/// Phase that runs in each fixed step of a paused battle, instead of all other phases.
class IOnPauseFixedUpdateSystem {
public:
    virtual void OnPauseFixedUpdate() = 0;
};

/// Whether a world's list contains the system. Specialised for each listed system.
template <class System>
inline constexpr bool SystemListed = false;

/// A system, and the profiler that measures one of its phases.
template <class Phase>
struct TimedSystem {
    Phase* system;
    std::string name;
    StopwatchProfiler* profiler = nullptr;
};

/// Runs the systems of a world in the order in which they were added. If a system ends the battle, the rest of the
/// phase is skipped.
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

    /// Called each time a system has finished and no other system is running. The context then reuses removed
    /// components and, after a battle, reconstructs the systems.
    Delegate<void()> afterSystem;
    /// Returns whether a system is running.
    bool Running() const { return mRunningSystems > 0; }

    int count() const { return static_cast<int>(mAll.size()); }
    const std::vector<std::unique_ptr<ISystem>>& GetAllSystems() const { return mAll; }

private:
    /// Calls `call` for each system of a phase. Calls can be nested: for example, if a system ends the battle,
    /// `TearDown` runs inside this system.
    template <class System, class Call>
    void Run(std::vector<System>& phase, Call&& call);

    int mBattlesEnded = 0;
    /// Number of systems that are running, each inside the one before it.
    int mRunningSystems = 0;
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

/// Registers a system class. Use it at the end of the class's .cpp file.
#define REGISTER_SYSTEM(Class)                                                                      \
    static_assert(::Quillory::SystemListed<Class>,                                                  \
                  #Class " is missing from the list of its world's systems, such as GAME_SYSTEMS"); \
    REGISTER_FACTORY(::Quillory::ISystem, Class)
