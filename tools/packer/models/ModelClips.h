#pragma once

#include "ShapeModel.h"
#include "engine/content/Json.h"

namespace Quillory {

class ModelLine;

/// Reads a line that starts a clip or adds to the last one. Returns false if the command has nothing to do with clips.
bool ReadClipLine(ModelLine& line, ShapeModel& model);
/// Returns the clip in the format of an `.anim` file.
Json WriteClip(const ShapeModel::Clip& clip, const ShapeModel& model);

}  // namespace Quillory
