#pragma once

namespace Quillory {

/// Returns whether this is the thread that started the program, which also runs the game.
bool OnMainThread();

}  // namespace Quillory
