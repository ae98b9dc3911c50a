// Pages as PDF with real text: each face and each picture stands in the file once.
#pragma once

#include <memory>
#include <string>

#include "platform/graphics/paper/page_document.h"

namespace fv {

// The file appears whole, under its name, when the document is finished.
std::unique_ptr<PageDocument> makePdfDocument(const std::string& path, const PageFormat& format,
                                              const std::string& title = {});

}  // namespace fv
