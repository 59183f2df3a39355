#include "engine/timeline/TimelineBehaviour.h"

#include <map>

namespace Quillory {

namespace {

std::map<std::string_view, TimelineClipClass::Factory>& TimelineClipClasses() {
    static std::map<std::string_view, TimelineClipClass::Factory> classes;
    return classes;
}

}  // namespace

TimelineClipClass::TimelineClipClass(std::string_view name, Factory make) {
    TimelineClipClasses().emplace(name, make);
}

TimelineClipClass::Factory TimelineClipClass::Find(std::string_view name) {
    const auto found = TimelineClipClasses().find(name);
    return found == TimelineClipClasses().end() ? nullptr : found->second;
}

}  // namespace Quillory
