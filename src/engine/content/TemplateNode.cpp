#include "engine/content/TemplateNode.h"

#include "engine/base/Debug.h"
#include "engine/scene/Layers.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

namespace {

/// Reads a component, such as `{"class": "Image", ...}`. Returns nothing and reports an error if the class is missing
/// or unknown.
std::optional<TemplateComponent> ReadComponent(const Json& json, FieldContext& context) {
    const Json* className = json.Find("class");
    if (!className || !className->Text()) {
        context.ReportError("a component has no \"class\"");
        return std::nullopt;
    }
    TemplateComponent component{*className->Text()};
    if (!ComponentClass::Find(component.className)) {
        context.ReportError("unknown component class " + component.className);
        return std::nullopt;
    }
    // All members except "class" and "enabled" are fields of the component.
    Json::Members fields;
    for (const auto& [name, value] : *json.Object()) {
        if (name == "enabled") {
            if (!FieldValue<bool>::Read(value, component.enabled, context))
                context.ReportError("\"enabled\" of " + component.className + " must be true or false");
        } else if (name != "class") {
            fields.emplace_back(name, value);
        }
    }
    component.fields = std::move(fields);
    return component;
}

/// Returns a member that must be a list. If it is missing, returns an empty list.
const Json::List& ListOf(const Json& json, std::string_view name, const FieldContext& context) {
    static const Json::List empty;
    const Json* member = json.Find(name);
    if (member && !member->Array()) context.ReportError(Format("\"{0}\" must be a list", name));
    return member && member->Array() ? *member->Array() : empty;
}

/// Reads `"Image": {...}`, the short form of `{"class": "Image", ...}`. A list of objects adds several components of
/// this class.
void ReadShortComponent(const std::string& className, const Json& json, TemplateNode& node, FieldContext& context) {
    for (const Json& one : json.Array() ? *json.Array() : Json::List{json}) {
        if (!one.Object()) return context.ReportError("the fields of " + className + " must be an object");
        Json::Members members{{"class", className}};
        members.insert(members.end(), one.Object()->begin(), one.Object()->end());
        if (auto component = ReadComponent(std::move(members), context))
            node.components.push_back(std::move(*component));
    }
}

}  // namespace

std::optional<TemplateNode> TemplateNode::Read(const Json& json, FieldContext& context) {
    if (!json.Object()) {
        context.ReportError("must be an object");
        return std::nullopt;
    }
    TemplateNode node;
    // `"rect": {...}` is a short form of a `RectTransform`, and `"rect": "fill"` of its field "anchor".
    if (const Json* rect = json.Find("rect")) {
        const Json fields = rect->Text() ? Json(Json::Members{{"anchor", *rect}}) : *rect;
        ReadShortComponent("RectTransform", fields, node, context);
    }

    // Members that start with a capital letter are components. The others are fields of the object itself.
    Json::Members fields;
    for (const auto& [name, value] : *json.Object()) {
        if (std::isupper(static_cast<unsigned char>(name[0]))) {
            ReadShortComponent(name, value, node, context);
        } else if (name != "rect" && name != "components" && name != "children") {
            fields.emplace_back(name, value);
        }
    }
    Fields().Read(std::move(fields), &node, context);

    const std::string outerLocation = context.location;
    for (const Json& entry : ListOf(json, "components", context)) {
        if (auto component = ReadComponent(entry, context)) node.components.push_back(std::move(*component));
    }
    for (const Json& entry : ListOf(json, "children", context)) {
        context.location = Format("{0}.children[{1}]", outerLocation, node.children.size());
        if (auto child = Read(entry, context)) node.children.push_back(std::move(*child));
    }
    context.location = outerLocation;
    return node;
}

/// Returns the component with the fields that differ from those of a new one. Returns nothing if the component was
/// destroyed, or if its class isn't registered.
static std::optional<TemplateComponent> ComponentOf(Component& component, const FieldContext& context) {
    if (!component.Alive()) return std::nullopt;
    const ComponentClass* type = ComponentClass::Find(TypeName(typeid(component)));
    if (!type) {
        Debug::LogWarning("{0}: no copy of {1}, which is not registered", context.location,
                          TypeName(typeid(component)));
        return std::nullopt;
    }
    Json::Members fields;
    if (type->Fields()) {
        const auto defaults = type->Make();
        fields = type->Fields()->Write(type->Address(component), context, type->Address(*defaults));
    }
    return TemplateComponent{std::string(type->Name()), component.Enabled(), std::move(fields)};
}

TemplateNode TemplateNode::Of(const SceneObject& object, const FieldContext& context) {
    const Transform& transform = object.GetTransform();
    TemplateNode node{.name = object.Name(),
                      .layer = std::string(Layers::LayerToName(object.Layer())),
                      .tag = object.Tag(),
                      .active = object.ActiveSelf(),
                      .position = transform.LocalPosition(),
                      .rotation = transform.LocalRotation().EulerAngles(),
                      .scale = transform.LocalScale()};
    if (object.Layer() == 0) node.layer.clear();
    for (const auto& component : object.Components()) {
        if (auto copied = ComponentOf(*component, context)) node.components.push_back(std::move(*copied));
    }
    for (const Transform* child : transform.Children()) node.children.push_back(Of(child->Object(), context));
    return node;
}

Json TemplateNode::Write() const {
    static const TemplateNode defaults;
    Json::Members members = Fields().Write(this, {}, &defaults);
    Json::List componentList;
    for (const TemplateComponent& component : components) {
        Json::Members entry{{"class", component.className}};
        if (!component.enabled) entry.emplace_back("enabled", false);
        entry.insert(entry.end(), component.fields.Object()->begin(), component.fields.Object()->end());
        componentList.emplace_back(std::move(entry));
    }
    if (!componentList.empty()) members.emplace_back("components", std::move(componentList));

    Json::List childList;
    for (const TemplateNode& child : children) childList.push_back(child.Write());
    if (!childList.empty()) members.emplace_back("children", std::move(childList));
    return members;
}

int TemplateNode::LayerNumber() const {
    return layer.empty() ? 0 : std::max(0, Layers::NameToLayer(layer));
}

SceneObject& TemplateNode::Make(Transform* parent, std::string ownName) const {
    SceneObject& object = SceneObject::Create(std::move(ownName), parent);
    object.SetLayer(LayerNumber());
    object.SetTag(tag);
    object.SetActive(active);
    Transform& transform = object.GetTransform();
    transform.SetLocalPosition(position);
    transform.SetLocalRotation(Quaternion::Euler(rotation));
    transform.SetLocalScale(scale);
    for (const TemplateComponent& component : components) {
        object.AddComponent(component.className)->SetEnabled(component.enabled);
    }
    for (const TemplateNode& child : children) child.Make(&transform, child.name);
    return object;
}

void TemplateNode::SetFields(SceneObject& object, FieldContext& context) const {
    const std::string outerLocation = context.location;
    if (!layer.empty() && Layers::NameToLayer(layer) < 0) context.ReportError("unknown layer " + layer);
    // `Make` has created the object's first components in the order of `components`.
    for (size_t i = 0; i < components.size(); ++i) {
        Component& component = *object.Components()[i];
        const ComponentClass& type = *ComponentClass::Find(components[i].className);
        context.location = outerLocation + "." + components[i].className;
        if (type.Fields()) {
            type.Fields()->Read(components[i].fields, type.Address(component), context);
        } else if (!components[i].fields.Object()->empty()) {
            context.ReportError("this class has no fields");
        }
    }
    // There may be fewer children than in the template, because objects that would be nested too deeply aren't created.
    for (size_t i = 0; i < std::min(children.size(), object.GetTransform().ChildCount()); ++i) {
        context.location = Format("{0}.children[{1}]", outerLocation, i);
        children[i].SetFields(object.GetTransform().Children()[i]->Object(), context);
    }
    context.location = outerLocation;
}

void TemplateNode::ListNullReferences(SceneObject& object, const std::string& location,
                                      std::vector<std::string>& fields) const {
    // `Make` has created the object's first components in the order of `components`.
    for (size_t i = 0; i < components.size(); ++i) {
        const ComponentClass& type = *ComponentClass::Find(components[i].className);
        if (!type.Fields()) continue;
        for (const StoredField& field : type.Fields()->All()) {
            // Skip fields that the file contains. They are either null on purpose, or have an invalid value that has
            // already been reported.
            if (components[i].fields.Find(field.name)) continue;
            if (!field.type->isNullReference(field.Of(type.Address(*object.Components()[i])))) continue;
            fields.push_back(location + "." + components[i].className + "." + field.name);
        }
    }
    // Unlike in `SetFields`, all children exist: this is only called for objects without a parent, which can't be
    // nested too deeply.
    for (size_t i = 0; i < children.size(); ++i) {
        children[i].ListNullReferences(object.GetTransform().Children()[i]->Object(),
                                       Format("{0}.children[{1}]", location, i), fields);
    }
}

}  // namespace Quillory
