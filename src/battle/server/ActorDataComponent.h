#pragma once

#include <vector>

#include "battle/server/WorldModule.h"
#include "protocol/messages/Forward.h"

namespace Quillory::LocalServer {

/// An actor's state on the local server, such as health and score.
class ActorDataComponent final : public IComponent {
public:
    /// The actor's `EActorStatus`.
    int32_t Status = 0;
    /// ID of the player whose client controls the actor.
    int64_t controlId = 0;
    int32_t weaponSkinId = 0;
    int32_t skillId = 0;
    int32_t curEnergyValue = 0;
    int32_t score = 0;
    int32_t weaponLevel = 1;
    /// Game time of the last hit, in seconds.
    double hurtTimeMark = 0;
    /// Game time of the last healing, in seconds.
    double autoTimeMark = 0;
    /// Game time at which the actor is removed, in seconds; 0 for never.
    double lifeTime = 0;
    /// Game time at which energy was last refilled or used, in seconds.
    double autoEnergyMark = 0;
    const PbProtocol::SkillInfosData* skillInfosData = nullptr;

    /// Loads the weapon's properties and skill. If the weapon has no table row, the actor has neither.
    void Init(int32_t weaponSkin);
    /// Writes the state into the actor's record. Call `ActorBaseDataComponent::Serialize` first.
    void Serialize(PbProtocol::ActorInfo& actorInfo) const;

    /// Adds `change` to the current value without limits, and returns the result; 0 if the actor lacks the property.
    int32_t ModifyProperty(int32_t type, int32_t change);
    /// Returns the current value or, if `current` is false, the maximum value; 0 if the actor lacks the property.
    int32_t GetProperty(int32_t type, bool current) const;

private:
    /// A property of the actor. Health is in whole points, all other values are in thousandths.
    struct Property {
        int32_t type, now, max;
    };

    void AddProperty(int32_t type, int32_t value) { mProperties.push_back({type, value, value}); }
    /// Adds the properties from the weapon's table row.
    void AddProperties(const PbProtocol::WeaponInfosData& weapon);

    std::vector<Property> mProperties;
};

}  // namespace Quillory::LocalServer
