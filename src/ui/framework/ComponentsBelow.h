#pragma once

#include "engine/base/Runtime.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

/// Visits the components of a class on and below an object, inactive ones too, parents first. The visitor may change
/// the tree. The list is kept for its memory.
template <class T, class Visitor>
void ForEachBelow(const SceneObject& root, Visitor&& visit);

template <class T>
struct ComponentsBelow {
    static void Collect(const SceneObject& object, std::vector<Ref<T>>& found) {
        for (const auto& component : object.Components()) {
            if (auto* match = dynamic_cast<T*>(component.get())) found.emplace_back(match);
        }
        for (const Transform* child : object.GetTransform().Children()) Collect(child->Object(), found);
    }

    std::vector<Ref<T>> spare;
};

template <class T, class Visitor>
void ForEachBelow(const SceneObject& root, Visitor&& visit) {
    auto& spare = Runtime::State<ComponentsBelow<T>>().spare;
    std::vector<Ref<T>> found = std::exchange(spare, {});
    ComponentsBelow<T>::Collect(root, found);
    for (const Ref<T>& component : found) {
        if (component) visit(*component);
    }
    found.clear();
    spare = std::move(found);
}

}  // namespace Quillory
