/* Calls the library as any program would: ftp_caller LIBRARY FOLDER. Prints what each call gave. */
#include <dlfcn.h>
#include <stdio.h>

int main(int argc, char** argv) {
  for (int time = 0; argc == 3 && time < 2; ++time) {
    void* library = dlopen(argv[1], RTLD_NOW);
    if (!library) {
      puts(dlerror());
      return 1;
    }
    int (*copy)(const char*, const char*) = (int (*)(const char*, const char*))dlsym(library, "DoFtpCopy");
    int (*maintain)(const char*) = (int (*)(const char*))dlsym(library, "DoFtpMaintain");
    printf("%d", copy(argv[2], "Software\\Example"));
    printf(" %d\n", maintain("Software\\Example"));
    fflush(stdout);
    dlclose(library);
  }
  return 0;
}
