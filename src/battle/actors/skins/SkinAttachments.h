#pragma once

#include <span>

#include "protocol/messages/Forward.h"

namespace Quillory {

class SceneObject;

/// Hangs pooled objects on a character. The battle's scene info gives them back; without one nothing happens.
namespace SkinAttachments {

using Rows = std::span<const PbProtocol::SkinInfosData* const>;

/// Hangs what the rows name on its bones. That of a friend may have a material of its own.
void CreateAdditionalSkin(Rows skinDatas, SceneObject& root, bool isFriend);
/// Hangs on the effects of the suits that the rows complete.
void CreateSuitSkinGfx(SceneObject& root, Rows skinDatas);

}  // namespace SkinAttachments

}  // namespace Quillory
