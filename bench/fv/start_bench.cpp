// From the start of the program to a window that waits for input: processor time, without a screen. Once with a new
// publication in it, once with the Startup Wizard in front.
#include <benchmark/benchmark.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

extern char** environ;

namespace {

double processorSeconds(pid_t process) {
  double nanoseconds = 0;
  std::error_code error;  // a thread may end while they are counted
  const std::string threads = "/proc/" + std::to_string(process) + "/task";
  for (const auto& thread : std::filesystem::directory_iterator(threads, error)) {
    double time = 0;
    std::ifstream(thread.path() / "schedstat") >> time;
    nanoseconds += time;
  }
  return nanoseconds / 1e9;
}

void StartToWindow(benchmark::State& state) {
  const std::filesystem::path settings = std::filesystem::temp_directory_path() / "fv-bench-start";
  std::filesystem::create_directories(settings / "folvanta");
  std::ofstream(settings / "folvanta" / "settings") << "[]\nICount=1\n\n[Options]\nPreferences=" << state.range(0);
  setenv("XDG_CONFIG_HOME", settings.c_str(), 1);
  setenv("QT_QPA_PLATFORM", "offscreen", 1);
  char program[] = FV_PROGRAM;
  char* arguments[] = {program, nullptr};
  for (auto _ : state) {
    pid_t process = 0;
    if (posix_spawn(&process, program, nullptr, nullptr, arguments, environ) != 0) {
      state.SkipWithError("the program does not start");
      break;
    }
    double now = 0, before = -1;
    while (now != before || now == 0) {
      usleep(200'000);
      before = std::exchange(now, processorSeconds(process));
    }
    kill(process, SIGTERM);
    waitpid(process, nullptr, 0);
    state.SetIterationTime(now);
  }
  std::filesystem::remove_all(settings);
}
constexpr int NoOffers = 1, WizardOffered = 2;
BENCHMARK(StartToWindow)
    ->ArgName("offers")
    ->Arg(NoOffers)
    ->Arg(WizardOffered)
    ->UseManualTime()
    ->Unit(benchmark::kMillisecond)
    ->Iterations(10);

}  // namespace
