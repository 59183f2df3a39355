#include "engine/files/Resources.h"

#include "engine/files/Files.h"
#include "engine/files/Folders.h"

namespace Quillory {

std::optional<std::string> Resources::Text(const std::string& name) {
    return Files::Read(Folders::ApplicationData() + "/Resources/" + name + ".txt");
}

}  // namespace Quillory
