#pragma once

#include <cstdint>
#include <string>

namespace Quillory {

/// A moment as clocks and calendars show it. Moments outside the years 1 to 9999 throw `Error`.
struct CivilTime {
    int year = 1970, month = 1, day = 1, hour = 0, minute = 0, second = 0;

    /// From seconds since 1970, UTC.
    static CivilTime Utc(int64_t seconds);
    /// In the time zone of the device.
    static CivilTime Local(int64_t seconds);
    /// How far local time is ahead of UTC at that moment, in seconds.
    static int64_t OffsetOfLocal(int64_t seconds);

    /// "yyyy-MM-dd" with another sign between.
    std::string Date(std::string_view spliter = "-") const;
};

}  // namespace Quillory
