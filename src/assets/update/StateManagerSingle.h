#pragma once

#include <array>
#include <memory>

namespace Quillory {

enum class StateEnum {
    AllSuccessState,
    VersionCheckState,
    VersionCheckErrorState,
    StreamToPersisState,
    StreamToPersisErrorState,
    AppVersionState,
    ResourceVersionState,
    ResourceVersionErrorState,
    DeleteAllPersisSourceState,
    AssetLoadState,
    AssetLoadErrorState,
    Count
};

const char* Name(StateEnum state);

/// A step of the update, which runs before the game.
class IState {
public:
    virtual ~IState() = default;
    virtual void Enter() = 0;
    virtual void Exit() {}
};

/// Holds the current state of the update. Transitions happen immediately, even during another transition.
class StateManagerSingle {
public:
    using Factory = std::unique_ptr<IState> (*)();

    StateManagerSingle();
    static StateManagerSingle& Instance();

    /// Switches to a state. Does nothing if it is the current one or isn't registered.
    void TransitToState(StateEnum target);
    bool Is(StateEnum state) const {
        return currentState && currentState == stateDic[static_cast<size_t>(state)].get();
    }

    /// Registers a state. `REGISTER_STATE` calls this before `main`.
    template <class State>
    static bool Register(StateEnum state) {
        return Register(state, []() -> std::unique_ptr<IState> { return std::make_unique<State>(); });
    }

private:
    static bool Register(StateEnum state, Factory make);

    std::array<std::unique_ptr<IState>, static_cast<size_t>(StateEnum::Count)> stateDic;
    IState* currentState = nullptr;
};

/// Switches to another state. Called by the states themselves.
void GoTo(StateEnum state);

}  // namespace Quillory

/// Registers a state. Use it at the end of the state's .cpp file.
#define REGISTER_STATE(value, Class) \
    static const bool value##Registered = ::Quillory::StateManagerSingle::Register<Class>(::Quillory::StateEnum::value);
