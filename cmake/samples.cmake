# The folder samples/ beside the programs: what make_samples makes of resources/samples/, and files that are copied.
file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/samples/*)
add_executable(make_samples ${sources})
target_link_libraries(make_samples PRIVATE program companions platform_testing)

set(from ${CMAKE_SOURCE_DIR}/resources/samples)
set(made ${CMAKE_BINARY_DIR}/samples)
file(GLOB copied CONFIGURE_DEPENDS RELATIVE ${from} ${from}/settings ${from}/web/* ${from}/marquee/*)
foreach(file ${copied})
  configure_file(${from}/${file} ${made}/${file} COPYONLY)
endforeach()

# They depend on their own sources, not on make_samples: else each change of the program would make all anew. With
# settings of their own, those of whoever builds stay as they are.
set(settings ${CMAKE_BINARY_DIR}/samples-config)
set(stamp ${CMAKE_BINARY_DIR}/samples.stamp)
file(GLOB_RECURSE drawings CONFIGURE_DEPENDS ${from}/clipart/*.svg ${from}/templates/* ${from}/tours/*
     ${from}/help/* ${CMAKE_SOURCE_DIR}/resources/fvcue.txt)
add_custom_command(OUTPUT ${stamp}
  COMMAND ${CMAKE_COMMAND} -E rm -rf ${settings}
  COMMAND ${CMAKE_COMMAND} -E env QT_QPA_PLATFORM=offscreen ASAN_OPTIONS=detect_leaks=0 XDG_CONFIG_HOME=${settings}
          $<TARGET_FILE:make_samples> ${from} ${made}
  COMMAND ${CMAKE_COMMAND} -E touch ${stamp}
  DEPENDS ${sources} ${drawings}
  COMMENT "Samples" VERBATIM)
if(NOT FV_CHECKS)
  set(always ALL)  # what is installed is whole; who works on the program builds them when he wants them
endif()
add_custom_target(samples ${always} DEPENDS ${stamp})
