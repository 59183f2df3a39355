#pragma once

namespace Quillory {

/// Whether the caller runs on the thread that runs the game, which is the one that started the program.
bool OnMainThread();

}  // namespace Quillory
