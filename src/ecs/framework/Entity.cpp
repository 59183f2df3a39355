/*
 * Keeps an entity's components in an array indexed by class, and reports changes to the context,
 * which owns the pools and updates the groups. The methods here write a slot only through `Put`,
 * so that the array and `mComponentSet` agree. Single changes raise their events before the old
 * component returns to the pool, while the fast variants return the components first and report
 * once. Destroying ends the entity's life but not the object, which is released when its last
 * owner leaves and then starts again with `Reactivate`.
 */
#include "ecs/framework/Entity.h"

#include "ecs/framework/Context.h"
#include "ecs/framework/IdComponent.h"
#include "engine/base/Debug.h"

namespace Quillory {

Entity::Entity() = default;
Entity::~Entity() = default;

void Entity::Initialize(ContextBase& context, std::unique_ptr<IAERC> aerc) {
    mContext = &context;
    // `make_unique` fills the array with null pointers, so a new entity has no components.
    mComponents = std::make_unique<IComponent*[]>(context.totalComponents());
    mAerc = std::move(aerc);
}

void Entity::Reactivate(int creationIndex) {
    mCreationIndex = creationIndex;
    mEnabled = true;
    mCallOnReleased = true;
    // Each life gets a new token. Handles from an earlier life stay null when the object is
    // reused.
    mLife.emplace();
}

uint64_t Entity::Index() const {
    const auto* id = GetComponent<IdComponent>();
    return id ? id->Index : 0;
}

int64_t Entity::Id() const {
    const auto* id = GetComponent<IdComponent>();
    return id ? id->Id : 0;
}

int32_t Entity::ownIndex() const {
    const auto* id = GetComponent<IdComponent>();
    return id ? id->ownIndex : 0;
}

// An empty list gives true here, but false in `HasAnyComponent`.
bool Entity::HasComponents(std::span<const int> indices) const {
    return std::ranges::all_of(indices, [this](int index) { return HasComponent(index); });
}

bool Entity::HasAnyComponent(std::span<const int> indices) const {
    return std::ranges::any_of(indices, [this](int index) { return HasComponent(index); });
}

std::vector<IComponent*> Entity::GetComponents() const {
    std::vector<IComponent*> components;
    for (const int index : GetComponentIndices()) components.push_back(mComponents[index]);
    return components;
}

std::vector<int> Entity::GetComponentIndices() const {
    std::vector<int> indices;
    for (int index = 0; index < mContext->totalComponents(); ++index) {
        if (HasComponent(index)) indices.push_back(index);
    }
    return indices;
}

IComponent* Entity::CreateComponent(int index) {
    return mContext->TakeComponent(index, *this);
}

// Neither raises events nor returns the previous component to the pool. Both are up to the caller.
void Entity::Put(int index, IComponent* component) {
    mComponents[index] = component;
    mComponentSet.set(index, component != nullptr);
}

void Entity::AddComponent(int index) {
    // Checks first, so that no component is taken from the pool just to be returned.
    if (mEnabled && !HasComponent(index)) AddComponent(index, CreateComponent(index));
}

void Entity::AddComponent(std::span<const int> indices) {
    // Each component raises its own events. If a handler destroys the entity in between, the
    // remaining calls do nothing.
    for (const int index : indices) AddComponent(index);
}

void Entity::AddComponent(int index, IComponent* component) {
    if (!mEnabled || HasComponent(index)) return mContext->ReturnComponent(index, *component);
    Put(index, component);
    mContext->OnEntityComponentAddedOrRemoved(*this, index, component);
}

void Entity::AddComponentFast(std::span<const int> indices, int entityIndex) {
    for (const int index : indices) {
        // `HasComponent` already sees the components added by this loop, so a duplicate index is
        // skipped: {0, 3, 3} adds two components.
        if (mEnabled && !HasComponent(index)) Put(index, CreateComponent(index));
    }
    mContext->OnEntityBatchAddComponents(*this, entityIndex, Matcher::SetOf(indices));
}

void Entity::RemoveComponent(int index) {
    if (mEnabled && HasComponent(index)) ReplaceOrRemove(index, nullptr);
}

void Entity::RemoveComponent(std::span<const int> indices) {
    for (const int index : indices) RemoveComponent(index);
}

void Entity::ReplaceComponent(int index, IComponent* component) {
    if (!mEnabled) {
        Debug::LogError("This entity is not enabled, cannot replace component'{0}'",
                        mContext->config().components[index].name);
    } else if (HasComponent(index)) {
        ReplaceOrRemove(index, component);
    } else if (component) {
        AddComponent(index, component);
    }
}

// The slot must not be empty, because `previous` is dereferenced at the end. `mEnabled` isn't
// checked, as `InternalDestroy` gets here after clearing it.
void Entity::ReplaceOrRemove(int index, IComponent* component) {
    IComponent* previous = mComponents[index];
    // The component was changed in place: only raise the events. It is still in use, so it must not return to the pool.
    if (component == previous) return mContext->OnEntityComponentReplaced(*this, index, previous, previous);

    // Update the slot before raising the events, so that handlers see the entity in its new state.
    Put(index, component);
    if (component) {
        mContext->OnEntityComponentReplaced(*this, index, previous, component);
    } else {
        mContext->OnEntityComponentAddedOrRemoved(*this, index, previous);
    }
    // Return the component to the pool last, because handlers may still read it.
    mContext->ReturnComponent(index, *previous);
}

void Entity::RemoveAllComponents() {
    for (int index = 0; index < mContext->totalComponents(); ++index) {
        // Check each slot when its turn comes, and not in advance, because handlers run between
        // the removals.
        if (HasComponent(index)) ReplaceOrRemove(index, nullptr);
    }
}

void Entity::RemoveAllComponentsFast() {
    // Read the entity's index first: it is stored in `IdComponent`.
    const int entityIndex = static_cast<int>(Index());
    // Copy the set, because `Put` clears its bits in the loop below.
    const ComponentSet removed = mComponentSet;

    // The components can return to the pool before the systems are notified, because these events don't contain them.
    for (int index = 0; index < mContext->totalComponents(); ++index) {
        IComponent* component = mComponents[index];
        if (!component) continue;
        Put(index, nullptr);
        mContext->ReturnComponent(index, *component);
    }

    // Despite its name, this function is also for removed components: it updates the groups that depend on them.
    mContext->OnEntityBatchAddComponents(*this, entityIndex, removed);
}

void Entity::Destroy() {
    if (mEnabled) mContext->OnEntityDestroy(*this, &Entity::InternalDestroy);
}

void Entity::DestroyFast() {
    if (mEnabled) mContext->OnEntityDestroy(*this, &Entity::InternalDestroyFast);
}

void Entity::InternalDestroy() {
    // Disable the entity first. Handlers that run during the removal can then neither add
    // components nor destroy it a second time.
    mEnabled = false;
    RemoveAllComponents();
    // End the life last, so that a `Ref` still leads to the entity while handlers learn of its
    // removed components.
    mLife.reset();
}

void Entity::InternalDestroyFast() {
    mEnabled = false;
    RemoveAllComponentsFast();
    mLife.reset();
}

void Entity::Retain(const void* owner) {
    mAerc->Retain(owner);
}

void Entity::Release(const void* owner) {
    mAerc->Release(owner);
    if (mCallOnReleased && mAerc->retainCount() == 0) mContext->OnEntityReleased(*this);
}

int Entity::retainCount() const {
    return mAerc->retainCount();
}

// Gives for example "Entity_3(Id, Body)", or "Entity_3()" without components.
std::string Entity::ToString() const {
    std::string text = "Entity_" + std::to_string(mCreationIndex) + "(";
    const char* separator = "";
    for (const int index : GetComponentIndices()) {
        text += separator + mContext->config().components[index].name;
        separator = ", ";
    }
    return text + ")";
}

}  // namespace Quillory
