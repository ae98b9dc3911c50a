# The drawings on buttons, compiled in: the program's own and those that it takes from the desktop's icon theme.
set(made ${CMAKE_BINARY_DIR}/generated/platform)
set(theme /usr/share/icons/breeze)
file(GLOB drawings CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/resources/icons/*.svg
     ${CMAKE_SOURCE_DIR}/resources/pictures/*.svg)
file(MAKE_DIRECTORY ${made})

find_package(Python3 REQUIRED COMPONENTS Interpreter)
add_custom_command(OUTPUT ${made}/icon_sources.cpp
  COMMAND ${Python3_EXECUTABLE} ${CMAKE_SOURCE_DIR}/cmake/make_icons.py ${CMAKE_SOURCE_DIR}/resources ${theme}
          ${made}/icon_sources.cpp
  DEPENDS ${CMAKE_SOURCE_DIR}/cmake/make_icons.py ${CMAKE_SOURCE_DIR}/resources/icons.tsv ${drawings}
  COMMENT "Icons from resources/" VERBATIM)
target_sources(platform_desktop PRIVATE ${made}/icon_sources.cpp)
