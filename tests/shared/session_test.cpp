#include "shared/session.h"

#include <gtest/gtest.h>

namespace fv {

struct Counter {
  int value = 7;
};

TEST(SessionTest, KeepsOneOfEachKindAndStartsAfresh) {
  Session outer;
  session().part<Counter>().value = 8;
  {
    Session inner;
    EXPECT_EQ(session().part<Counter>().value, 7);
  }
  EXPECT_EQ(session().part<Counter>().value, 8);
}

}  // namespace fv
