#pragma once

#include <map>
#include <set>
#include <vector>

#include "ecs/world/GameComponents.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

template <class T>
class RecordList;

/// A passive skill on offer.
struct PartInfo {
    int32_t PartId = 0;
    /// The time stamp that names the offer to the server.
    int64_t timeStamp = 0;
    /// How many levels the offer adds.
    int32_t quality = 0;
};

/// One offer; never empty.
struct PartsList {
    std::vector<PartInfo> parts;
};

struct OwnedPartInfo {
    int32_t PartId = 0;
    int32_t PartLevel = 0;
};

/// The passive skills that the local player has and is offered in the monster mode.
class PartsInfoComponent final : public IComponent {
public:
    /// The offers that wait. The first is the one to choose from.
    std::vector<PartsList> NeedSelectParts;
    std::vector<OwnedPartInfo> OwnedPartsList;
    std::vector<PartInfo> LuckyWheelList;
    /// For each skill: those with which it evolves, in both directions.
    std::map<int32_t, std::vector<int32_t>> EvoSkillDic;

    /// Finds the pairs of the skills that are open up to this level; once.
    void Init(int32_t pveId);

    /// Each of these three replaces its list.
    void SetNeedSelectParts(const PbProtocol::Battle2CChooseSkillNotify& message);
    void SetAllParts(const PbProtocol::Battle2CChooseSkillNotify& message);
    void SetLucyWheelSkills(const PbProtocol::Battle2CChooseSkillNotify& message);
    /// Takes the skills of picked-up items: gives what is chosen, and queues what is open.
    void SetAllParts(const RecordList<PbProtocol::PassiveSkillsData>& pickUps);

    void AddPartInfo(const PartInfo& part);
    /// Removes a skill, but only one that `AddPartInfo` has added.
    void RemovePartInfoById(int32_t partId);
    /// The level of the player's skill; 0 for one that he lacks.
    int32_t GetOwnedPartLevel(int32_t partId) const;
    int32_t GetOwnedPartsCount() const { return static_cast<int32_t>(OwnedPartsList.size()); }

    const PartsList* GetCurSelectParts() const { return NeedSelectParts.empty() ? nullptr : &NeedSelectParts.front(); }
    int32_t GetCurSelectPartsCount() const { return static_cast<int32_t>(NeedSelectParts.size()); }
    bool IsSelfPickUp() const { return isSelfPickUp; }
    /// These three drop an offer: the first, the first after giving that part of it or for -1 all, that of the stamp.
    void OnSelectParts();
    void OnSelectPartsClient(int32_t partId);
    void DropOffer(int64_t timeStamp);

private:
    void AddOffer(PartsList offer);
    void RecordPairs(int32_t skillId);

    bool _init = false;
    bool isSelfPickUp = false;
    std::set<int32_t> ownedPassiveIdDic;
};

}  // namespace Quillory
