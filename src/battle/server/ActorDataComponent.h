#pragma once

#include <vector>

#include "battle/server/WorldModule.h"
#include "protocol/messages/Forward.h"

namespace Quillory::LocalServer {

/// What the local server decides for an actor.
class ActorDataComponent final : public IComponent {
public:
    /// The status of the actor, an `EActorStatus`.
    int32_t Status = 0;
    /// The id of the player whose client runs the actor.
    int64_t controlId = 0;
    int32_t weaponSkinId = 0;
    int32_t skillId = 0;
    int32_t curEnergyValue = 0;
    int32_t score = 0;
    int32_t weaponLevel = 1;
    /// Game times in seconds: of the last hit, the last healing, his end (0 for none), the last refill or use of
    /// energy.
    double hurtTimeMark = 0;
    double autoTimeMark = 0;
    double lifeTime = 0;
    double autoEnergyMark = 0;
    const PbProtocol::SkillInfosData* skillInfosData = nullptr;

    /// Takes properties and skill from the weapon. Without its rows he has neither.
    void Init(int32_t weaponSkin);
    /// Writes the actor's data into a record that has the base data.
    void Serialize(PbProtocol::ActorInfo& actorInfo) const;

    /// Changes the current value, without limits, and gives the new one; 0 for a property that he lacks.
    int32_t ModifyProperty(int32_t type, int32_t change);
    int32_t GetProperty(int32_t type, bool current) const;

private:
    /// A property: health as it is, all others in thousandths.
    struct Property {
        int32_t type, now, max;
    };

    void AddProperty(int32_t type, int32_t value) { mProperties.push_back({type, value, value}); }
    void AddProperties(const PbProtocol::WeaponInfosData& weapon);

    std::vector<Property> mProperties;
};

}  // namespace Quillory::LocalServer
