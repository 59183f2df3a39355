#include "assets/update/StateManagerSingle.h"

#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"

namespace Quillory {

namespace {

std::array<StateManagerSingle::Factory, static_cast<size_t>(StateEnum::Count)>& Factories() {
    static std::array<StateManagerSingle::Factory, static_cast<size_t>(StateEnum::Count)> factories{};
    return factories;
}

}  // namespace

const char* Name(StateEnum state) {
    static const char* const names[] = {
        "AllSuccessState",      "VersionCheckState",         "VersionCheckErrorState",
        "StreamToPersisState",  "StreamToPersisErrorState",  "AppVersionState",
        "ResourceVersionState", "ResourceVersionErrorState", "DeleteAllPersisSourceState",
        "AssetLoadState",       "AssetLoadErrorState"};
    static_assert(std::size(names) == static_cast<size_t>(StateEnum::Count));
    return names[static_cast<size_t>(state)];
}

bool StateManagerSingle::Register(StateEnum state, Factory make) {
    Factories()[static_cast<size_t>(state)] = make;
    return true;
}

StateManagerSingle::StateManagerSingle() {
    for (size_t i = 0; i < stateDic.size(); ++i) {
        if (Factories()[i]) stateDic[i] = Factories()[i]();
    }
}

StateManagerSingle& StateManagerSingle::Instance() {
    return Runtime::State<StateManagerSingle>();
}

void StateManagerSingle::TransitToState(StateEnum target) {
    IState* next = target < StateEnum::Count ? stateDic[static_cast<size_t>(target)].get() : nullptr;
    if (!next || next == currentState) return;
    if (currentState) currentState->Exit();
    Debug::Log("TransitToState :{0}", Name(target));
    currentState = next;
    next->Enter();
}

void GoTo(StateEnum state) {
    StateManagerSingle::Instance().TransitToState(state);
}

}  // namespace Quillory
