#include "core/strings/CivilTime.h"

#include <ctime>

#include "engine/base/Error.h"
#include "engine/base/Format.h"

namespace Quillory {

namespace {

/// Calls `gmtime_r` or `localtime_r`. Throws `Error` if the result isn't in the years 1 to 9999.
tm Convert(int64_t seconds, tm* (*convert)(const time_t*, tm*)) {
    // The first and the last second of these years in UTC.
    constexpr int64_t kFirst = -62'135'596'800, kLast = 253'402'300'799;
    const time_t moment = seconds;
    tm parts{};
    bool isValid = seconds >= kFirst && seconds <= kLast && convert(&moment, &parts);
    // The local time may still be in another year.
    const int year = parts.tm_year + 1900;
    isValid = isValid && year >= 1 && year <= 9999;
    if (!isValid) throw Error(Format("Time outside the years 1 to 9999: {0} s", seconds));
    return parts;
}

CivilTime FromParts(const tm& parts) {
    return {parts.tm_year + 1900, parts.tm_mon + 1, parts.tm_mday, parts.tm_hour, parts.tm_min, parts.tm_sec};
}

}  // namespace

CivilTime CivilTime::Utc(int64_t seconds) {
    return FromParts(Convert(seconds, gmtime_r));
}

CivilTime CivilTime::Local(int64_t seconds) {
    return FromParts(Convert(seconds, localtime_r));
}

int64_t CivilTime::UtcOffset(int64_t seconds) {
    return Convert(seconds, localtime_r).tm_gmtoff;
}

std::string CivilTime::Date(std::string_view spliter) const {
    return Format("{0:D4}{3}{1:D2}{3}{2:D2}", year, month, day, spliter);
}

}  // namespace Quillory
