#pragma once

#include "ui/framework/states/TagState.h"

namespace Quillory {

/// The looks of a widget, by number.
class TagStateOperation final : public Component {
public:
    /// A note for the author.
    int32_t stateCount = 0;
    /// The looks; where a template names none, those on its own object.
    std::vector<Ref<TagState>> tagStates;

    FIELDS(TagStateOperation, stateCount, tagStates)

    /// Shows the look of a number; a number without a look does nothing.
    void SetState(int stateIndex);

protected:
    void Awake() override { FindLooks(); }

private:
    friend class TMPTextProxy;

    const std::vector<Ref<TagState>>& FindLooks();
};

}  // namespace Quillory
