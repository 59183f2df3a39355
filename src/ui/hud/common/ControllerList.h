#pragma once

#include <array>
#include <memory>
#include <vector>

#include "ui/hud/common/UIController.h"

namespace Quillory {

/// A window's controllers. For each `Step`, they are called in the order in which they were added.
class ControllerList {
public:
    /// The occasions on which a window calls its controllers. `kShow` stands for both showing and hiding. All
    /// controllers are closed before the first one is destroyed.
    enum Step { kShow, kUpdate, kClose, kDestroy };

    void Add(std::unique_ptr<HostedController> controller);
    /// Excludes a controller from the given steps. Returns the controller.
    template <class Controller>
    Controller& Exclude(Controller& controller, std::initializer_list<Step> steps) {
        for (const Step step : steps) std::erase(mOrder[step], &controller);
        return controller;
    }
    /// Changes the order of the calls for the given `Step`: `controller` is called right after `other`.
    void MoveAfter(Step step, HostedController& controller, const HostedController& other);

    void Show() const;
    void Update() const;
    /// Calls `UpdateMarkers` for all controllers, except those excluded from `kUpdate`.
    void PlaceMarkers() const;
    void Hide() const;
    void Close() const;

private:
    /// Owns the controllers. `Close` doesn't delete them, because the call may come from one of them.
    std::vector<std::unique_ptr<HostedController>> mAll;
    /// For each `Step`, the controllers to call, in order.
    std::array<std::vector<HostedController*>, 4> mOrder;
};

}  // namespace Quillory
