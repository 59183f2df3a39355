#include "engine/content/Scenes.h"

#include <malloc.h>

#include "engine/content/ObjectTemplate.h"
#include "engine/scene/SceneState.h"

namespace Quillory {

static std::vector<Ref<SceneObject>> RefsOf(const std::vector<SceneObject*>& objects) {
    return {objects.begin(), objects.end()};
}

struct Scenes::State : Tracked {
    struct Entry {
        Scene scene;
        std::string name;
        bool loaded = false;
        std::shared_ptr<const SceneTemplate> source;
    };

    State() { FrameLoop::Add(FrameStage::Devices, Bind<&State::AdvanceOperations>(this)); }
    static State& Get() { return Runtime::State<State>(); }

    static Entry* EntryOf(Scene scene) {
        auto& all = Get().entries;
        const auto found = std::ranges::find(all, scene, &Entry::scene);
        return found == all.end() ? nullptr : &*found;
    }
    /// Removes an entry and returns it, so that the caller decides when to release the entry's template.
    static Entry RemoveEntry(Scene scene) {
        Entry taken = *EntryOf(scene);
        std::erase_if(Get().entries, [&](const Entry& entry) { return entry.scene == scene; });
        return taken;
    }
    void AdvanceOperations();

    Finder finder;
    std::vector<Entry> entries{{Scene(0), "Entry", true}};
    std::vector<std::shared_ptr<SceneOperation>> operations;
};

/// Advances each operation by one step. Operations that callbacks start during this loop wait for the next frame.
void Scenes::State::AdvanceOperations() {
    for (const auto& operation : std::vector(operations)) {
        if (operation->IsUnloading()) {
            Unload(operation->mScene);
            operation->mProgress = SceneOperation::kDone;
        } else if (operation->mProgress == 0) {
            Read(*operation);
        } else if (operation->allowSceneActivation) {
            Activate(*operation);
        }
    }
    std::erase_if(operations, [](const auto& operation) { return operation->Done(); });
}

Scene::operator bool() const {
    return Scenes::State::EntryOf(*this) != nullptr;
}

bool Scene::IsLoaded() const {
    const auto* entry = Scenes::State::EntryOf(*this);
    return entry && entry->loaded;
}

std::string Scene::Name() const {
    const auto* entry = Scenes::State::EntryOf(*this);
    return entry ? entry->name : "";
}

std::vector<SceneObject*> Scene::Roots() const {
    std::vector<SceneObject*> roots = SceneObject::Roots();
    std::erase_if(roots, [&](const SceneObject* root) { return *this == Scene() || Scenes::Of(*root) != *this; });
    return roots;
}

void Scenes::SetFinder(const Finder& finder) {
    State::Get().finder = finder;
}

std::shared_ptr<SceneOperation> Scenes::LoadAsync(const std::string& name, LoadSceneMode mode) {
    const auto load = std::make_shared<SceneOperation>();
    load->mScene = Scene(NextInstanceId());
    load->mMode = mode;
    State::Get().entries.push_back({load->mScene, name});
    return State::Get().operations.emplace_back(load);
}

std::shared_ptr<SceneOperation> Scenes::UnloadAsync(Scene scene) {
    const auto unload = std::make_shared<SceneOperation>();
    unload->mScene = scene;
    if (scene.IsLoaded()) return State::Get().operations.emplace_back(unload);
    unload->mProgress = SceneOperation::kDone;
    return unload;
}

void Scenes::Read(SceneOperation& load) {
    const std::string name = load.mScene.Name();
    std::shared_ptr<const SceneTemplate> source;
    // If there is no finder, or if it throws an exception, `source` stays null.
    CallGuarded(typeid(Scenes), "finder", [&] { source = State::Get().finder.CallOr(nullptr, name); });
    if (source) {
        State::EntryOf(load.mScene)->source = source;
        load.mProgress = SceneOperation::kReady;
        return;
    }

    State::RemoveEntry(load.mScene);
    load.mScene = Scene();
    load.mProgress = SceneOperation::kDone;
    Debug::LogError("The scene {0} cannot be loaded", name);
}

void Scenes::Activate(SceneOperation& load) {
    const Scene scene = load.mScene;
    const bool replacesOthers = load.mMode == LoadSceneMode::Single;
    const std::vector<Scene> others = Loaded();
    const Scene activeBefore = Active();

    // Activate the new scene first: callbacks may create objects while the other scenes are unloaded and while the new
    // one is created, and these objects must belong to the new scene. Only a loaded scene can be active.
    State::EntryOf(scene)->loaded = true;
    SetActive(scene);

    if (replacesOthers) {
        for (const Scene& other : others) Unload(other);
        // Also destroy objects that were created while no scene was loaded, and so belong to none. Objects with
        // `DontDestroyOnLoad` are kept.
        for (const Ref<SceneObject>& root : RefsOf(SceneObject::Roots())) {
            if (root && !root->mKept && root->mScene == Scene().mId) root->DestroyImmediate();
        }
    }

    // Keep the template alive: a callback may unload the scene while its objects are being created.
    const auto source = State::EntryOf(scene)->source;
    source->Instantiate();

    // In mode `Additive`, the previous scene becomes active again, unless a callback has activated a third one.
    if (!replacesOthers && Active() == scene) SetActive(activeBefore);
    load.mProgress = SceneOperation::kDone;
}

void Scenes::Unload(Scene scene) {
    if (!scene.IsLoaded()) return;
    // The entry's template keeps the scene's bundle loaded. Release it only at the end of this function, when the
    // scene's objects no longer exist.
    const State::Entry entry = State::RemoveEntry(scene);

    if (Active() == scene) {
        const std::vector<Scene> left = Loaded();
        const Scene newest = left.empty() ? Scene() : left.back();
        SceneState::Get().activeScene = newest.mId;
    }
    // Repeat this: a callback may detach a child, which then becomes another root of this scene.
    for (auto roots = scene.Roots(); !roots.empty(); roots = scene.Roots()) {
        for (const Ref<SceneObject>& root : RefsOf(roots)) {
            if (root && Of(*root) == scene) root->DestroyImmediate();
        }
    }
}

std::vector<Scene> Scenes::Loaded() {
    std::vector<Scene> loaded;
    for (const State::Entry& entry : State::Get().entries) {
        if (entry.loaded) loaded.push_back(entry.scene);
    }
    return loaded;
}

Scene Scenes::Find(std::string_view name) {
    for (const bool loaded : {true, false}) {
        for (const State::Entry& entry : State::Get().entries) {
            if (entry.loaded == loaded && entry.name == name) return entry.scene;
        }
    }
    return {};
}

Scene Scenes::Active() {
    return Scene(SceneState::Get().activeScene);
}

bool Scenes::SetActive(Scene scene) {
    if (scene.IsLoaded()) SceneState::Get().activeScene = scene.mId;
    return scene.IsLoaded();
}

Scene Scenes::Of(const SceneObject& object) {
    const SceneObject& root = object.GetTransform().Root().Object();
    return root.mKept ? Scene() : Scene(root.mScene);
}

void Scenes::ReleaseFreeMemory() {
    ::malloc_trim(0);
}

}  // namespace Quillory
