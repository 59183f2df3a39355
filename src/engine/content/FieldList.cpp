#include "engine/content/FieldList.h"

#include "engine/base/Debug.h"
#include "engine/content/AssetUseCollector.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

namespace {

/// Returns the part of an error message that shows which values are valid. Lists the names of an enumeration's values.
/// For other types, contains the field's current value as an example.
std::string ValidValuesHint(const StoredField& field, const void* owner, const FieldContext& context) {
    std::string text;
    for (const std::string_view name : field.type->names)
        text.append(text.empty() ? "; valid are " : ", ").append(name);
    if (!text.empty()) return text;
    const Json value = field.type->write(field.Of(owner), context);
    const bool isEmpty = value == Json() || value == Json("") || value == Json(Json::List());
    if (isEmpty || value.Object()) return text;
    text = value.Print();
    return "; a valid one is " + text.substr(0, text.find('\n'));
}

}  // namespace

void FieldContext::ReportError(std::string_view what) const {
    if (errors) {
        errors->push_back(Format("{0}: {1}", location, what));
    } else {
        Debug::LogError("{0}: {1}", location, what);
    }
}

// Resolves a reference to an object, which is stored as a path.
SceneObject* FieldContext::FindObject(const std::string& path) const {
    const bool isInTemplate = root;
    if (isInTemplate) {
        // The path starts below the template's root. The root itself is ".".
        if (path == ".") return root;
        const Transform* found = root->GetTransform().Find(path);
        return found ? &found->Object() : nullptr;
    }

    // The reference is in a scene. Its path starts with the name of an object without a parent. Several scenes can have
    // an object with this name: prefer the scene that is being created.
    std::vector<SceneObject*> candidates(newRoots.begin(), newRoots.end());
    const std::vector<SceneObject*> loadedRoots = SceneObject::Roots();
    candidates.insert(candidates.end(), loadedRoots.begin(), loadedRoots.end());

    const size_t slash = path.find('/');
    for (SceneObject* candidate : candidates) {
        if (candidate->Name() != path.substr(0, slash)) continue;
        if (slash == path.npos) return candidate;
        if (const Transform* found = candidate->GetTransform().Find(path.substr(slash + 1))) return &found->Object();
    }
    return nullptr;
}

std::string FieldContext::PathOf(const SceneObject& object) const {
    if (&object == root) return ".";
    const Transform* parent = object.GetTransform().Parent();
    if (!parent || &parent->Object() == root) return object.Name();
    return PathOf(parent->Object()) + "/" + object.Name();
}

std::string StoredName(std::string_view member) {
    if (member.ends_with('_') && std::isupper(static_cast<unsigned char>(member[0]))) {
        return "_" + std::string(member.substr(0, member.size() - 1));
    }
    if (member.size() < 2 || member[0] != 'm' || !std::isupper(static_cast<unsigned char>(member[1]))) {
        return std::string(member);
    }
    std::string name(member.substr(1));
    name[0] = static_cast<char>(std::tolower(name[0]));
    return name;
}

FieldList::FieldList(const FieldList& base, ptrdiff_t shift, std::vector<StoredField> fields) : mFields(base.mFields) {
    for (StoredField& field : mFields) field.shift += shift;
    mFields.insert(mFields.end(), std::make_move_iterator(fields.begin()), std::make_move_iterator(fields.end()));
}

bool FieldList::Read(const Json& json, void* owner, FieldContext& context, Names others) const {
    const Json::Members* members = json.Object();
    if (!members) return false;
    // If an `AssetUseCollector` is in scope, report the assets to it that the fields refer to.
    if (!context.assets) context.assets = AssetUseCollector::Current();
    for (const auto& [name, value] : *members) {
        if (std::find(others.begin(), others.end(), name) != others.end()) continue;
        const auto field = std::find_if(mFields.begin(), mFields.end(),
                                        [&](const StoredField& candidate) { return candidate.name == name; });
        const std::string outerLocation = context.location;
        context.location += "." + name;
        if (field == mFields.end()) {
            context.ReportError("unknown field");
        } else if (!field->type->read(value, field->Of(owner), context)) {
            context.ReportError("invalid value" + ValidValuesHint(*field, owner, context));
        }
        context.location = outerLocation;
    }
    return true;
}

Json::Members FieldList::Write(const void* owner, const FieldContext& context, const void* defaults) const {
    Json::Members members;
    for (const StoredField& field : mFields) {
        if (defaults && field.type->equal(field.Of(owner), field.Of(defaults))) continue;
        members.emplace_back(field.name, field.type->write(field.Of(owner), context));
    }
    return members;
}

void FieldList::Copy(void* to, const void* from) const {
    for (const StoredField& field : mFields) field.type->copy(field.Of(to), field.Of(from));
}

bool FieldList::Equal(const void* a, const void* b) const {
    return std::all_of(mFields.begin(), mFields.end(),
                       [&](const StoredField& field) { return field.type->equal(field.Of(a), field.Of(b)); });
}

void FieldList::Remap(void* owner, const CopyMap& copies) const {
    for (const StoredField& field : mFields) field.type->remap(field.Of(owner), copies);
}

std::optional<Json> ParseContent(std::string_view text, const std::string& file) {
    std::string error;
    std::optional<Json> json = Json::Parse(text, error);
    if (!json) Debug::LogError("{0}: {1}", file, error);
    return json;
}

}  // namespace Quillory
