# One program for each folder under bench/; it prints one line a case. Build with -DFV_BENCH=ON, without FV_CHECKS.
find_package(benchmark REQUIRED)

foreach(folder platform shared model text drawing docfile textedit frame)
  file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/bench/${folder}/*.cpp)
  if(sources)
    add_executable(bench_${folder} ${sources})
    target_link_libraries(bench_${folder} PRIVATE ${folder} benchmark::benchmark_main)
  endif()
endforeach()
