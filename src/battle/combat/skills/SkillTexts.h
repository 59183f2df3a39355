#pragma once

#include <cstdint>
#include <string>

namespace Quillory {

/// Fills the placeholders in `text` with the values in `entry`, which are separated by "|". Returns `text` unchanged if
/// `entry` has more than five values.
std::string FillSkillDesc(const std::string& text, const std::string& entry);
/// Returns a passive skill's description, filled with the parameters of the skill's first buff at this level. Empty if
/// the skill doesn't exist.
std::string GetSkillDesc(int32_t skillId, int32_t level);

/// Returns the parameters of the skill's action at this level. Levels above the maximum use the last entry. Empty if
/// the level is below 1.
std::string GetSkillParams(int32_t skillId, int32_t skillLevel);
/// Returns the duration of the skill's action at this level, in milliseconds. Levels above the maximum use the last
/// entry. 0 if the level is below 1.
int32_t GetSkillDurationTimme(int32_t skillId, int32_t skillLevel);

}  // namespace Quillory
