#pragma once

#include "ui/framework/states/TagState.h"

namespace Quillory {

/// Switches the appearance of a widget between states, which are numbered from 0.
class TagStateOperation final : public Component {
public:
    /// The game ignores this number. It is a note for designers.
    int32_t stateCount = 0;
    /// The widget's states. If this list is empty, the `TagState` components on this object are used.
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
