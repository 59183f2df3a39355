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

    void StepAll() {
        std::erase_if(mAll, [](const Ref<T>& member) { return !Runs(member); });
        if (!std::exchange(mSorted, true)) {
            std::ranges::sort(mAll, {}, [](const Ref<T>& member) { return member.Get()->InstanceId(); });
            mAll.erase(std::unique(mAll.begin(), mAll.end()), mAll.end());
        }
        for (size_t i = 0, count = mAll.size(); i < count; ++i) {
            if (Runs(mAll[i])) CallGuarded(typeid(T), "Step", [member = mAll[i].Get()] { (member->*Step)(); });
        }
    }

    std::vector<Ref<T>> mAll;
    bool mSorted = true;
};

}  // namespace Quillory
