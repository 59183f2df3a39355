#pragma once

#include <map>
#include <set>
#include <vector>

#include "ecs/world/GameComponents.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

template <class T>
class RecordList;

/// A passive skill ("part") that is on offer.
struct PartInfo {
    int32_t PartId = 0;
    /// Timestamp that identifies the offer in messages.
    int64_t timeStamp = 0;
    /// Number of levels that the skill gains if the player chooses it.
    int32_t quality = 0;
};

/// An offer of several skills, of which the player chooses one. Never empty.
struct PartsList {
    std::vector<PartInfo> parts;
};

struct OwnedPartInfo {
    int32_t PartId = 0;
    int32_t PartLevel = 0;
};

/// The local player's passive skills in the monster mode, and the skills on offer.
class PartsInfoComponent final : public IComponent {
public:
    /// Offers that the player hasn't answered yet. The player chooses a skill from the first one.
    std::vector<PartsList> NeedSelectParts;
    std::vector<OwnedPartInfo> OwnedPartsList;
    std::vector<PartInfo> LuckyWheelList;
    /// For each skill, the skills with which it can evolve. Each pair is listed under both skills.
    std::map<int32_t, std::vector<int32_t>> EvoSkillDic;

    /// Fills `EvoSkillDic` with the skills that are unlocked up to this level. Only the first call has an effect.
    void Init(int32_t pveId);

    /// Replaces `NeedSelectParts` with the offer from the message.
    void SetNeedSelectParts(const PbProtocol::Battle2CChooseSkillNotify& message);
    /// Replaces `OwnedPartsList` with the skills from the message.
    void SetAllParts(const PbProtocol::Battle2CChooseSkillNotify& message);
    /// Replaces `LuckyWheelList` with the skills from the message.
    void SetLucyWheelSkills(const PbProtocol::Battle2CChooseSkillNotify& message);
    /// Processes items that were picked up, without removing anything from the lists. Each item lets the player choose
    /// one of several skills. If the player has already chosen, adds the chosen skill to `OwnedPartsList`. Otherwise,
    /// adds the offer to `NeedSelectParts`.
    void SetAllParts(const RecordList<PbProtocol::PassiveSkillsData>& pickUps);

    /// Adds a skill that the player has chosen. If the player already has the skill, raises its level.
    void AddPartInfo(const PartInfo& part);
    /// Removes a skill that was added by `AddPartInfo`. Ignores other skills.
    void RemovePartInfoById(int32_t partId);
    /// Returns the skill's level, or 0 if the player doesn't have the skill.
    int32_t GetOwnedPartLevel(int32_t partId) const;
    int32_t GetOwnedPartsCount() const { return static_cast<int32_t>(OwnedPartsList.size()); }

    const PartsList* GetCurSelectParts() const { return NeedSelectParts.empty() ? nullptr : &NeedSelectParts.front(); }
    int32_t GetCurSelectPartsCount() const { return static_cast<int32_t>(NeedSelectParts.size()); }
    /// Returns whether the player caused the latest offer. Otherwise, it was another player.
    bool IsSelfPickUp() const { return isSelfPickUp; }
    /// Call this when the player has chosen a skill from the first offer in `NeedSelectParts`. Removes this offer.
    void OnSelectParts();
    /// Adds the chosen skill from the first offer, or all skills if `partId` is -1. Then removes the offer.
    void OnSelectPartsClient(int32_t partId);
    /// Removes the offer with this timestamp.
    void RemoveOffer(int64_t timeStamp);

private:
    void AddOffer(PartsList offer);
    /// Adds the skill, and all skills with which it can evolve, to `EvoSkillDic`. Ignores unknown skills.
    void AddEvolutionPairs(int32_t skillId);

    bool _init = false;
    bool isSelfPickUp = false;
    std::set<int32_t> ownedPassiveIdDic;
};

}  // namespace Quillory
