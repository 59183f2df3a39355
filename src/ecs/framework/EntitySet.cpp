/*
 * Lists entities in the order of joining, while each entity stores its own position, so neither
 * lookup nor removal has to search. Removing leaves a null entry, and the list is compacted only
 * while no iteration runs, because that moves the entries.
 */
#include "ecs/framework/EntitySet.h"

#include "ecs/framework/Entity.h"

namespace Quillory {

bool EntitySet::ContainsEntity(const Entity& entity) const {
    // The vector may be too short if the entity hasn't joined this set before, so check its size
    // first.
    return static_cast<size_t>(mPositionSlot) < entity.mSetPositions.size() && entity.mSetPositions[mPositionSlot] >= 0;
}

bool EntitySet::Add(Entity& entity) {
    if (ContainsEntity(entity)) return false;
    if (entity.mSetPositions.size() <= static_cast<size_t>(mPositionSlot))
        entity.mSetPositions.resize(mPositionSlot + 1, -1);
    entity.mSetPositions[mPositionSlot] = static_cast<int>(mEntries.size());
    mEntries.push_back(&entity);
    return true;
}

bool EntitySet::Remove(Entity& entity) {
    if (!ContainsEntity(entity)) return false;
    int& position = entity.mSetPositions[mPositionSlot];
    mEntries[position] = nullptr;
    position = -1;
    ++mHoles;
    // Removed entities leave holes in the list, which `BeginIteration` closes. Close them here too, otherwise the list
    // would grow forever if nobody iterates over it.
    if (mIterations == 0 && mHoles > count()) CloseHoles();
    return true;
}

size_t EntitySet::BeginIteration() const {
    // A nested iteration leaves the holes alone, otherwise the outer one would lose its place.
    if (mIterations++ == 0 && mHoles > 0) CloseHoles();
    return mEntries.size();
}

void EntitySet::EndIteration() const {
    --mIterations;
}

void EntitySet::CloseHoles() const {
    std::erase(mEntries, nullptr);
    mHoles = 0;
    for (size_t position = 0; position < mEntries.size(); ++position) {
        mEntries[position]->mSetPositions[mPositionSlot] = static_cast<int>(position);
    }
}

}  // namespace Quillory
