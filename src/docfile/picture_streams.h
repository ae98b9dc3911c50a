// Picture entries with their embedded files and the copies that they are drawn from.
#pragma once

#include <string>

#include "docfile/record_upgrades.h"
#include "model/picture_entries.h"
#include "platform/compound_file.h"

namespace fv {

struct Publication;

enum class PictureOwner { Publication, Portfolio };

FileError WriteResourceStorage(Storage& resources, Publication& publication,
                               PictureOwner owner = PictureOwner::Publication);
FileError ReadResourceStorage(const Storage& resources, const SourceFile& source, Publication& publication);

// An entry that already keeps the data of this one; -1 without one.
int FindDuplicateEntry(const PictureTable& table, int index);
std::uint64_t GetEmbeddedFileSize(const Storage& resources, const PictureEntry& entry);

// Whole files into streams and back.
FileError copyFileToStream(const std::string& path, Storage& storage, std::string_view name, std::uint64_t& size);
FileError copyStreamToFile(const Storage& storage, std::string_view name, const std::string& path);

}  // namespace fv
