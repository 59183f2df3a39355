#pragma once

#include "engine/content/FieldList.h"
#include "engine/scene/Assembly.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

/// A component of the class on an object of its own, with something behind every stored reference: what a test needs of
/// a class that content would otherwise put together.
template <class T>
T& MakeBare() {
    const Assembly assembly;
    T& made = SceneObject::Create(TypeName<T>()).template AddComponent<T>();
    for (const StoredField& field : T::Fields().All()) {
        field.type->fill(field.Of(static_cast<void*>(&made)), SceneObject::Create(field.name, &made.GetTransform()));
    }
    return made;
}

}  // namespace Quillory
