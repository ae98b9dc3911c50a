# What make_samples makes of resources/samples/, in the folder samples/ beside the programs.
file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/samples/*.cpp)
add_executable(make_samples ${sources})
target_link_libraries(make_samples PRIVATE companions)

set(from ${CMAKE_SOURCE_DIR}/resources/samples)
set(made ${CMAKE_BINARY_DIR}/samples)
file(GLOB_RECURSE drawings CONFIGURE_DEPENDS ${from}/clipart/*.svg)
# With settings of its own: those of whoever builds stay as they are.
add_custom_command(OUTPUT "${made}/clipart/Folvanta Clipart.GAL"
  COMMAND ${CMAKE_COMMAND} -E env QT_QPA_PLATFORM=offscreen ASAN_OPTIONS=detect_leaks=0
          XDG_CONFIG_HOME=${CMAKE_BINARY_DIR}/samples-config $<TARGET_FILE:make_samples> ${from} ${made}
  DEPENDS make_samples ${drawings}
  COMMENT "Samples" VERBATIM)
if(NOT FV_CHECKS)
  set(always ALL)  # what is installed is whole; who works on the program builds them when he wants them
endif()
add_custom_target(samples ${always} DEPENDS "${made}/clipart/Folvanta Clipart.GAL")
