#pragma once

#include <cstdint>
#include <string>

namespace Quillory {

/// Fills a text with one to five values, separated by "|"; more leave it as it is.
std::string FillSkillDesc(const std::string& text, const std::string& entry);
/// A passive skill's description, filled with the numbers that its first buff has at that level. Empty without a row.
std::string GetSkillDesc(int32_t skillId, int32_t level);

/// The parameters of the skill's action. Levels above its list get the last entry, those below 1 nothing.
std::string GetSkillParams(int32_t skillId, int32_t skillLevel);
int32_t GetSkillDurationTimme(int32_t skillId, int32_t skillLevel);

}  // namespace Quillory
