# The ids and rows that make_tables.py makes from the tables in resources/.
set(made ${CMAKE_BINARY_DIR}/generated/shared)
set(tables strings commands dialog-registry settings errors bar-items toolbars help-topics)
list(TRANSFORM tables REPLACE "(.+)" "${CMAKE_SOURCE_DIR}/resources/\\1.tsv")
file(GLOB dialogs CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/resources/dialogs/*.dialog)
set(files string_ids.h command_ids.h dialog_ids.h error_codes.h
          text_rows.cpp command_rows.cpp menu_rows.cpp dialog_rows.cpp dialog_texts.cpp help_topic_rows.cpp setting_rows.cpp error_rows.cpp bar_item_rows.cpp toolbar_rows.cpp
          separation_header.cpp)
list(TRANSFORM files PREPEND ${made}/)

find_package(Python3 REQUIRED COMPONENTS Interpreter)
add_custom_command(OUTPUT ${files}
  COMMAND ${Python3_EXECUTABLE} ${CMAKE_SOURCE_DIR}/cmake/make_tables.py ${CMAKE_SOURCE_DIR}/resources ${made}
  DEPENDS ${CMAKE_SOURCE_DIR}/cmake/make_tables.py ${tables} ${CMAKE_SOURCE_DIR}/resources/menus.txt
          ${CMAKE_SOURCE_DIR}/resources/separation.ps ${dialogs}
  COMMENT "Ids and texts from resources/" VERBATIM)
target_sources(shared PRIVATE ${files})
target_include_directories(shared PUBLIC ${CMAKE_BINARY_DIR}/generated)
