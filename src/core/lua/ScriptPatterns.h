#pragma once

struct lua_State;

namespace Quillory {

/// Replaces `find`, `match`, `gmatch` and `gsub` in the `string` library. The interpreter's own versions can't be
/// interrupted, and a pattern of a few dozen letters could keep them busy for years.
void OpenPatterns(lua_State* lua);

}  // namespace Quillory
