#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// The device's clock, and dates as scripts show them. Dates count seconds since 1970, UTC, and are shown in local
/// time; one outside the years 1 to 9999 throws `Error`.
namespace Quillory::Util {

/// The time of the device in milliseconds since 1970.
int64_t GetTime();
uint64_t GetTimeSeconds();
/// The local time in milliseconds since the year 1; only differences mean something.
int64_t GetCurSystemTimeInMs();
/// Today as days since 1970; a new one begins at midnight UTC.
int32_t GetCurrentDays();
bool CheckSameDay(int32_t oldDays);

/// Month and day of a date: "03-05".
std::string GetDateStrMD(int64_t time);
/// A date as "2024-03-05".
std::string GetDateStrYMD(int64_t time);
/// A date, given as text, as "2024-03-05"; empty for what is no number.
std::string GetDateStrYMDByString(std::string_view time);
/// A date, given as text, as "2024.03.05".
std::string GetDateStrYMDByString1(std::string_view time);
/// A date as "2024.3.5".
std::string GetDateStrYMDByPoint(int64_t time);

std::string GetFormatDate(double time, std::string_view spliter);
std::string GetFormatTimeString(int32_t timeInSeconds);
std::string GetFormatDateString(int32_t timeInSeconds);
/// A duration in minutes, seconds and hundredths: "01:15.50".
std::string GetRecordTimeString(float seconds);

/// Whether the end lies more than 365 days after the beginning.
bool IsLongTimeValid(uint64_t begintime, uint64_t endtime);

}  // namespace Quillory::Util
