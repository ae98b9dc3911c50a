#include "web/site/page_table.h"

#include <gtest/gtest.h>

#include "web/site/page_items.h"

namespace fv {

static std::string tableOf(const std::vector<Rect>& places) {
  std::vector<HtmlExportItem> items;
  for (const Rect& place : places) items.push_back({.objects = {}, .areas = {}, .rect = place});
  return HtmlWritePageTable(items, [](const HtmlExportItem&) { return "x\r\n"; });
}

TEST(PageTableTest, EachItemHasACellOfItsSizeAtItsPlace) {
  EXPECT_EQ(tableOf({}), "");
  // Beside a high one two that stand one below the other, with room between them.
  EXPECT_EQ(tableOf({{10, 20, 50, 110}, {60, 20, 100, 50}, {60, 70, 100, 110}}),
            "  <table border=0 cellpadding=0 cellspacing=0 width=100>\r\n"
            "    <tr>\r\n"
            "      <td width=10 height=20></td>\r\n"
            "      <td width=40></td>\r\n"
            "      <td width=10></td>\r\n"
            "      <td width=40></td>\r\n"
            "    </tr>\r\n"
            "    <tr>\r\n"
            "      <td height=30 colspan=1></td>\r\n"
            "      <td width=40 height=90 colspan=1 rowspan=3 valign=top align=left>\r\n"
            "x\r\n"
            "      </td>\r\n"
            "      <td colspan=1></td>\r\n"
            "      <td width=40 height=30 colspan=1 rowspan=1 valign=top align=left>\r\n"
            "x\r\n"
            "      </td>\r\n"
            "    </tr>\r\n"
            "    <tr>\r\n"
            "      <td height=20 colspan=1></td>\r\n"
            "      <td colspan=2></td>\r\n"
            "    </tr>\r\n"
            "    <tr>\r\n"
            "      <td height=40 colspan=1></td>\r\n"
            "      <td colspan=1></td>\r\n"
            "      <td width=40 height=40 colspan=1 rowspan=1 valign=top align=left>\r\n"
            "x\r\n"
            "      </td>\r\n"
            "    </tr>\r\n"
            "  </table>\r\n");
}

}  // namespace fv
