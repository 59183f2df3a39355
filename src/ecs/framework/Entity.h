#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "ecs/framework/IComponent.h"
#include "engine/base/Life.h"

namespace Quillory {

class ContextBase;
class IAERC;

/// A thing of a world: at most one component of each kind. Its context makes it, hears of every change and uses it
/// again after its destruction, so keep a `Ref<GameEntity>`, never a pointer. Main thread only.
class Entity {
public:
    Entity();
    Entity(const Entity&) = delete;
    ~Entity();

    /// A number that rises with every entity that the context hands out.
    int creationIndex() const { return mCreationIndex; }
    bool isEnabled() const { return mEnabled; }
    ContextBase& context() const { return *mContext; }

    /// The index of the `IdComponent`, see there; 0 without one.
    uint64_t Index() const;
    int64_t Id() const;
    int32_t ownIndex() const;
    /// Whether the entity was destroyed, or made without an `IdComponent`.
    bool BeDestory() const { return !HasComponent(0); }

    template <class T>
    T* GetComponent() const {
        return static_cast<T*>(mComponents[IndexOf<T>]);
    }
    template <class T>
    bool HasComponent() const {
        return HasComponent(IndexOf<T>);
    }
    /// Adds a component, and gives it or the one that was there. None on a destroyed entity.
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
    /// The components in the order of their indices; `GetComponentIndices` has the same order.
    std::vector<IComponent*> GetComponents() const;
    std::vector<int> GetComponentIndices() const;
    const ComponentSet& Present() const { return mPresent; }

    /// Adds a component. Does nothing on a destroyed entity or an occupied place.
    void AddComponent(int index);
    void AddComponent(std::span<const int> indices);
    /// Takes a component that `CreateComponent` of this entity made.
    void AddComponent(int index, IComponent* component);
    /// Adds components. Tells the systems once, with `entityIndex` for a component's index; other groups tell nobody.
    void AddComponentFast(std::span<const int> indices, int entityIndex);
    void RemoveComponent(int index);
    void RemoveComponent(std::span<const int> indices);
    /// Puts in a component; none removes what was there. The same component again is announced, but not reset.
    void ReplaceComponent(int index, IComponent* component);
    void RemoveAllComponents();
    /// A component from the pool, or a new one; ready for this entity, but not part of it yet.
    IComponent* CreateComponent(int index);

    void Destroy();
    /// Destroys the entity. Tells the systems once, as `AddComponentFast` does.
    void DestroyFast();

    /// An entity is not used again while somebody retains it.
    void Retain(const void* owner);
    void Release(const void* owner);
    int retainCount() const;

    std::string ToString() const;

    /// The life of the entity, for `Ref`: it ends with the destruction.
    Life GetLife() const { return mLife ? mLife->GetLife() : Life(); }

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
    void Replace(int index, IComponent* component);
    void RemoveAllComponentsFast();

    std::unique_ptr<IComponent*[]> mComponents;
    ComponentSet mPresent;
    ContextBase* mContext = nullptr;
    int mCreationIndex = 0;
    bool mEnabled = false;
    bool mCallOnReleased = false;
    /// The entity's place in each set of its context, by the set's number; -1 where it is no member.
    std::vector<int> mPlaces;
    /// The key in the module's map, which outlives a change of `IdComponent::Index`.
    std::optional<uint64_t> mMapKey;
    std::optional<LifeToken> mLife;
    std::unique_ptr<IAERC> mAerc;
};

}  // namespace Quillory
