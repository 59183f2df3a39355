#include "ecs/framework/EntitySet.h"

#include "ecs/framework/Entity.h"

namespace Quillory {

bool EntitySet::ContainsEntity(const Entity& entity) const {
    return static_cast<size_t>(mNumber) < entity.mPlaces.size() && entity.mPlaces[mNumber] >= 0;
}

bool EntitySet::Add(Entity& entity) {
    if (ContainsEntity(entity)) return false;
    if (entity.mPlaces.size() <= static_cast<size_t>(mNumber)) entity.mPlaces.resize(mNumber + 1, -1);
    entity.mPlaces[mNumber] = static_cast<int>(mEntries.size());
    mEntries.push_back(&entity);
    return true;
}

bool EntitySet::Remove(Entity& entity) {
    if (!ContainsEntity(entity)) return false;
    int& place = entity.mPlaces[mNumber];
    mEntries[place] = nullptr;
    place = -1;
    ++mHoles;
    // Holes are normally closed by `BeginIteration`. Close them here too, otherwise a set that is never iterated would
    // grow forever.
    if (mIterations == 0 && mHoles > count()) CloseHoles();
    return true;
}

size_t EntitySet::BeginIteration() const {
    if (mIterations++ == 0 && mHoles > 0) CloseHoles();
    return mEntries.size();
}

void EntitySet::EndIteration() const {
    --mIterations;
}

void EntitySet::CloseHoles() const {
    std::erase(mEntries, nullptr);
    mHoles = 0;
    for (size_t place = 0; place < mEntries.size(); ++place) {
        mEntries[place]->mPlaces[mNumber] = static_cast<int>(place);
    }
}

}  // namespace Quillory
