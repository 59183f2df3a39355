#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// The device's clock, and date formatting for scripts. Dates are given in seconds since 1970 (UTC) and shown in local
/// time. Dates outside the years 1 to 9999 throw `Error`.
namespace Quillory::Util {

/// Returns the device's time in milliseconds since 1970.
int64_t GetTime();
uint64_t GetTimeSeconds();
/// Returns the local time in milliseconds since the year 1. Only meant for computing differences.
int64_t GetCurSystemTimeInMs();
/// Returns the number of days since 1970. A new day begins at midnight UTC.
int32_t GetCurrentDays();
bool CheckSameDay(int32_t oldDays);

/// Formats month and day as "03-05".
std::string GetDateStrMD(int64_t time);
/// Formats a date as "2024-03-05".
std::string GetDateStrYMD(int64_t time);
/// Formats a date as "2024-03-05". `time` contains the seconds since 1970 as text. Returns an empty string if it isn't
/// a number.
std::string GetDateStrYMDByString(std::string_view time);
/// Formats a date as "2024.03.05". `time` contains the seconds since 1970 as text. Returns an empty string if it isn't
/// a number.
std::string GetDateStrYMDByString1(std::string_view time);
/// Formats a date as "2024.3.5".
std::string GetDateStrYMDByPoint(int64_t time);

std::string GetFormatDate(double time, std::string_view spliter);
std::string GetFormatTimeString(int32_t timeInSeconds);
std::string GetFormatDateString(int32_t timeInSeconds);
/// Formats a duration as minutes, seconds and hundredths: "01:15.50".
std::string GetRecordTimeString(float seconds);

/// Whether `endtime` is more than 365 days after `begintime`.
bool IsLongTimeValid(uint64_t begintime, uint64_t endtime);

}  // namespace Quillory::Util
