#pragma once

#include <cstdint>
#include <string>
#include <string_view>

/// The device's clock, and dates as scripts show them. Dates count seconds since 1970, UTC, and are shown in local
/// time; one outside the years 1 to 9999 throws `Error`.
namespace Quillory::Util {

/// Milliseconds since 1970.
int64_t GetTime();
uint64_t GetTimeSeconds();
/// Milliseconds of the local clock since the year 1; only differences mean something.
int64_t GetCurSystemTimeInMs();
/// Days since 1970; a new one begins at midnight UTC.
int32_t GetCurrentDays();
bool CheckSameDay(int32_t oldDays);

/// "03-05"
std::string GetDateStrMD(int64_t time);
/// "2024-03-05"
std::string GetDateStrYMD(int64_t time);
/// The same for a time as text; empty for what is no number.
std::string GetDateStrYMDByString(std::string_view time);
/// "2024.03.05"
std::string GetDateStrYMDByString1(std::string_view time);
/// "2024.3.5"
std::string GetDateStrYMDByPoint(int64_t time);

std::string GetFormatDate(double time, std::string_view spliter);
std::string GetFormatTimeString(int32_t timeInSeconds);
std::string GetFormatDateString(int32_t timeInSeconds);
/// Minutes, seconds and hundredths: "01:15.50".
std::string GetRecordTimeString(float seconds);

/// Whether the end lies more than 365 days after the beginning.
bool IsLongTimeValid(uint64_t begintime, uint64_t endtime);

}  // namespace Quillory::Util
