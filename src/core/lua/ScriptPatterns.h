#pragma once

struct lua_State;

namespace Quillory {

/// Gives the library `string` its `find`, `match`, `gmatch` and `gsub`. The interpreter's own cannot be interrupted,
/// and a pattern of a few dozen letters keeps them busy for years.
void OpenPatterns(lua_State* lua);

}  // namespace Quillory
