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
    /// Adds the components of the object and its descendants to the list.
    static void Collect(const SceneObject& object, std::vector<Ref<T>>& found) {
        for (const auto& component : object.Components()) {
            if (auto* match = dynamic_cast<T*>(component.get())) found.emplace_back(match);
        }
        for (const Transform* child : object.GetTransform().Children()) Collect(child->Object(), found);
    }

    /// An empty list. Each call of `ForEachBelow` borrows its memory, so that no new memory must be allocated.
    std::vector<Ref<T>> buffer;
};

template <class T, class Visitor>
void ForEachBelow(const SceneObject& root, Visitor&& visit) {
    // Take the list out of `buffer` while using it, because `visit` may call this function again.
    auto& buffer = Runtime::State<ComponentsBelow<T>>().buffer;
    std::vector<Ref<T>> found = std::exchange(buffer, {});

    // Find all components first, because `visit` may change the hierarchy or destroy some of them.
    ComponentsBelow<T>::Collect(root, found);
    for (const Ref<T>& component : found) {
        if (component) visit(*component);
    }

    found.clear();
    buffer = std::move(found);
}

}  // namespace Quillory
