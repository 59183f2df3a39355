/*
 * Builds the AI world's component and system tables from its lists. The id entry stays first,
 * because its index is 0 and AIContextComponent, at 1, follows it.
 */
#include "ecs/world/AIModule.h"

namespace Quillory {

AIConfig::AIConfig() {
    name = "AIModule";
    components = {ID_COMPONENT_ENTRY, AI_COMPONENTS(COMPONENT_ENTRY)};
    systems = {AI_SYSTEMS(SYSTEM_ENTRY)};
    initComponentIndices = {IndexOf<IdComponent>, IndexOf<AIContextComponent>, IndexOf<AILogicComponent>};
    singleComponentIndices = {IndexOf<AIWayPointComponent>, IndexOf<AISwitchComponent>};
}

}  // namespace Quillory
