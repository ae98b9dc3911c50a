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

struct Leaver {
  bool isLeaving = false;
  ~Leaver() {
    if (isLeaving) session().part<Counter>().value = 9;
  }
};

TEST(SessionTest, WhatEndsWithItCanStillAskIt) {
  Session outer;
  {
    Session inner;
    session().part<Leaver>().isLeaving = true;
  }
  EXPECT_EQ(session().part<Counter>().value, 7) << "that of another session";
}

}  // namespace fv
