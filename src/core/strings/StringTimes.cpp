/*
 * Formats durations and dates given in seconds. Durations are split by division, whereas dates
 * pass through CivilTime, which supplies the fields in local time or UTC. Fractions of a date are
 * rounded down before the conversion.
 */
#include "core/strings/CivilTime.h"
#include "core/strings/StringUtility.h"
#include "engine/base/Format.h"
#include "engine/math/Numbers.h"

namespace Quillory {

std::string StringUtility::GetFormatTime(float time, std::string_view spliter) {
    // Rounds to milliseconds before it cuts off the fraction, so 59.9996 becomes 60000 ms and
    // shows as one minute, while 59.9 stays at 59 seconds.
    const int64_t seconds = ToLong(std::round(time * 1000.0)) / 1000;
    return Format("{0:D2}{3}{1:D2}{3}{2:D2}", seconds / 3600 % 24, seconds / 60 % 60, seconds % 60, spliter);
}

std::string StringUtility::GetCloseFormatTime(float time) {
    return GetFormatTime(time, ":");
}

std::string StringUtility::GetFormatTimeString(int32_t timeInSeconds) {
    return Format("{0:D2}:{1:D2}:{2:D2}", timeInSeconds / 3600, timeInSeconds % 3600 / 60, timeInSeconds % 60);
}

std::string StringUtility::GetFormatDate(double time, std::string_view spliter) {
    // Rounding down also holds before 1970: -0.5 becomes -1, which is still in the earlier second.
    return CivilTime::Local(ToLong(std::floor(time))).Date(spliter);
}

static std::string DateAndTime(const CivilTime& time) {
    return Format("{0} {1:D2}:{2:D2}:{3}", time.Date(), time.hour, time.minute, time.second);
}

std::string StringUtility::GetFormatDate(int32_t time) {
    return DateAndTime(CivilTime::Local(time));
}

std::string StringUtility::GetFormatDateUTC(int32_t time) {
    return DateAndTime(CivilTime::Utc(time));
}

std::string StringUtility::GetFormatDateWithTime(double time, std::string_view spliter) {
    const CivilTime moment = CivilTime::Local(ToLong(std::floor(time)));
    return Format("{0}   {1:D2} : {2:D2}", moment.Date(spliter), moment.hour, moment.minute);
}

std::string StringUtility::GetFormatDayNum(uint64_t time) {
    return std::to_string(time / 86400);
}

}  // namespace Quillory
