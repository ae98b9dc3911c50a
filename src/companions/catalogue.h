// Pages with all pictures of a category or of the whole gallery, each with its name below, for paper and for people.
#pragma once

#include <string>

#include "platform/graphics/paper/page_document.h"

namespace fv::companions {

struct CatalogueOptions {
  int category = -1;       // the first one; -1: all
  bool reference = false;  // for a printed book: crop marks, and a footer on the outer side
  // Of a reference only.
  int startPage = 1;
  int pages = 0;  // the categories that follow are joined until there are as many; 0: up to the last one
  std::string footer;
};

struct CatalogueResult {
  bool finished = false;  // else the document failed, or the user gave up on a picture
  int nextPage = 1;
};
CatalogueResult drawCatalogue(PageDocument& document, const CatalogueOptions& options);

}  // namespace fv::companions
