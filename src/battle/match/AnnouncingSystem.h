#pragma once

#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameEntity.h"
#include "ecs/world/GameSystems.h"

namespace Quillory {

/// Base class for systems that react to new values in an `Announceable` component, for example by raising an event.
template <class Class>
class AnnouncingSystem : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    explicit AnnouncingSystem(const Matcher& matcher = Matcher::AllOf<Class>()) : CommonSystem(matcher) {}

    void FixedExecute() override {
        for (GameEntity& entity : GetEntities()) {
            auto* component = static_cast<Class*>(entity.GetComponent(IndexOf<Class>));
            if (component && component->ConsumeNew()) Announce(*component);
        }
    }

protected:
    virtual void Announce(Class& component) = 0;
};

}  // namespace Quillory
