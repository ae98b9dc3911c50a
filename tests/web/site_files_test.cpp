#include "web/site/site_files.h"

#include <gtest/gtest.h>

namespace fv {

TEST(SiteFilesTest, TextsCantBecomeMarkup) {
  EXPECT_EQ(escaped("A < B \"C\" Straße & “Söhne”"),
            "A &lt; B &quot;C&quot; Stra&#223;e &amp; &#8220;S&#246;hne&#8221;");
}

}  // namespace fv
