#include "shared/file_header.h"

#include <array>

#include "shared/error_codes.h"
#include "shared/error_reporter.h"
#include "shared/file_io.h"

namespace fv {

bool ReadFileHeader(FileHandle file, FileInfoHeader& header) {
  std::array<std::uint8_t, 64> bytes;
  return SeekFile(file, 0, SeekFrom::Start) && ReadFileBlock(bytes, file) && fileInfoHeaderLayout.read(bytes, header);
}

bool WriteFileHeader(FileHandle file, const FileInfoHeader& header) {
  return SeekFile(file, 0, SeekFrom::Start) && WriteFileBlock(fileInfoHeaderLayout.image(header), file);
}

bool IsFileHeaderOf(FileHandle file, FileKind kind, FileInfoHeader& header) {
  header = {};
  if (file != NoFile && !ReadFileHeader(file, header)) return false;
  return header.magic == FileMagic && header.kind == kind;
}

FileHandle OpenFileByKind(const std::string& path, FileAccess access, FileInfoHeader& header) {
  FileHandle file = OpenExistingFile(path, access);
  if (file != NoFile && !ReadFileHeader(file, header)) closeFile(file);
  return file;
}

void CloseHeaderFile(FileHandle file) {
  if (file == NoFile) {
    ReportInternalError(ErrorCode::CloseHeaderFile19998);
  } else {
    CloseFile(file);
  }
}

}  // namespace fv
