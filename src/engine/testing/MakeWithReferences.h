#pragma once

#include "engine/content/FieldList.h"
#include "engine/scene/PostponeAwake.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

/// Creates a component on a new object, and sets each of its stored references to another new object. For tests of
/// classes whose references are normally set in an object template file.
template <class T>
T& MakeWithReferences() {
    const PostponeAwake untilScopeEnds;
    T& component = SceneObject::Create(TypeName<T>()).template AddComponent<T>();
    for (const StoredField& field : T::Fields().All()) {
        field.type->fillForTest(field.Of(static_cast<void*>(&component)),
                                SceneObject::Create(field.name, &component.GetTransform()));
    }
    return component;
}

}  // namespace Quillory
