/*
 * Forwards the phases of a world to its systems and keeps the index from IDs to entities.
 * `AssignId` enters an entity in both the map and the set of entities with an ID;
 * `OnEntityWillBeDestroyed` takes it out of both.
 */
#include "ecs/framework/Module.h"

#include "ecs/framework/IdComponent.h"

namespace Quillory {

ModuleBase::ModuleBase() {
    mEntitiesWithId.mPositionSlot = 1;
}

void ModuleBase::InitializeSystems() {
    mBase->systems().Initialize();
}

void ModuleBase::SetUpSystems() {
    mBase->ReconstructPending();
    mBase->systems().SetUp();
}

void ModuleBase::FixedExecuteSystems() {
    if (isActive) mBase->systems().FixedExecute();
}

void ModuleBase::ExecuteSystems() {
    if (isActive) mBase->systems().Execute();
}

void ModuleBase::Cleanup() {
    if (isActive) mBase->systems().Cleanup();
}

void ModuleBase::TearDown() {
    if (isActive) mBase->systems().TearDown();
}

void ModuleBase::OnPauseFixedUpdate() {
    if (isActive) mBase->systems().OnPauseFixedUpdate();
}

void ModuleBase::DestroyAllEntities() {
    mBase->DestroyAllEntities();
}

// If `isActive` is false, `TearDown` does nothing, but the entities are still destroyed, and the
// systems reconstructed unless `isClosed` is set.
void ModuleBase::InternalDestroy() {
    DestroyAllEntities();
    TearDown();
    if (!isClosed) mBase->ReconstructSystems();
}

Entity* ModuleBase::Find(uint64_t id) const {
    const auto found = mEntityMap.find(id);
    return found == mEntityMap.end() ? nullptr : found->second;
}

Entity& ModuleBase::AssignId(uint64_t id, Entity& entity) {
    // A handler may have destroyed the entity while its first components were being added.
    if (!entity.isEnabled()) return entity;
    if (auto* component = entity.GetComponent<IdComponent>()) component->Index = id;
    // Removal from the map uses this copy of the key, so it doesn't depend on `IdComponent::Index`
    // staying unchanged.
    entity.mMapKey = id;
    mEntityMap[id] = &entity;
    mEntitiesWithId.Add(entity);
    return entity;
}

bool ModuleBase::OnEntityWillBeDestroyed(Entity& entity) {
    if (!entity.mMapKey) return false;
    mEntityMap.erase(*entity.mMapKey);
    entity.mMapKey.reset();
    mEntitiesWithId.Remove(entity);
    return true;
}

}  // namespace Quillory
