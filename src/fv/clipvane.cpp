#include "companions/browser.h"
#include "platform/desktop/application.h"
#include "shared/session.h"

int main(int argc, char** argv) {
  fv::Application application(argc, argv, "clipvane");
  fv::Session session;
  return fv::companions::runBrowser(application.arguments());
}
