# One program for each folder under bench/; it prints one line a case. Build with -DFV_BENCH=ON, without FV_CHECKS.
find_package(benchmark REQUIRED)

function(fv_bench folder library)
  file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/bench/${folder}/*.cpp)
  add_executable(bench_${folder} ${sources})
  target_link_libraries(bench_${folder} PRIVATE ${library} platform_testing benchmark::benchmark_main)
endfunction()

fv_bench(platform platform_desktop)
foreach(folder text drawing docfile textedit exchange)
  fv_bench(${folder} ${folder})
endforeach()

# Starts the program itself.
add_executable(bench_fv bench/fv/start_bench.cpp)
add_dependencies(bench_fv fv)
target_compile_definitions(bench_fv PRIVATE FV_PROGRAM="$<TARGET_FILE:fv>")
target_link_libraries(bench_fv PRIVATE benchmark::benchmark_main)

# The page as the user works on it.
add_executable(bench_page bench/fv/page_bench.cpp)
target_link_libraries(bench_page PRIVATE program platform_testing benchmark::benchmark_main)
