#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "ecs/framework/IComponent.h"
#include "engine/base/LifeHandle.h"

namespace Quillory {

class ContextBase;
class IAERC;

/// A set of components, at most one of each class. Destroyed entities are reused, so store a `Ref<GameEntity>` instead
/// of a pointer. Main thread only.
class Entity {
public:
    Entity();
    Entity(const Entity&) = delete;
    ~Entity();

    /// Returns the entity's position in the order of creation. A reused entity gets a new position.
    int creationIndex() const { return mCreationIndex; }
    bool isEnabled() const { return mEnabled; }
    ContextBase& context() const { return *mContext; }

    /// Returns the ID by which `Module::FindEntity` finds this entity. In a battle, this is the actor's index. 0 if the
    /// entity has no ID or no `IdComponent`.
    uint64_t Index() const;
    /// Returns the ID of the player who controls this entity. 0 if there is none.
    int64_t Id() const;
    /// Returns the index of the actor that owns this entity, or 0.
    int32_t ownIndex() const;
    /// Returns whether the entity has no `IdComponent`. This is true after the entity was destroyed, or if it never had
    /// one.
    bool BeDestory() const { return !HasComponent(0); }

    template <class T>
    T* GetComponent() const {
        return static_cast<T*>(mComponents[IndexOf<T>]);
    }
    template <class T>
    bool HasComponent() const {
        return HasComponent(IndexOf<T>);
    }
    /// Returns the new or existing component. Null if the entity was destroyed.
    template <class T>
    T* AddComponent() {
        AddComponent(IndexOf<T>);
        return GetComponent<T>();
    }
    template <class T>
    void RemoveComponent() {
        RemoveComponent(IndexOf<T>);
    }

    IComponent* GetComponent(int index) const { return mComponents[index]; }
    bool HasComponent(int index) const { return mComponents[index] != nullptr; }
    bool HasComponents(std::span<const int> indices) const;
    bool HasAnyComponent(std::span<const int> indices) const;
    /// Returns the components, sorted by index like `GetComponentIndices`.
    std::vector<IComponent*> GetComponents() const;
    std::vector<int> GetComponentIndices() const;
    const ComponentSet& GetComponentSet() const { return mComponentSet; }

    /// Adds a component. Does nothing if the entity was destroyed or already has the component.
    void AddComponent(int index);
    void AddComponent(std::span<const int> indices);
    /// Adds a component that was created with this entity's `CreateComponent`. If the entity was destroyed or already
    /// has such a component, returns the new one to the pool.
    void AddComponent(int index, IComponent* component);
    /// Adds several components at once. Each system receives at most one event for all of them, with the index
    /// `entityIndex` and a null component. Groups returned by `GetGroup` are updated without raising events.
    void AddComponentFast(std::span<const int> indices, int entityIndex);
    void RemoveComponent(int index);
    void RemoveComponent(std::span<const int> indices);
    /// Adds or replaces a component; null removes the current one. Passing the current component only raises the
    /// events.
    void ReplaceComponent(int index, IComponent* component);
    void RemoveAllComponents();
    /// Returns a component for this entity, from the pool if possible. The caller still has to add it.
    IComponent* CreateComponent(int index);

    void Destroy();
    /// Destroys the entity. Only systems are notified: groups returned by `GetGroup` are updated without raising
    /// events.
    void DestroyFast();

    /// Adds an owner. A destroyed entity isn't reused until all its owners have called `Release`.
    void Retain(const void* owner);
    void Release(const void* owner);
    int retainCount() const;

    std::string ToString() const;

    /// Used by `Ref`, which becomes null when the entity is destroyed.
    LifeHandle GetLifeHandle() const { return mLife ? mLife->GetLifeHandle() : LifeHandle(); }

private:
    friend class ContextBase;
    friend class EntitySet;
    friend class ModuleBase;

    class LifeToken : public Tracked {};

    void Initialize(ContextBase& context, std::unique_ptr<IAERC> aerc);
    void Reactivate(int creationIndex);
    void InternalDestroy();
    void InternalDestroyFast();
    void Put(int index, IComponent* component);
    /// Replaces an existing component, or removes it if `component` is null.
    void ReplaceOrRemove(int index, IComponent* component);
    /// Removes all components at once. Each system receives at most one event for all of them, like after
    /// `AddComponentFast`.
    void RemoveAllComponentsFast();

    std::unique_ptr<IComponent*[]> mComponents;
    ComponentSet mComponentSet;
    ContextBase* mContext = nullptr;
    int mCreationIndex = 0;
    bool mEnabled = false;
    bool mCallOnReleased = false;
    /// The entity's position in the list of each `EntitySet`, indexed by `EntitySet::mPositionSlot`. -1 if it isn't a
    /// member.
    std::vector<int> mSetPositions;
    /// Key of this entity in the module's map. It stays the same if `IdComponent::Index` changes.
    std::optional<uint64_t> mMapKey;
    std::optional<LifeToken> mLife;
    std::unique_ptr<IAERC> mAerc;
};

}  // namespace Quillory
