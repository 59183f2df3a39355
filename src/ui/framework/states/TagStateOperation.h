#pragma once

#include "ui/framework/states/TagState.h"

namespace Quillory {

/// Switches a widget between its looks, which are numbered from 0.
class TagStateOperation final : public Component {
public:
    /// Not used by the code: a note for the template's author.
    int32_t stateCount = 0;
    /// The looks of the widget. If the template lists none, those on the same object are used.
    std::vector<Ref<TagState>> tagStates;

    FIELDS(TagStateOperation, stateCount, tagStates)

    /// Shows the look with this number. Does nothing if there is none.
    void SetState(int stateIndex);

protected:
    void Awake() override { FindTagStates(); }

private:
    friend class TMPTextProxy;

    const std::vector<Ref<TagState>>& FindTagStates();
};

}  // namespace Quillory
