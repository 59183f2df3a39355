#pragma once

#include <cstdint>
#include <vector>

#include "battle/combat/buffs/BuffParams.h"

namespace Quillory {

/// The numbers of a skill, level by level, from the `buff_params` of the buff with its id.
namespace PVE2LocalBuffParamUtils {

// Each fills an empty list, and leaves it empty for a skill without a row. An entry that lacks a field, or has one that
// is no number of its kind, throws `Error`; the levels ahead of it are in the list then.

void InitMainWeaponEvolutionBuffParamsList(int32_t skillId, std::vector<BuffParamsMainWeapon>& list);
void InitBuffParamsList(int32_t skillId, std::vector<BuffParams>& list);
void InitBulletParamsList(int32_t skillId, std::vector<BuffBulletParams>& list);
void InitBulletParamsList2(int32_t skillId, std::vector<BuffBulletParams2>& list);
void InitAutoAimParamsList(int32_t skillId, std::vector<BuffAutoAimParams>& list);

/// The milliseconds between two turns of the buff, alike at every level; 0 without a row.
int32_t ParseBuffTriggerInterval(int32_t buffId);

}  // namespace PVE2LocalBuffParamUtils

}  // namespace Quillory
