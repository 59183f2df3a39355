#pragma once

#include <memory>

#include "engine/base/Runtime.h"

namespace Quillory {

template <class Interface>
struct ServiceSlot {
    std::shared_ptr<Interface> service = std::make_shared<Interface>();
};

/// The outside service behind an interface. The interface itself is the default: it works offline and sends nothing.
template <class Interface>
Interface& Service() {
    return *Runtime::State<ServiceSlot<Interface>>().service;
}

/// Puts another service in the place of the default, ahead of its first use.
template <class Interface, class Own>
Own& UseService() {
    const auto own = std::make_shared<Own>();
    Runtime::State<ServiceSlot<Interface>>().service = own;
    return *own;
}

}  // namespace Quillory
