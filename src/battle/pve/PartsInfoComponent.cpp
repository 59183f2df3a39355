#include "battle/pve/PartsInfoComponent.h"

#include "battle/ActorHelpers.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "core/strings/ParseNumber.h"
#include "core/strings/StringFunctions.h"
#include "engine/math/Numbers.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/messages/TablesQToW.h"
#include "protocol/profile/TableValues.h"

namespace Quillory {

namespace {

/// Kind of an evolution in the column `surviorSkillId`: the partner is the skill of the player's weapon.
constexpr int32_t kPairWithWeapon = 5;

std::vector<PartInfo> PartsOfMessage(const PbProtocol::Battle2CChooseSkillNotify& message) {
    std::vector<PartInfo> parts;
    for (const auto& skill : message.skills) parts.push_back({skill.skillId, message.timeStamp, skill.level});
    return parts;
}

int64_t StampOfOffer(const PartsList& offer) {
    return offer.parts.front().timeStamp;
}

int32_t EvolutionSkillOf(const InitialWeaponComponent& weapon) {
    const auto* skin = Tables().GetWeaponSkinDataByID(weapon.GetSkinId());
    const auto* row = skin ? Tables().GetPVE2WeaponInfosDataByID(skin->weaponDataId) : nullptr;
    return row ? row->passiveskill_for_evo_id : 0;
}

}  // namespace

void PartsInfoComponent::Init(int32_t pveId) {
    if (_init) return;
    _init = true;

    // The skills that every player has from the start.
    for (const char* name : {"pve_default_skill_weapon", "pve_default_skill_item"}) {
        const auto* row = Tables().GetPVE2GameConfigDataByName(name);
        if (!row) continue;
        // An invalid ID becomes 0, which is ignored because no skill has it.
        for (const std::string_view id : SplitFields(row->valueStr, ','))
            AddEvolutionPairs(ParseInteger<int32_t>(id).value_or(0));
    }
    // The skills that are unlocked by reaching the levels up to this one.
    for (const auto& level : Tables().GetPveInfoInfos()) {
        if (level.tblId < 1 || level.tblId > pveId) continue;
        for (const int32_t skillId : ValuesOf(level.pve_unlock_skill_array)) AddEvolutionPairs(skillId);
    }
}

/// The column `surviorSkillId` lists the skill's evolutions, for example "3|2001|3001,5|0|3002". The parts of an entry
/// are its kind, the ID of the skill that it needs as a partner, and the ID of the resulting skill, which isn't needed
/// here. If the kind is 5 (`kPairWithWeapon`), the partner is the skill of the player's weapon instead.
void PartsInfoComponent::AddEvolutionPairs(int32_t skillId) {
    const auto* row = Tables().GetPassiveSkillInfosDataByID(skillId);
    if (!row) return;
    const auto addPair = [this](int32_t first, int32_t second) {
        if (std::ranges::count(EvoSkillDic[first], second) == 0) EvoSkillDic[first].push_back(second);
    };
    for (const std::string_view entry : SplitFields(row->surviorSkillId, ',')) {
        const auto fields = SplitFields(entry, '|');
        const auto kind = fields.size() == 3 ? ParseInteger<int32_t>(fields[0]) : std::nullopt;
        if (!kind) continue;

        int32_t partner = 0;
        if (kind == kPairWithWeapon) {
            const auto* weapon = GetEntity()->initialWeaponComponent();
            if (!weapon) return;
            partner = EvolutionSkillOf(*weapon);
        } else {
            partner = ParseInteger<int32_t>(fields[1]).value_or(0);
        }
        if (partner == 0) continue;
        // List the pair under both skills.
        addPair(partner, skillId);
        addPair(skillId, partner);
    }
}

void PartsInfoComponent::SetNeedSelectParts(const PbProtocol::Battle2CChooseSkillNotify& message) {
    isSelfPickUp = message.actorIndex == ActorIndex(*GetEntity());
    NeedSelectParts.clear();
    AddOffer({PartsOfMessage(message)});
}

void PartsInfoComponent::SetAllParts(const PbProtocol::Battle2CChooseSkillNotify& message) {
    isSelfPickUp = message.actorIndex == ActorIndex(*GetEntity());
    OwnedPartsList.clear();
    for (const auto& skill : message.skills) OwnedPartsList.push_back({skill.skillId, skill.level});
}

void PartsInfoComponent::SetLucyWheelSkills(const PbProtocol::Battle2CChooseSkillNotify& message) {
    LuckyWheelList = PartsOfMessage(message);
}

void PartsInfoComponent::SetAllParts(const RecordList<PbProtocol::PassiveSkillsData>& pickUps) {
    for (const auto& pickUp : pickUps) {
        const auto* item = Tables().GetPickUpItemInfosDataByID(pickUp.actorTblId);
        if (!item) continue;
        const bool hasChosenSkill = pickUp.choosePassiveSkillId != 0;
        if (hasChosenSkill) {
            AddPartInfo({pickUp.choosePassiveSkillId, pickUp.timeStamp, item->sceneitem_Level});
            continue;
        }
        PartsList offer;
        for (const int32_t id : pickUp.passiveSkillIds)
            offer.parts.push_back({id, pickUp.timeStamp, item->sceneitem_Level});
        // Describes the latest offer. Another player may have picked up the item.
        isSelfPickUp = pickUp.srcIndex == ActorIndex(*GetEntity());
        AddOffer(std::move(offer));
    }
    std::ranges::stable_sort(NeedSelectParts, {}, StampOfOffer);
}

void PartsInfoComponent::AddOffer(PartsList offer) {
    if (offer.parts.empty()) return;
    RemoveOffer(StampOfOffer(offer));
    NeedSelectParts.push_back(std::move(offer));
}

void PartsInfoComponent::RemoveOffer(int64_t timeStamp) {
    std::erase_if(NeedSelectParts, [&](const PartsList& offer) { return StampOfOffer(offer) == timeStamp; });
}

void PartsInfoComponent::AddPartInfo(const PartInfo& part) {
    const auto* row = Tables().GetPassiveSkillInfosDataByID(part.PartId);
    if (!row) return;
    // The sum of two `int32_t` could overflow. `ToInt` limits it instead.
    const auto addQuality = [&](int32_t level) { return ToInt(static_cast<double>(level) + part.quality); };

    const auto owned = std::ranges::find(OwnedPartsList, part.PartId, &OwnedPartInfo::PartId);
    if (owned != OwnedPartsList.end()) {
        owned->PartLevel = std::min(row->skillMaxLevel, addQuality(owned->PartLevel));
        // Once a skill that can evolve has its maximum level, it is listed again each time that it is chosen, at its
        // initial level. Only the first entry counts as the skill's level (see `GetOwnedPartLevel`).
        const bool canEvolve = !row->surviorSkillId.empty();
        if (owned->PartLevel != row->skillMaxLevel || !canEvolve) return;
    }
    // `quality` is the number of levels that the chosen item adds.
    OwnedPartsList.push_back({part.PartId, addQuality(row->initial_level)});
    ownedPassiveIdDic.insert(part.PartId);
}

void PartsInfoComponent::RemovePartInfoById(int32_t partId) {
    const auto owned = std::ranges::find(OwnedPartsList, partId, &OwnedPartInfo::PartId);
    if (ownedPassiveIdDic.erase(partId) > 0 && owned != OwnedPartsList.end()) OwnedPartsList.erase(owned);
}

int32_t PartsInfoComponent::GetOwnedPartLevel(int32_t partId) const {
    const auto owned = std::ranges::find(OwnedPartsList, partId, &OwnedPartInfo::PartId);
    return owned == OwnedPartsList.end() ? 0 : owned->PartLevel;
}

void PartsInfoComponent::OnSelectParts() {
    if (!NeedSelectParts.empty()) NeedSelectParts.erase(NeedSelectParts.begin());
}

void PartsInfoComponent::OnSelectPartsClient(int32_t partId) {
    if (NeedSelectParts.empty()) return;
    for (const PartInfo& part : NeedSelectParts.front().parts) {
        if (partId == -1 || partId == part.PartId) AddPartInfo(part);
        if (partId == part.PartId) break;
    }
    OnSelectParts();
}

REGISTER_ENTITY_COMPONENT(PartsInfoComponent)

}  // namespace Quillory
