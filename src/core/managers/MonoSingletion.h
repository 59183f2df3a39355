#pragma once

#include "engine/base/Debug.h"
#include "engine/base/Runtime.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

/// Base class for components with a single instance. `CreateSingleton` creates it on a scene object that is named after
/// the class and survives scene changes. If a second instance appears, its scene object is destroyed.
template <class T>
class MonoSingletion : public Component {
public:
    /// Returns the instance. Null until `CreateSingleton` is called or a scene contains one.
    static T* Instance() { return State().instance.Get(); }

    static void CreateSingleton() {
        auto& [root, instance] = State();
        const std::string& MonoSingletionName = TypeName<T>();
        if (!root) root = SceneObject::Find(MonoSingletionName);
        if (!root) {
            root = &SceneObject::Create(MonoSingletionName);
            root->DontDestroyOnLoad();
        }
        if (!instance) instance = root->template GetComponent<T>();
        if (!instance) instance = &root->template AddComponent<T>();
    }

    /// Destroys the instance created by `CreateSingleton`. Does nothing if the instance came with a scene.
    static void DestroySingleton() {
        if (!State().MonoSingletionRoot) return;
        State().MonoSingletionRoot->DestroyImmediate();
        State() = {};
    }

protected:
    void Awake() override {
        auto& instance = State().instance;
        if (instance) {
            Debug::LogWarning("SingleAccessPoint, Destroy duplicate instance {0} of {1}", Object().Name(),
                              instance->Object().Name());
            return Object().Destroy();
        }
        instance = GetComponent<T>();
        Object().DontDestroyOnLoad();
        if (!instance) Debug::LogError("SingleAccessPoint<{0}> Instance null in Awake", TypeName<T>());
    }

private:
    struct Instances {
        Ref<SceneObject> MonoSingletionRoot;
        Ref<T> instance;
    };
    static Instances& State() { return Runtime::State<Instances>(); }
};

}  // namespace Quillory
