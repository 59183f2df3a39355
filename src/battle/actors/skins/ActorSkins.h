#pragma once

#include <span>
#include <string>
#include <vector>

#include "protocol/messages/Forward.h"

namespace Quillory {

// The skins that an actor wears. IDs without a table row are skipped.

/// Table rows, owned by the tables. If two skins cover the same body part, the later one is worn.
using SkinList = std::vector<const PbProtocol::SkinInfosData*>;

/// Appends the actor's default skins and `sourceSkinData`, then removes skins that are covered by later ones.
void GetFinalSkinData(SkinList& targetSkinData, std::span<const int32_t> sourceSkinData,
                      const PbProtocol::ActorInfosData& actorInfosData, bool isAddHeadDecoration);

void AddDefaultSkin(SkinList& skins, std::span<const int32_t> defaultSkinData);
/// Appends the skins. A skin named in another skin's `binds_parts` is appended before that skin.
void AddSourceSkinAndBindSkin(SkinList& skins, std::span<const int32_t> sourceSkinData);
void ExcludeConflictSkin(SkinList& skins);
/// Adds the avatar's default head decoration, unless `skins` already contains a head decoration.
void AddHeadDecoration(SkinList& skins, const std::string& avatarId);

}  // namespace Quillory
