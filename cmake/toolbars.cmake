# The toolbars that come along lie beside the program, as users' own would.
add_executable(make_toolbars ${CMAKE_SOURCE_DIR}/cmake/make_toolbars.cpp)
target_link_libraries(make_toolbars PRIVATE bars)
add_custom_command(OUTPUT ${CMAKE_BINARY_DIR}/toolbars.cnf
  COMMAND make_toolbars ${CMAKE_BINARY_DIR}/toolbars.cnf DEPENDS make_toolbars COMMENT "Toolbars" VERBATIM)
add_custom_target(toolbars DEPENDS ${CMAKE_BINARY_DIR}/toolbars.cnf)
