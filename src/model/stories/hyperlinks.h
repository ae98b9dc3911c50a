// Hyperlink records, shared by number between objects and words of stories.
#pragma once

#include <map>
#include <span>
#include <string>

#include "model/objects/objects.h"

namespace fv {

struct Publication;

enum class HyperlinkKind : std::uint16_t { None = 0, InternetPage = 1, Page = 2, Mail = 4, File = 5 };

struct HyperlinkRecord {
  enum Flags : std::uint32_t {
    PictureProperties = 1,
    SaveAsGif = 2,
    SaveAsJpeg = 4,
    PictureFlags = PictureProperties | SaveAsGif | SaveAsJpeg,
    UsedByText = 0x100,
    Further = 0x400,
  };

  std::uint16_t id = 0;
  HyperlinkKind linkKind = HyperlinkKind::None;
  std::string target;
  PageSlot targetPage;
  std::string alternativeText;
  std::uint32_t webFlags = 0;
  std::uint16_t useMark = 0;    // 0 not used, 1 by the publication, 2 by a portfolio design
  std::int32_t sourcePage = 0;  // position of its page; -1 a master page, -2 the pasteboard
  KeptImage image;
  friend bool operator==(const HyperlinkRecord&, const HyperlinkRecord&) = default;
};

using HyperlinkTable = std::map<std::uint16_t, HyperlinkRecord>;

int AddHyperlink(HyperlinkTable& table, const HyperlinkRecord& record);  // -1 when no number is left
HyperlinkRecord* FindHyperlink(HyperlinkTable& table, int id);
bool isLink(const HyperlinkRecord* record);  // leads somewhere; others hold the properties of a picture
bool DeleteHyperlink(HyperlinkTable& table, int id);
int DuplicateHyperlink(HyperlinkTable& table, int id);

enum class HyperlinkUse { Link = 0, PictureProperties = 1, Text = 2 };
bool ReleaseHyperlink(HyperlinkTable& table, int id, HyperlinkUse use, PageObject* object);
bool LinkSelectedObject(int id);
// Pages that are not in memory may use any record, so none is taken for unused then. Held: lists off the pages.
void MarkUsedHyperlinks(Publication& publication, std::span<const ObjectChain* const> held = {});

}  // namespace fv
