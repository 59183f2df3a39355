#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

/// Records every callback in `trace`. A test can store a function in `reactions` under the name of a callback. The
/// function runs the next time the callback is called.
class Tracer : public Component {
public:
    std::string name;
    std::vector<std::string>* trace = nullptr;
    std::map<std::string, std::function<void()>> reactions;

    Routine Steps() {
        Note("first");
        co_await NextFrame{};
        Note("second");
        co_await EndOfFrame{};
        Note("end");
    }

protected:
    void OnEnable() override { Note("enable"); }
    void Start() override { Note("start"); }
    void FixedUpdate() override { Note("fixed"); }
    void Update() override { Note("update"); }
    void LateUpdate() override { Note("late"); }
    void OnDisable() override { Note("disable"); }
    void OnDestroy() override { Note("destroy"); }
    void OnApplicationPause(bool paused) override { Note(paused ? "pause" : "resume"); }
    void OnApplicationQuit() override { Note("quit"); }

private:
    void Note(const std::string& what) {
        if (trace) trace->push_back(name + " " + what);
        if (const auto reaction = reactions.find(what); reaction != reactions.end()) {
            const auto call = reaction->second;
            reactions.erase(what);
            call();
        }
    }
};

/// Base class for tests that check the callbacks of scene objects.
class SceneTest : public GameTest {
protected:
    Tracer& Add(const std::string& name, Transform* parent = nullptr) {
        return Add(name, SceneObject::Create(name, parent));
    }
    Tracer& Add(const std::string& name, SceneObject& object) {
        Tracer& tracer = object.AddComponent<Tracer>();
        tracer.name = name;
        tracer.trace = &trace;
        return tracer;
    }
    std::vector<std::string> TakeTrace() { return std::exchange(trace, {}); }

    std::vector<std::string> trace;
};

}  // namespace Quillory
