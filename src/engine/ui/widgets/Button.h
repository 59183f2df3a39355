#pragma once

#include "engine/ui/widgets/Selectable.h"

namespace Quillory {

/// Raises `onClick` when the player clicks it.
class Button : public Selectable, public IPointerClickHandler {
public:
    UIEvent<> onClick;

    void OnPointerClick(PointerEventData& data) override;

    FIELDS_AND_BASE(Button, Selectable, onClick)
};

}  // namespace Quillory
