#pragma once

#include <cstdint>
#include <vector>

#include "battle/combat/buffs/BuffParams.h"

namespace Quillory {

/// Reads a skill's parameters for each level from the `buff_params` of the buff with the same ID.
namespace PVE2LocalBuffParamUtils {

// The next functions fill the list, unless it already has elements. If there is no buff with the skill's ID, the list
// stays empty. If a field is missing or invalid, they throw `Error`; the list then contains only the levels before the
// invalid one.

void InitMainWeaponEvolutionBuffParamsList(int32_t skillId, std::vector<BuffParamsMainWeapon>& list);
void InitBuffParamsList(int32_t skillId, std::vector<BuffParams>& list);
void InitBulletParamsList(int32_t skillId, std::vector<BuffBulletParams>& list);
void InitBulletParamsList2(int32_t skillId, std::vector<BuffBulletParams2>& list);
void InitAutoAimParamsList(int32_t skillId, std::vector<BuffAutoAimParams>& list);

/// Returns the interval between the buff's effects in milliseconds, which is the same at all levels. 0 if there is no
/// buff with this ID.
int32_t ParseBuffTriggerInterval(int32_t buffId);

}  // namespace PVE2LocalBuffParamUtils

}  // namespace Quillory
