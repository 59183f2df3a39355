#include "ecs/world/GameCoreSchedule.h"

#include "core/profiling/ProfilerFactory.h"
#include "engine/base/Runtime.h"
#include "engine/time/Time.h"

namespace Quillory {

namespace {

struct ScheduleTimes {
    float fixedDeltaTime = 0.034f;
    float frameDeltaTime = 0.017f;
    float fixedTime = 0;
    float frameTime = 0;
};

ScheduleTimes& Now() {
    return Runtime::State<ScheduleTimes>();
}

void Add(StableList<GameCoreSchedule::Updator>& list, const GameCoreSchedule::Updator& callback) {
    if (callback && !list.Contains(callback)) list.Add(callback);
}

void Call(StableList<GameCoreSchedule::Updator>& list, float length) {
    list.ForEach([&](const GameCoreSchedule::Updator& callback) {
        if (callback.Alive()) callback.CallUnchecked(length);
        else list.Remove(callback);
    });
}

}  // namespace

float GameCoreSchedule::fixedDeltaTime() {
    return Now().fixedDeltaTime;
}

float GameCoreSchedule::frameDeltaTime() {
    return Now().frameDeltaTime;
}

float GameCoreSchedule::fixedTime() {
    return Now().fixedTime;
}

float GameCoreSchedule::frameTime() {
    return Now().frameTime;
}

void GameCoreSchedule::Init() {
    Now() = {Time::FixedDeltaTime(), Time::DeltaTime()};
}

void GameCoreSchedule::Terminate() {
    mFrameUpdates.Clear();
    mFixedUpdates.Clear();
}

void GameCoreSchedule::AddFrameUpdator(const Updator& callback) {
    Add(mFrameUpdates, callback);
}

void GameCoreSchedule::RemoveFrameUpdator(const Updator& callback) {
    mFrameUpdates.Remove(callback);
}

void GameCoreSchedule::AddFixedUpdator(const Updator& callback) {
    Add(mFixedUpdates, callback);
}

void GameCoreSchedule::RemoveFixedUpdator(const Updator& callback) {
    mFixedUpdates.Remove(callback);
}

void GameCoreSchedule::FrameUpdate() {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("GameCoreSchedule.FrameUpdate");
    Now().frameDeltaTime = Time::DeltaTime();
    Now().frameTime += Now().frameDeltaTime;
    Call(mFrameUpdates, Now().frameDeltaTime);
}

void GameCoreSchedule::FixedUpdate() {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("GameCoreSchedule.FixedUpdate");
    Now().fixedDeltaTime = Time::FixedDeltaTime();
    Now().fixedTime += Now().fixedDeltaTime;
    Call(mFixedUpdates, Now().fixedDeltaTime);
}

}  // namespace Quillory
