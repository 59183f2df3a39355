#pragma once

#include <optional>
#include <span>
#include <string>

#include "ecs/framework/IComponent.h"

namespace Quillory {

class Entity;

/// A condition on an entity's components: `Matcher::AllOf<A, B>().NoneOf<C>()`, or `Matcher().AnyOf<A, B>()`.
class Matcher {
public:
    /// Matches every entity.
    Matcher() = default;

    template <class... Components>
    static Matcher AllOf() {
        return AllOf(SetOf<Components...>());
    }
    template <class... Components>
    Matcher AnyOf() const {
        return AnyOf(SetOf<Components...>());
    }
    template <class... Components>
    Matcher NoneOf() const {
        return NoneOf(SetOf<Components...>());
    }
    static Matcher AllOf(const ComponentSet& components);
    Matcher AnyOf(const ComponentSet& components) const;
    Matcher NoneOf(const ComponentSet& components) const;

    static ComponentSet SetOf(std::span<const int> indices);
    /// Returns the set of the components that the given matchers test. Throws `Error` if a matcher doesn't have exactly
    /// one component.
    static ComponentSet SetOf(std::span<const Matcher> matchers);

    bool Matches(const Entity& entity) const;
    /// Returns all components used in the condition.
    ComponentSet indices() const { return mAllOf | mAnyOf.value_or(0) | mNoneOf; }
    /// Returns whether an entity without components matches.
    bool MatchesEmpty() const { return mAllOf.none() && !mAnyOf; }

    bool operator==(const Matcher&) const = default;
    /// Returns the condition as text, such as "AllOf(1, 3).NoneOf(2)".
    std::string ToString() const;

private:
    template <class... Components>
    static ComponentSet SetOf() {
        ComponentSet set;
        (set.set(IndexOf<Components>), ...);
        return set;
    }

    ComponentSet mAllOf, mNoneOf;
    /// The entity needs at least one of these components. If nullopt, this condition doesn't apply; if empty, no entity
    /// matches.
    std::optional<ComponentSet> mAnyOf;
};

}  // namespace Quillory
