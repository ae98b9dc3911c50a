// Makes the folder of samples that lies beside the program: make_samples RESOURCES TARGET [KIND]. Without a screen, and
// with the settings in XDG_CONFIG_HOME.
#include <cstdio>
#include <cstdlib>
#include <string>
#include <string_view>

#include "animations.h"
#include "calendar_pictures.h"
#include "clipart.h"
#include "help_pages.h"
#include "paper_designs.h"
#include "platform/files/folders.h"
#include "platform/testing/answers.h"
#include "platform/testing/test_application.h"
#include "shared/paths.h"
#include "shared/session.h"
#include "templates.h"
#include "tours.h"

namespace fv::samples {

struct Kind {
  std::string_view folder;
  // From the folder of that name in the resources, into an empty one. False, with a line on the error output, when
  // something is missing.
  bool (*make)(const std::string& from, const std::string& to);
};

// Later ones may use what earlier ones have made.
static constexpr Kind kinds[] = {
    {"clipart", makeClipart},       {"papers", makePaperDesigns}, {"calendars", makeCalendarPictures},
    {"animations", makeAnimations}, {"templates", makeTemplates}, {"tours", makeTours},
    {"help", makeHelpPages},
};

static bool make(const std::string& resources, const std::string& target, std::string_view kindAlone) {
  for (const auto& [folder, makeKind] : kinds) {
    if (!kindAlone.empty() && kindAlone != folder) continue;
    const TestApplication application;
    const Session session;
    const std::string made = joinPath(target, folder);
    removeFolder(made);
    makeFolder(made);
    if (!makeKind(joinPath(resources, folder), made)) return false;
  }
  return true;
}

}  // namespace fv::samples

int main(int count, char** arguments) {
  if (count != 3 && count != 4) return 2;
  // Nobody is there to answer a question.
  fv::setAnswerFailure([](const std::string& what) {
    std::fprintf(stderr, "%s\n", what.c_str());
    std::_Exit(1);
  });
  return fv::samples::make(arguments[1], arguments[2], count == 4 ? arguments[3] : "") ? 0 : 1;
}
