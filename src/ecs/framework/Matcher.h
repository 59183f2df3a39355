#pragma once

#include <optional>
#include <span>
#include <string>

#include "ecs/framework/IComponent.h"

namespace Quillory {

class Entity;

/// A condition on the components of an entity: `Matcher::AllOf<A, B>().NoneOf<C>()`, or `Matcher().AnyOf<A, B>()`.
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
    /// The components that these matchers name; throws unless each of them names one.
    static ComponentSet SetOf(std::span<const Matcher> matchers);

    bool Matches(const Entity& entity) const;
    /// Every component that the matcher names.
    ComponentSet indices() const { return mAllOf | mAnyOf.value_or(0) | mNoneOf; }
    /// Whether an entity without any component matches.
    bool MatchesEmpty() const { return mAllOf.none() && !mAnyOf; }

    bool operator==(const Matcher&) const = default;
    /// The condition as a text: "AllOf(1, 3).NoneOf(2)".
    std::string ToString() const;

private:
    template <class... Components>
    static ComponentSet SetOf() {
        ComponentSet set;
        (set.set(IndexOf<Components>), ...);
        return set;
    }

    ComponentSet mAllOf, mNoneOf;
    /// Components of which an entity needs one; none without such a condition. An empty set matches no entity.
    std::optional<ComponentSet> mAnyOf;
};

}  // namespace Quillory
