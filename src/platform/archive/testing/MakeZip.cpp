#include "platform/archive/testing/MakeZip.h"

#include <archive.h>
#include <archive_entry.h>

namespace Quillory {

std::string MakeZip(const std::vector<ZipEntry>& entries) {
    std::string zip(1 << 20, '\0');
    for (const ZipEntry& entry : entries) zip.resize(zip.size() + entry.bytes.size());
    size_t used = 0;
    archive* writer = archive_write_new();
    archive_write_set_format_zip(writer);
    archive_write_set_options(writer, "hdrcharset=UTF-8");
    archive_write_open_memory(writer, zip.data(), zip.size(), &used);
    for (const ZipEntry& entry : entries) {
        archive_entry* head = archive_entry_new();
        archive_entry_set_pathname_utf8(head, entry.path.c_str());
        archive_entry_set_filetype(head, entry.linkTo.empty() ? AE_IFREG : AE_IFLNK);
        if (!entry.linkTo.empty()) archive_entry_set_symlink(head, entry.linkTo.c_str());
        archive_entry_set_size(head, static_cast<la_int64_t>(entry.bytes.size()));
        archive_entry_set_perm(head, 0644);
        archive_write_header(writer, head);
        archive_write_data(writer, entry.bytes.data(), entry.bytes.size());
        archive_entry_free(head);
    }
    archive_write_free(writer);
    zip.resize(used);
    return zip;
}

}  // namespace Quillory
