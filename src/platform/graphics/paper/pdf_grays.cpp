#include "platform/graphics/paper/pdf_grays.h"

#define POINTERHOLDER_TRANSITION 4  // the library's own pointers are those of the standard

#include <exception>
#include <filesystem>
#include <memory>
#include <qpdf/QPDF.hh>
#include <qpdf/QPDFSystemError.hh>
#include <qpdf/QPDFWriter.hh>
#include <vector>

namespace fv {

namespace {

// "0.5 0.5 0.5 rg" looks the same as "0.5 g".
class GrayOperators final : public QPDFObjectHandle::TokenFilter {
 public:
  void handleToken(const QPDFTokenizer::Token& token) override {
    const bool isNumber = token.getType() == QPDFTokenizer::tt_integer || token.getType() == QPDFTokenizer::tt_real;
    if (isNumber) numbers_.push_back(token.getValue());
    if (isNumber || token.getType() == QPDFTokenizer::tt_space) {
      waiting_ += token.getRawValue();
      return;
    }
    const bool isFill = token.isWord("rg"), isLine = token.isWord("RG");
    const bool isGray = numbers_.size() == 3 && numbers_[0] == numbers_[1] && numbers_[1] == numbers_[2];
    if (isGray && (isFill || isLine)) {
      write(" " + numbers_[0] + (isFill ? " g" : " G"));
    } else {
      write(waiting_ + token.getRawValue());
    }
    numbers_.clear();
    waiting_.clear();
  }
  void handleEOF() override { write(waiting_); }

 private:
  std::vector<std::string> numbers_;  // since the last operator
  std::string waiting_;
};

}  // namespace

static void blendGrays(QPDFObjectHandle dictionary) {
  QPDFObjectHandle group = dictionary.getKey("/Group");
  if (group.isDictionary()) group.replaceKey("/CS", QPDFObjectHandle::newName("/DeviceGray"));
}

static void drawGrays(QPDFObjectHandle stream) {
  if (stream.isStream()) stream.addTokenFilter(std::make_shared<GrayOperators>());
}

FileError turnToGrays(const std::string& path) {
  const std::string grays = path + ".gray";
  try {
    QPDF pdf;
    pdf.processFile(path.c_str());
    for (QPDFObjectHandle object : pdf.getAllObjects()) {
      if (object.isPageObject()) {
        blendGrays(object);
        drawGrays(object.getKey("/Contents"));
      } else if (object.isFormXObject()) {
        blendGrays(object.getDict());
        drawGrays(object);
      } else if (object.isStream() && object.getDict().getKey("/PatternType").isInteger()) {
        drawGrays(object);
      }
    }
    QPDFWriter(pdf, grays.c_str()).write();
    std::filesystem::rename(grays, path);
    return FileError::None;
  } catch (const QPDFSystemError& error) {
    removeFile(grays);
    return fileErrorOf(error.getErrno());
  } catch (const std::exception&) {
    removeFile(grays);
    return FileError::Other;
  }
}

}  // namespace fv
