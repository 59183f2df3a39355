#include "NestedModels.h"

#include <algorithm>

#include "../ContentLoader.h"
#include "../Converter.h"
#include "engine/base/Error.h"
#include "engine/content/ObjectTemplate.h"

namespace Quillory {

namespace {

Json* MemberOf(Json& json, std::string_view name) {
    return const_cast<Json*>(json.Find(name));
}

std::span<Json> EntriesOf(Json* json) {
    Json::List* list = json ? std::get_if<Json::List>(&json->value) : nullptr;
    return list ? *list : std::span<Json>();
}

/// Removes the member `name` from the object, and returns its text. Returns null if there is no such member.
std::optional<std::string> TakeText(Json& object, const std::string& name) {
    const Json* member = object.Find(name);
    if (!member) return std::nullopt;
    if (!member->Text()) throw Error("\"" + name + "\" must be a text");
    const std::string text = *member->Text();
    std::erase_if(std::get<Json::Members>(object.value), [&](const auto& entry) { return entry.first == name; });
    return text;
}

/// Removes the member `name` if `json` is an object that contains it. Returns whether it did.
bool TakeFlag(Json& json, const std::string& name) {
    auto* members = std::get_if<Json::Members>(&json.value);
    return members && std::erase_if(*members, [&](const auto& entry) { return entry.first == name; }) > 0;
}

/// Replaces "./" at the start of all strings in the JSON value with the path `root`. Returns whether any string started
/// with "./".
bool ResolveRelativePaths(Json& json, const std::string& root) {
    if (const std::string* text = json.Text(); text && text->starts_with("./")) {
        const std::string rest = text->substr(2);
        json = root.empty() ? (rest.empty() ? "." : rest) : (rest.empty() ? root : root + "/" + rest);
        return true;
    }
    bool any = false;
    for (Json& entry : EntriesOf(&json)) any |= ResolveRelativePaths(entry, root);
    if (auto* members = std::get_if<Json::Members>(&json.value)) {
        for (auto& member : *members) any |= ResolveRelativePaths(member.second, root);
    }
    return any;
}

/// Changes that a model needs when it is nested in an object.
struct ModelAdjustments {
    /// Path of the object in its template; empty for the root. It is prepended to the paths by which the model refers
    /// to its own bones and renderers.
    std::string path;
    std::optional<std::string> material;

    void AddPrefix(Json& reference) const {
        const std::string* old = reference.Text();
        if (old && !path.empty()) reference = *old == "." ? path : path + "/" + *old;
    }

    void Apply(Json& object) const {
        std::vector<Json*> components;
        for (Json& component : EntriesOf(MemberOf(object, "components"))) components.push_back(&component);
        for (const char* name : {"MeshRenderer", "SkinnedMeshRenderer", "LODGroup"}) {
            if (Json* component = MemberOf(object, name)) components.push_back(component);
        }
        for (Json* each : components) {
            Json& component = *each;
            for (Json& bone : EntriesOf(MemberOf(component, "bones"))) AddPrefix(bone);
            for (Json& level : EntriesOf(MemberOf(component, "levels"))) {
                for (Json& renderer : EntriesOf(MemberOf(level, "renderers"))) AddPrefix(renderer);
            }
            for (Json& own : EntriesOf(material ? MemberOf(component, "materials") : nullptr)) own = *material;
        }
        for (Json& child : EntriesOf(MemberOf(object, "children"))) Apply(child);
    }
};

void MergeObjects(Json model, Json& object);

/// Merges components from the model's list "components" into those of `object` that contain the flag "merge", and
/// removes them from the list. The list contains all components of a model that was made from shapes or from glTF.
void MergeListedComponents(Json& components, Json& object) {
    auto* list = std::get_if<Json::List>(&components.value);
    if (!list) return;
    std::erase_if(*list, [&](Json component) {
        const std::optional<std::string> name = TakeText(component, "class");
        Json* existing = name ? MemberOf(object, *name) : nullptr;
        if (!existing || !TakeFlag(*existing, "merge")) return false;
        MergeObjects(std::move(component), *existing);
        return true;
    });
}

/// Adds the members of the model's JSON object to `object`. Members that `object` already has are kept. If such a
/// member contains the flag "merge", the model's member is merged into it. The lists "components" and "children" are
/// always combined, and children with the same name are merged.
void MergeObjects(Json model, Json& object) {
    for (auto& [name, value] : std::get<Json::Members>(model.value)) {
        if (name == "components") MergeListedComponents(value, object);
        Json* existing = MemberOf(object, name);
        if (!existing) {
            std::get<Json::Members>(object.value).emplace_back(name, std::move(value));
        } else if (TakeFlag(*existing, "merge") && std::holds_alternative<Json::Members>(value.value)) {
            MergeObjects(std::move(value), *existing);
        } else if (name == "components" || name == "children") {
            if (!existing->Array()) throw Error("\"" + name + "\" must be a list");
            Json::List& all = std::get<Json::List>(value.value);
            const size_t childCount = name == "children" ? all.size() : 0;
            for (Json& entry : EntriesOf(existing)) {
                const auto same = std::find_if(all.begin(), all.begin() + childCount, [&](const Json& child) {
                    return entry.Find("name") && child.Find("name") && *entry.Find("name") == *child.Find("name");
                });
                if (same == all.begin() + childCount) {
                    all.push_back(std::move(entry));
                } else {
                    MergeObjects(std::move(*same), entry);
                    *same = std::move(entry);
                }
            }
            *existing = std::move(value);
        }
    }
}

/// Wraps `child` in copies of the first object called `name` and its parents, which contain only the objects' names.
/// Merging the result into the model then adds `child` to that object. Returns false if there is no such object.
bool WrapToReach(Json& model, const std::string& name, Json& child) {
    for (Json& object : EntriesOf(MemberOf(model, "children"))) {
        const Json* objectName = object.Find("name");
        if (!objectName || (*objectName != Json(name) && !WrapToReach(object, name, child))) continue;
        child = Json::Members{{"name", *objectName}, {"children", Json::List{child}}};
        return true;
    }
    return false;
}

struct NestingContext {
    ContentLoader& content;
    /// Number of models that may still be added. Limited, because templates that nest several others can grow
    /// exponentially.
    int modelsLeft = 10'000;
};

/// Adds the nested models to all objects in the list and below them. `parent` is the path of the list's parent. Returns
/// whether there were any.
bool NestBelow(Json* objects, const std::string& parent, NestingContext& context, int depth);

/// Adds the objects of a model to the object that refers to it with the member "model". Otherwise, only looks for
/// nested models below the object. `path` is the object's path.
bool NestInto(Json& object, const std::string& path, NestingContext& context, int depth);

/// Returns a model's template as JSON. Reads ".prefab" files directly instead of loading them, because the packer
/// doesn't know the game's component classes.
Json LoadModelJson(const std::string& name, NestingContext& context, int depth) {
    constexpr int kMaxDepth = 16;
    if (--context.modelsLeft < 0) throw Error("it contains too many nested templates");
    if (!context.content.Has(name + ".prefab")) return ParseJson(context.content.Load<ObjectTemplate>(name)->Print());
    if (depth == kMaxDepth) throw Error(name + " contains itself");
    Json model = ParseJson(context.content.Read(name + ".prefab"));
    if (!std::holds_alternative<Json::Members>(model.value)) throw Error(name + " must contain an object");
    NestInto(model, "", context, depth + 1);
    return model;
}

bool NestInto(Json& object, const std::string& path, NestingContext& context, int depth) {
    const std::optional<std::string> name = TakeText(object, "model");
    if (!name) return NestBelow(MemberOf(object, "children"), path, context, depth);
    Json model = LoadModelJson(*name, context, depth);
    // A child with the member "on" is attached to the object with this name inside the model.
    for (Json& child : EntriesOf(MemberOf(object, "children"))) {
        const std::optional<std::string> bone = TakeText(child, "on");
        if (bone && !WrapToReach(model, *bone, child)) throw Error(*name + " has no object " + *bone);
    }
    NestBelow(MemberOf(object, "children"), path, context, depth);
    if (!path.empty()) ResolveRelativePaths(model, "./" + path);
    ModelAdjustments{path, TakeText(object, "material")}.Apply(model);
    MergeObjects(std::move(model), object);
    return true;
}

bool NestBelow(Json* objects, const std::string& parent, NestingContext& context, int depth) {
    bool any = false;
    for (Json& object : EntriesOf(objects)) {
        const Json* name = object.Find("name");
        const std::string objectName = name && name->Text() ? *name->Text() : "";
        if (objectName.empty() && object.Find("model")) throw Error("an object with a \"model\" needs a name");
        any |= NestInto(object, parent.empty() ? objectName : parent + "/" + objectName, context, depth);
    }
    return any;
}

}  // namespace

bool NestModels(Json& file, ContentLoader& content) {
    Json* objects = MemberOf(file, "objects");
    NestingContext context{content};
    const bool nested = objects ? NestBelow(objects, "", context, 0) : NestInto(file, "", context, 0);
    return ResolveRelativePaths(file, "") || nested;
}

}  // namespace Quillory
