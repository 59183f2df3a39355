#pragma once

#include <memory>

#include "engine/base/Runtime.h"

namespace Quillory {

template <class Interface>
struct ServiceSlot {
    std::shared_ptr<Interface> service = std::make_shared<Interface>();
};

/// Returns the implementation of an external service. By default, that is the interface class itself, which works
/// offline. Only `PingService` sends anything by default.
template <class Interface>
Interface& Service() {
    return *Runtime::State<ServiceSlot<Interface>>().service;
}

/// Replaces the default service with a new object of the class `Implementation`, and returns it. Must be called before
/// the service is first used.
template <class Interface, class Implementation>
Implementation& UseService() {
    const auto service = std::make_shared<Implementation>();
    Runtime::State<ServiceSlot<Interface>>().service = service;
    return *service;
}

}  // namespace Quillory
