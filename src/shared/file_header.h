// The 64 bytes at the start of every flat file and in the stream "FileInfo" of every compound one: what the file is,
// who wrote it last, and in which version.
#pragma once

#include <cstdint>
#include <string>

#include "platform/files/files.h"
#include "shared/record_layout.h"

namespace fv {

enum class FileKind : std::uint16_t { Publication = 6606, Stylesheet = 8507, Defaults = 8512 };  // Portfolio: 6606
enum class FileState : std::uint16_t { Saved = 4, Autosaved = 20, Fresh = 21, Packed = 22 };  // for the way here

inline constexpr std::uint16_t FileMagic = 6606;
inline constexpr std::uint16_t CurrentFileVersion = 100;
inline constexpr std::uint16_t AutosaveMarker = 666;
inline constexpr std::uint16_t SaveMarker = 999;

struct FileInfoHeader {
  std::uint16_t magic = FileMagic;
  FileKind kind = FileKind::Publication;
  FileState state = FileState::Saved;
  std::uint16_t saveMarker = AutosaveMarker;
  std::uint32_t documentOffset = 0;  // flat files
  std::uint16_t version = CurrentFileVersion;
  std::uint32_t previewOffset = 0;  // flat files
  std::uint32_t previewLength = 0;
  std::uint16_t rewriteCounter = 0;  // saves by the user since the file was last written anew
};

inline constexpr auto fileInfoHeaderLayout = layout<FileInfoHeader>(
    64, field(0, &FileInfoHeader::magic), field(2, &FileInfoHeader::kind), written<std::uint16_t>(4, 64),
    written<std::uint16_t>(6, 22), field(8, &FileInfoHeader::state), written<std::uint16_t>(14, 60),
    written<std::uint16_t>(16, 60), field(20, &FileInfoHeader::saveMarker), field(22, &FileInfoHeader::documentOffset),
    field(26, &FileInfoHeader::version), field(28, &FileInfoHeader::previewOffset),
    field(32, &FileInfoHeader::previewLength), field(36, &FileInfoHeader::rewriteCounter));

// From the start of the file; the position is left behind the header.
bool ReadFileHeader(FileHandle file, FileInfoHeader& header);
// An existing file, read up to behind its header; NoFile when it has none.
FileHandle OpenFileByKind(const std::string& path, FileAccess access, FileInfoHeader& header);
void CloseHeaderFile(FileHandle file);

}  // namespace fv
