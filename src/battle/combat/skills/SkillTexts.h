#pragma once

#include <cstdint>
#include <string>

namespace Quillory {

/// Fills the placeholders in `text` with the values in `entry`, which are separated by "|". Returns `text` unchanged if
/// there are more than five.
std::string FillSkillDesc(const std::string& text, const std::string& entry);
/// Returns the description of a passive skill, filled with the parameters that its first buff has at this level. Empty
/// if the skill doesn't exist.
std::string GetSkillDesc(int32_t skillId, int32_t level);

/// Returns the skill's parameters for this level from its action. If the level is too high, uses the last entry. Empty
/// if the level is below 1.
std::string GetSkillParams(int32_t skillId, int32_t skillLevel);
/// Returns the skill's duration for this level from its action, in milliseconds. If the level is too high, uses the
/// last entry. 0 if the level is below 1.
int32_t GetSkillDurationTimme(int32_t skillId, int32_t skillLevel);

}  // namespace Quillory
