#pragma once

#include <cstddef>
#include <vector>

namespace Quillory {

class Entity;

template <class TEntity>
class EntityRange;

/// Entities in the order in which they were added. Adding and removing take constant time and are allowed during an
/// iteration: removed entities are skipped, added ones are first visited by the next iteration.
class EntitySet {
public:
    EntitySet() = default;
    EntitySet(const EntitySet&) = delete;

    bool ContainsEntity(const Entity& entity) const;
    int count() const { return static_cast<int>(mEntries.size()) - mHoles; }

protected:
    friend class ContextBase;
    friend class ModuleBase;
    template <class TEntity>
    friend class EntityRange;

    /// Adds an entity. Returns false if it is already a member.
    bool Add(Entity& entity);
    bool Remove(Entity& entity);

private:
    size_t BeginIteration() const;
    void EndIteration() const;
    void CloseHoles() const;

    /// Index in `Entity::mSetPositions` at which the entities store their position in this set. Each set of a context
    /// has its own index.
    int mPositionSlot = 0;
    mutable std::vector<Entity*> mEntries;
    mutable int mHoles = 0;
    mutable int mIterations = 0;
};

/// Range for iterating over the members of a set: `for (GameEntity& entity : GetEntities())`.
template <class TEntity>
class EntityRange {
public:
    explicit EntityRange(const EntitySet& set) : mSet(set), mEnd(set.BeginIteration()) {}
    EntityRange(const EntityRange&) = delete;
    ~EntityRange() { mSet.EndIteration(); }

    class Iterator {
    public:
        Iterator(const EntityRange& range, size_t position) : mRange(range), mPosition(position) { SkipHoles(); }

        TEntity& operator*() const { return static_cast<TEntity&>(*mRange.mSet.mEntries[mPosition]); }
        Iterator& operator++() {
            ++mPosition;
            SkipHoles();
            return *this;
        }
        bool operator!=(const Iterator& end) const { return mPosition != end.mPosition; }

    private:
        void SkipHoles() {
            while (mPosition < mRange.mEnd && !mRange.mSet.mEntries[mPosition]) ++mPosition;
        }

        const EntityRange& mRange;
        size_t mPosition;
    };

    Iterator begin() const { return Iterator(*this, 0); }
    Iterator end() const { return Iterator(*this, mEnd); }

private:
    const EntitySet& mSet;
    size_t mEnd;
};

}  // namespace Quillory
