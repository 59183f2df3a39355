#include "ui/framework/states/TagStateOperation.h"

#include "core/lua/binding/ScriptExport.h"
#include "engine/scene/ComponentClass.h"

namespace Quillory {

const std::vector<Ref<TagState>>& TagStateOperation::FindTagStates() {
    if (!tagStates.empty()) return tagStates;
    for (TagState* state : Object().GetComponents<TagState>()) tagStates.emplace_back(state);
    return tagStates;
}

void TagStateOperation::SetState(int stateIndex) {
    if (size_t(stateIndex) < FindTagStates().size() && tagStates[stateIndex]) tagStates[stateIndex]->SetState();
}

REGISTER_COMPONENT(TagStateOperation)

SCRIPT_CLASS(TagStateOperation) {
    exports.Function<&TagStateOperation::SetState>();
    exports.Property<&TagStateOperation::stateCount>();
    exports.Property<&TagStateOperation::tagStates>();
}

}  // namespace Quillory
