/*
 * Reads the device's clock and turns seconds into dates, day numbers and durations. The other
 * functions that need the current time get it from `GetTime`, in milliseconds, and divide by 1000
 * where they need seconds. Dates go through `CivilTime::Local`, while some formats are left to
 * `StringUtility`.
 */
#include "core/util/TimeFunctions.h"

#include "core/strings/CivilTime.h"
#include "core/strings/ParseNumber.h"
#include "core/strings/StringUtility.h"
#include "engine/base/Clock.h"
#include "engine/base/Format.h"
#include "engine/math/Numbers.h"

namespace Quillory {

namespace {

constexpr int64_t kSecondsPerDay = 86'400;

std::string DateOfText(std::string_view time, std::string_view spliter) {
    const auto seconds = ParseInteger<int64_t>(time);
    return seconds ? CivilTime::Local(*seconds).Date(spliter) : std::string();
}

}  // namespace

int64_t Util::GetTime() {
    return Clock::Current().Wall();
}

uint64_t Util::GetTimeSeconds() {
    return GetTime() / 1000;
}

int64_t Util::GetCurSystemTimeInMs() {
    constexpr int64_t kFrom1To1970 = 62'135'596'800;
    // The constant and the UTC offset are both in seconds, so they are added first and then scaled
    // to milliseconds.
    return GetTime() + 1000 * (kFrom1To1970 + CivilTime::UtcOffset(GetTime() / 1000));
}

int32_t Util::GetCurrentDays() {
    // Both divisions round down: 86,399,999 ms is still day 0, and 86,400,000 ms is day 1.
    return static_cast<int32_t>(GetTime() / 1000 / kSecondsPerDay);
}

bool Util::CheckSameDay(int32_t oldDays) {
    return oldDays == GetCurrentDays();
}

std::string Util::GetDateStrMD(int64_t time) {
    const CivilTime date = CivilTime::Local(time);
    return Format("{0:D2}-{1:D2}", date.month, date.day);
}

std::string Util::GetDateStrYMD(int64_t time) {
    return CivilTime::Local(time).Date();
}

std::string Util::GetDateStrYMDByString(std::string_view time) {
    return DateOfText(time, "-");
}

std::string Util::GetDateStrYMDByString1(std::string_view time) {
    return DateOfText(time, ".");
}

std::string Util::GetDateStrYMDByPoint(int64_t time) {
    const CivilTime date = CivilTime::Local(time);
    return Format("{0}.{1}.{2}", date.year, date.month, date.day);
}

std::string Util::GetFormatDate(double time, std::string_view spliter) {
    return StringUtility::GetFormatDate(time, spliter);
}

std::string Util::GetFormatTimeString(int32_t timeInSeconds) {
    return StringUtility::GetFormatTimeString(timeInSeconds);
}

std::string Util::GetFormatDateString(int32_t timeInSeconds) {
    return StringUtility::GetFormatDate(timeInSeconds);
}

// Further digits are cut off, not rounded: 0.999 is shown as "00:00.99".
std::string Util::GetRecordTimeString(float seconds) {
    // As a float, 0.29 is slightly too small. Multiplying in single precision rounds it up again, but isn't precise
    // enough for times of a minute or more.
    const int64_t hundredths =
        seconds < 60 ? ToLong(seconds * 10'000'000.0f) / 100'000 : ToLong(std::round(seconds * 1000.0)) / 10;
    // For 75.5 seconds, `hundredths` is 7550: 7550 / 6000 = 1 minute, 75 % 60 = 15 seconds and 50
    // hundredths. Minutes aren't carried into hours, so an hour is "60:00.00".
    return Format("{0:D2}:{1:D2}.{2:D2}", hundredths / 6000, hundredths / 100 % 60, hundredths % 100);
}

bool Util::IsLongTimeValid(uint64_t begintime, uint64_t endtime) {
    // The first comparison keeps the unsigned subtraction from wrapping to a huge number when
    // `endtime` is earlier. Exactly 365 days, 31,536,000 seconds, isn't enough.
    return endtime > begintime && endtime - begintime > 365 * kSecondsPerDay;
}

}  // namespace Quillory
