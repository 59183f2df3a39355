#pragma once

#include "engine/base/CallGuarded.h"
#include "engine/base/Runtime.h"
#include "engine/scene/Component.h"
#include "engine/scene/FrameLoop.h"

namespace Quillory {

/// Calls `Step` on all enabled components of a class at one stage of the frame, in order of creation. A component calls
/// `Join` in its `OnEnable`, and is removed automatically when it is disabled or destroyed. A component that joins
/// during the stage is first called in the next frame.
template <FrameStage Stage, class T, void (T::*Step)()>
class StageMembers : public Tracked {
public:
    StageMembers() { FrameLoop::Add(Stage, Bind<void(), &StageMembers::StepAll>(this)); }

    static void Join(T& component) {
        StageMembers& members = Runtime::State<StageMembers>();
        members.mAll.emplace_back(&component);
        members.mSorted = false;
    }

private:
    static bool Runs(const Ref<T>& member) { return member && member.Get()->IsActiveAndEnabled(); }

    void SortByCreation() {
        std::ranges::sort(mAll, {}, [](const Ref<T>& member) { return member.Get()->InstanceId(); });
        // A component joins each time it is enabled, so it may be in the list twice.
        mAll.erase(std::unique(mAll.begin(), mAll.end()), mAll.end());
        mSorted = true;
    }

    void StepAll() {
        std::erase_if(mAll, [](const Ref<T>& member) { return !Runs(member); });
        if (!mSorted) SortByCreation();

        // Components that join during the loop are added at the end, and are first called in the next frame.
        const size_t count = mAll.size();
        for (size_t i = 0; i < count; ++i) {
            // Check again, because an earlier component may have disabled or destroyed this one.
            if (!Runs(mAll[i])) continue;
            T* component = mAll[i].Get();
            CallGuarded(typeid(T), "Step", [component] { (component->*Step)(); });
        }
    }

    std::vector<Ref<T>> mAll;
    bool mSorted = true;
};

}  // namespace Quillory
