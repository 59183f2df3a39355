#include "platform/device/Country.h"

#include <cstdlib>
#include <unicode/uloc.h>

#include "core/Settings.h"
#include "engine/application/Application.h"
#include "engine/base/Debug.h"
#include "platform/Service.h"
#include "platform/device/HostApplication.h"

namespace Quillory {

namespace {

constexpr const char* kInvariantRegion = "IVC";
/// The last Android API level that supports only one locale per configuration. Later levels have a list of locales.
constexpr int32_t kLastWithOneLocale = 23;

std::string LocaleOfDevice() {
    if (std::string chosen = Settings::Get("language"); !chosen.empty()) return chosen;
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* locale = std::getenv(name);
        if (locale && *locale) return locale;
    }
    return "C";
}

std::string CountryOfHost() {
    HostApplication& host = Service<HostApplication>();
    const auto resources = HostResult<HostObject>(host.Call(host.CurrentActivity(), "getResources"));
    const auto configuration = HostResult<HostObject>(host.Call(resources, "getConfiguration"));
    const HostValue locale = GetSDKInt() > kLastWithOneLocale
                                 ? host.Call(HostResult<HostObject>(host.Call(configuration, "getLocales")), "get", {0})
                                 : host.Get(configuration, "locale");
    return HostResult<std::string>(host.Call(HostResult<HostObject>(locale), "getISO3Country"));
}

}  // namespace

std::string GetCurrentCountryCode() {
    const std::string country = uloc_getISO3Country(LocaleOfDevice().c_str());
    if (!country.empty()) return country;

    // The locale doesn't contain a country. Only on Android, there is a host application that may know it.
    if (Application::Current().platform != Platform::Android) return kInvariantRegion;
    // The messages say that the host's locale has no country, and that reading it has failed.
    try {
        const std::string hostCountry = CountryOfHost();
        if (!hostCountry.empty()) return hostCountry;
        Debug::LogError("通过activity.getResources().getConfiguration().locale获取国家code为空");
    } catch (const Error& error) {
        Debug::LogError("通过activity.getResources().getConfiguration().locale获取国家code出现异常：{0}", error.what());
    }
    return kInvariantRegion;
}

int32_t GetSDKInt() {
    try {
        return HostResult<int32_t>(Service<HostApplication>().GetStatic("android.os.Build$VERSION", "SDK_INT"));
    } catch (const Error& error) {
        Debug::LogError("获取Build.VERSION.SDK_INT异常：{0}", error.what());
        return 0;
    }
}

}  // namespace Quillory
