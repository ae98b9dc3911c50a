// The names of all storages and streams in a publication and its kin, and the storages that are held open while a
// publication is worked on.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/files/compound_file.h"

namespace fv {

struct Publication;

// What stands in what:
//
//   FileInfo, SummaryInformation, UsersFile (in working files alone)
//   DocumentStorage
//     Document, ColorTable, FontTable, EnumedPrinterTable, GuideTable, FrameTable, UrlTable, WebInfo, IndexEntries
//     StandardObjects, Styles, OverflowObjects, LibraryObjects    object lists
//     Pasteboard, MasterPage                                      OutlinePolygons, Objects
//     Databases                                                   DatabaseTable, Database0 ...
//     Resources                                                   ResourceTable, ResourceEntries, EmbeddedFiles, Java
//     Pages                                                       PageTable, Page0 ...
//     Ole                                                         OleTable, OleResourceEntries, OleData0 ...
//
// An object list holds ObjectIds and an Object stream for each of its objects.
enum class ElementId : std::uint8_t {
  Object = 1,  // numbered
  PageStorage = 2,
  OutlinePolygons = 3,
  Objects = 4,
  Page = 5,
  Resource = 6,
  ResourceEntry = 7,
  ResourceTable = 8,
  FrameTable = 9,
  StandardObjects = 10,
  OverflowObjects = 11,
  Resources = 12,
  Pages = 13,
  MasterPage = 14,
  Pasteboard = 15,
  Document = 16,
  FileInfo = 17,
  ColorTable = 18,
  GuideTable = 19,
  PageTable = 20,
  PostItTable = 21,
  FontTable = 22,
  EnumedPrinterTable = 23,
  DocumentStorage = 24,
  Root = 25,  // these two have no name
  ObjectIds = 26,
  EmbeddedFile = 27,
  DibFile = 28,
  DibMask = 29,
  ClrMapTable = 30,
  OleResource = 31,
  OldDatabase = 32,
  Ole = 33,
  Styles = 34,
  LibraryObjects = 35,
  EmbeddedFiles = 36,
  ResourceEntries = 37,
  SummaryInformation = 38,
  OleData = 39,
  OleTable = 40,
  MergedOle = 41,
  OleResourceEntry = 42,
  OleResourceEntries = 43,
  UrlTable = 44,
  Database = 46,
  Databases = 47,
  DatabaseTable = 48,
  JavaElement = 49,
  Java = 50,
  WebInfo = 51,
  LibraryInfo = 52,
  JavaData = 53,
  JavaNames = 54,
  IndexEntries = 55,
  UsersFile = 56,
};

// Elements of which there are many have the number in their name.
std::string GetElementName(ElementId id, std::int32_t number = 0);
// The number in the name of an element of that kind.
std::optional<std::int32_t> elementNumber(ElementId id, std::string_view name);

// A storage to be read; closed when it is not there.
Storage openElement(const Storage& parent, ElementId id, std::int32_t number = 0);
// Whole streams. One that holds the same bytes already is left alone, so that a commit writes what changed.
FileError readElement(const Storage& parent, ElementId id, std::vector<std::uint8_t>& bytes, std::int32_t number = 0);
FileError writeElement(Storage& parent, ElementId id, Bytes bytes, std::int32_t number = 0);
void dropElement(Storage& parent, ElementId id, std::int32_t number = 0);

// Of the file behind an open publication; closed storages while it has none.
struct WorkingStorages {
  Storage root;
  Storage document;
  Storage resources;
  Storage pages;
  Storage ole;
  Storage mergedOle;  // of the portfolio that is taken in
};
WorkingStorages& workingStorages(Publication& publication);

}  // namespace fv
