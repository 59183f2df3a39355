#include "engine/content/Resources.h"

#include "engine/content/ObjectTemplate.h"
#include "engine/files/Files.h"
#include "engine/files/Folders.h"

namespace Quillory {

std::optional<std::string> Resources::Text(const std::string& name) {
    return Files::Read(Folders::ApplicationData() + "/Resources/" + name + ".txt");
}

std::shared_ptr<const ObjectTemplate> Resources::LoadTemplate(const std::string& name) {
    const auto text = Text(name);
    return text ? ObjectTemplate::Parse(*text, "Resources/" + name) : nullptr;
}

}  // namespace Quillory
