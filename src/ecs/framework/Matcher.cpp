/*
 * Builds conditions on component sets and tests entities against them. `AllOf` starts a new
 * condition, while `AnyOf` and `NoneOf` return a changed copy, so the matcher they are called on
 * stays as it was. `Matches` then compares the sets with the entity's components as bit masks.
 */
#include "ecs/framework/Matcher.h"

#include "ecs/framework/Entity.h"
#include "engine/base/Error.h"

namespace Quillory {

namespace {

void Append(std::string& text, const char* prefix, const ComponentSet& set) {
    text += prefix;
    const char* separator = "(";
    for (size_t index = 0; index < set.size(); ++index) {
        if (!set[index]) continue;
        text += separator + std::to_string(index);
        separator = ", ";
    }
    text += set.none() ? "()" : ")";
}

}  // namespace

Matcher Matcher::AllOf(const ComponentSet& components) {
    Matcher matcher;
    matcher.mAllOf = components;
    return matcher;
}

Matcher Matcher::AnyOf(const ComponentSet& components) const {
    Matcher matcher = *this;
    matcher.mAnyOf = components;
    return matcher;
}

// A second call replaces the set instead of extending it: `NoneOf<A>().NoneOf<B>()` only excludes
// B.
Matcher Matcher::NoneOf(const ComponentSet& components) const {
    Matcher matcher = *this;
    matcher.mNoneOf = components;
    return matcher;
}

ComponentSet Matcher::SetOf(std::span<const int> indices) {
    ComponentSet set;
    // An index outside 0 to 127 makes `set` throw `std::out_of_range`.
    for (const int index : indices) set.set(index);
    return set;
}

ComponentSet Matcher::SetOf(std::span<const Matcher> matchers) {
    ComponentSet set;
    for (const Matcher& matcher : matchers) {
        const ComponentSet named = matcher.indices();
        if (named.count() != 1) {
            throw Error("matcher.indices.Length must be 1 but was " + std::to_string(named.count()));
        }
        set |= named;
    }
    return set;
}

bool Matcher::Matches(const Entity& entity) const {
    const ComponentSet& present = entity.GetComponentSet();
    // For an entity with components 1 and 3, `AllOf` {1} passes, but `NoneOf` {3} rejects it.
    return (present & mAllOf) == mAllOf && (!mAnyOf || (present & *mAnyOf).any()) && (present & mNoneOf).none();
}

std::string Matcher::ToString() const {
    std::string text;
    if (mAllOf.any()) Append(text, "AllOf", mAllOf);
    if (mAnyOf) Append(text, text.empty() ? "AnyOf" : ".AnyOf", *mAnyOf);
    if (mNoneOf.any()) Append(text, ".NoneOf", mNoneOf);
    return text;
}

}  // namespace Quillory
