#pragma once

#include "engine/base/Runtime.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

/// Calls `visit` for each component of type `T` on the object and its descendants, parents first. Includes inactive
/// components. `visit` may change the hierarchy.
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

    /// Reused by later calls, to avoid allocations.
    std::vector<Ref<T>> buffer;
};

template <class T, class Visitor>
void ForEachBelow(const SceneObject& root, Visitor&& visit) {
    auto& buffer = Runtime::State<ComponentsBelow<T>>().buffer;
    std::vector<Ref<T>> found = std::exchange(buffer, {});
    ComponentsBelow<T>::Collect(root, found);
    for (const Ref<T>& component : found) {
        if (component) visit(*component);
    }
    found.clear();
    buffer = std::move(found);
}

}  // namespace Quillory
