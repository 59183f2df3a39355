#pragma once

#include <cstdint>
#include <string>

namespace Quillory {

/// A point in time, as a calendar date and time of day. Throws `Error` outside the years 1 to 9999.
struct CivilTime {
    int year = 1970, month = 1, day = 1, hour = 0, minute = 0, second = 0;

    /// Converts seconds since 1970 to UTC.
    static CivilTime Utc(int64_t seconds);
    /// Converts seconds since 1970 to the device's time zone.
    static CivilTime Local(int64_t seconds);
    /// Returns how many seconds local time is ahead of UTC at the given time.
    static int64_t UtcOffset(int64_t seconds);

    /// Returns the date as "yyyy-MM-dd", or with another separator.
    std::string Date(std::string_view spliter = "-") const;
};

}  // namespace Quillory
