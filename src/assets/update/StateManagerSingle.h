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

/// One step of the update ahead of the game.
class IState {
public:
    virtual ~IState() = default;
    virtual void Enter() = 0;
    virtual void Exit() {}
};

/// Which step the update is in. A transition runs at once, also from within another.
class StateManagerSingle {
public:
    using Factory = std::unique_ptr<IState> (*)();

    StateManagerSingle();
    static StateManagerSingle& Instance();

    /// Goes to a state. To the current one, or to one that nobody registered, nothing happens.
    void TransitToState(StateEnum target);
    bool Is(StateEnum state) const {
        return currentState && currentState == stateDic[static_cast<size_t>(state)].get();
    }

    /// Registers a state. `REGISTER_STATE` does it before the program starts.
    template <class State>
    static bool Register(StateEnum state) {
        return Register(state, []() -> std::unique_ptr<IState> { return std::make_unique<State>(); });
    }

private:
    static bool Register(StateEnum state, Factory make);

    std::array<std::unique_ptr<IState>, static_cast<size_t>(StateEnum::Count)> stateDic;
    IState* currentState = nullptr;
};

/// Goes to another state; the states call it to hand over.
void GoTo(StateEnum state);

}  // namespace Quillory

/// Ends the .cpp of a state.
#define REGISTER_STATE(value, Class) \
    static const bool value##Registered = ::Quillory::StateManagerSingle::Register<Class>(::Quillory::StateEnum::value);
