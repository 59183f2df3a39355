#pragma once

#include <cstdint>
#include <string>

namespace Quillory {

/// A moment as clocks and calendars show it. Moments outside the years 1 to 9999 throw `Error`.
struct CivilTime {
    int year = 1970, month = 1, day = 1, hour = 0, minute = 0, second = 0;

    /// The time in UTC, from seconds since 1970.
    static CivilTime Utc(int64_t seconds);
    /// The time in the time zone of the device, from seconds since 1970.
    static CivilTime Local(int64_t seconds);
    /// How far local time is ahead of UTC at that moment, in seconds.
    static int64_t OffsetOfLocal(int64_t seconds);

    /// The date as "yyyy-MM-dd", or with another sign between.
    std::string Date(std::string_view spliter = "-") const;
};

}  // namespace Quillory
