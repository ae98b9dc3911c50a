// What file managers show of a publication: title, author, times, number of pages and a preview.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "platform/desktop/locale_formats.h"
#include "platform/files/compound_file.h"

namespace fv {

struct Publication;

struct SummaryFields {
  enum : std::uint32_t {
    Title = 0x01,
    Subject = 0x02,
    Author = 0x04,
    Keywords = 0x08,
    Comments = 0x10,
    Template = 0x20,
    Application = 0x40,
    Revision = 0x80,
    LastPrinted = 0x100,
    Created = 0x200,
    LastSaved = 0x400,
    PageCount = 0x800,
    Preview = 0x1000,
    LastAuthor = 0x2000,
    ResetRevision = 0x4000,  // only when writing
    Fresh = 0x8000,          // only when writing: nothing of the old record stays
    NoPreview = 0x10000,     // only when writing: an old one may show what is gone
    All = 0x3FFF,
  };
};

// In units of 100 nanoseconds since the start of 1601, local time.
using FileTime = std::uint64_t;
FileTime fileTimeNow();
LocalTime timeOfFile(FileTime time);

struct SummaryInfo {
  std::optional<std::string> title;
  std::optional<std::string> subject;
  std::optional<std::string> author;
  std::optional<std::string> keywords;
  std::optional<std::string> comments;
  std::optional<std::string> templateName;
  std::optional<std::string> lastAuthor;
  std::optional<std::string> revision;
  FileTime lastPrinted = 0;  // 0: never
  FileTime created = 0;
  FileTime lastSaved = 0;
  std::int32_t pageCount = 0;
  std::optional<std::string> application;
  std::vector<std::uint8_t> preview;  // a whole bitmap file; empty without one
};

// Of the root of a compound file.
FileError ReadSummaryInfo(const Storage& root, SummaryInfo& info, std::uint32_t fields = SummaryFields::All);
FileError writeSummary(Storage& root, const SummaryInfo& info);

// Brings the fields up to date in the working file. Title and print time come from the caller.
struct SummaryChange {
  std::string title;
  FileTime lastPrinted = 0;
};
FileError WriteSummaryInfo(Publication& publication, std::uint32_t fields, const SummaryChange& change = {});

// The preview in a publication's file, as a bitmap file; empty without one.
std::vector<std::uint8_t> ExtractPublicationPreview(const std::string& path);

}  // namespace fv
