#include "../ContentLoader.h"
#include "../Converter.h"
#include "../models/NestedModels.h"
#include "engine/base/Debug.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/navigation/NavMesh.h"
#include "engine/navigation/NavigationBake.h"
#include "engine/physics/Collider.h"
#include "engine/scene/PostponeAwake.h"

namespace Quillory {

namespace {

/// Finds all `NavigationBake` components in a scene, and returns their JSON members in `found`. A component is written
/// as {"class": "NavigationBake", ...} or as "NavigationBake": {...}; `named` is true for the members of the second
/// form.
void FindBakes(Json& json, bool named, std::vector<Json::Members*>& found) {
    if (auto* list = std::get_if<Json::List>(&json.value)) {
        for (Json& entry : *list) FindBakes(entry, false, found);
    }
    auto* members = std::get_if<Json::Members>(&json.value);
    if (!members) return;
    const Json* type = json.Find("class");
    if (named || (type && type->Text() && *type->Text() == "NavigationBake")) return found.push_back(members);
    for (auto& [name, value] : *members) FindBakes(value, name == "NavigationBake", found);
}

/// Holds the objects of a scene while its navigation mesh is baked. None of their components are started.
class TemporaryScene {
public:
    TemporaryScene(const std::string& text, const std::string& file) {
        // Turn off the log, because the packer doesn't know most of the game's component classes. Real mistakes are
        // reported by the game's `--check-content`.
        const bool logs = Debug::Enabled();
        Debug::SetEnabled(false);
        if (const auto scene = SceneTemplate::Parse(text, file)) {
            for (const Ref<SceneObject>& root : scene->Instantiate()) roots.push_back(root.Get());
        }
        Debug::SetEnabled(logs);
    }
    ~TemporaryScene() {
        for (SceneObject* root : roots) root->DestroyImmediate();
    }

    std::vector<SceneObject*> roots;

private:
    const PostponeAwake mAssembly;
};

NavMeshData BakeScene(const std::string& text, const std::string& file, ContentLoader& loader) {
    const TemporaryScene scene(text, file);
    const NavigationBake* bake = nullptr;
    for (const SceneObject* root : scene.roots) {
        if (!bake) bake = root->GetComponentInChildren<NavigationBake>(true);
        for (MeshCollider* collider : root->GetComponentsInChildren<MeshCollider>()) {
            const std::string path = collider->SharedMesh().Path();
            if (!path.empty()) collider->SetSharedMesh(loader.Load<Mesh>(path));
        }
    }
    NavMeshData data = need(bake, "object with the NavigationBake").BakeFrom(scene.roots);
    // Load the navigation mesh as the game would, so that the packer reports errors in it.
    const NavMesh trial(data);
    return data;
}

}  // namespace

/// Converts a scene. If the scene has a `NavigationBake`, bakes the navigation mesh and stores it in the component's
/// field "baked".
void ConvertScene(const Source& source, std::string bytes, BundleDraft& bundle) {
    Json json = ParseJson(bytes);
    if (NestModels(json, *bundle.loader)) bytes = json.Print();
    CollectPaths(json, bundle.references);
    std::vector<Json::Members*> bakes;
    FindBakes(json, false, bakes);
    if (bakes.size() > 1) throw Error("a scene can have at most one NavigationBake");
    if (!bakes.empty()) {
        try {
            const NavMeshData data = BakeScene(bytes, source.path, *bundle.loader);
            std::erase_if(*bakes[0], [](const auto& member) { return member.first == "baked"; });
            bakes[0]->emplace_back("baked", NavMeshData::Fields().Write(&data, {}));
        } catch (const Error& error) {
            throw Error(Format("the navigation mesh cannot be baked: {0}", error.what()));
        }
        bytes = json.Print();
    }
    bundle.Add(source, SceneTemplate::kAssetKind, std::move(bytes));
}

REGISTER_CONVERTER(Scene, ".scene", TargetBundle::Scene, ConvertScene, true)

}  // namespace Quillory
