#pragma once

#include "engine/gui/Gui.h"

namespace Quillory {

class Component;

/// A second base class for components that draw an immediate-mode GUI: `class Meter : public Component, Overlay {
/// Meter() : Overlay(this) {} ... }`.
class Overlay {
public:
    /// Called once per frame, after `LateUpdate`, while the component is enabled and its object is active.
    virtual void OnOverlay(Gui& gui) = 0;

protected:
    explicit Overlay(Component* owner) { Gui::Add(*owner, *this); }
    ~Overlay() = default;
};

}  // namespace Quillory
