// Makes the folder of samples that lies beside the program: make_samples RESOURCES TARGET. It runs without a screen.
#include "clipart.h"
#include "platform/desktop/application.h"
#include "shared/paths.h"
#include "shared/session.h"

int main(int argc, char** argv) {
  fv::Application application(argc, argv);
  fv::Session session;
  const std::vector<std::string>& folders = application.arguments();
  if (folders.size() != 2) return 2;
  return fv::samples::makeClipart(fv::joinPath(folders[0], "clipart"), fv::joinPath(folders[1], "clipart")) ? 0 : 1;
}
