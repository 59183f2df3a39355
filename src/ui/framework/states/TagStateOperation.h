#pragma once

#include "ui/framework/states/TagState.h"

namespace Quillory {

/// Switches the appearance of a widget between states, which are numbered from 0.
class TagStateOperation final : public Component {
public:
    /// Unused; a note for the template's author.
    int32_t stateCount = 0;
    /// The widget's states. If the template lists none, uses the `TagState` components on this object.
    std::vector<Ref<TagState>> tagStates;

    FIELDS(TagStateOperation, stateCount, tagStates)

    /// Switches to the state with this number. Does nothing if there is none.
    void SetState(int stateIndex);

protected:
    void Awake() override { FindTagStates(); }

private:
    friend class TMPTextProxy;

    const std::vector<Ref<TagState>>& FindTagStates();
};

}  // namespace Quillory
