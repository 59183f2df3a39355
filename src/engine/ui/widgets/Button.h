#pragma once

#include "engine/ui/widgets/Selectable.h"

namespace Quillory {

/// Raises its event when a pointer goes down and up on it.
class Button : public Selectable, public IPointerClickHandler {
public:
    UIEvent<> onClick;

    void OnPointerClick(PointerEventData& data) override;

    FIELDS_AND_BASE(Button, Selectable, onClick)
};

}  // namespace Quillory
