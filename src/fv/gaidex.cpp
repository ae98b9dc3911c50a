#include <string>

#include "companions/tour_launcher.h"
#include "platform/desktop/application.h"
#include "shared/session.h"

int main(int argc, char** argv) {
  fv::Application application(argc, argv);
  fv::Session session;
  std::string line;
  for (const std::string& argument : application.arguments()) line += (line.empty() ? "" : " ") + argument;
  fv::companions::launchTour(line);
}
