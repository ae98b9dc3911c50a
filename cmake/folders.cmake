# What nearly every file includes, compiled once for each library. Not where code is optimized: the compiler then takes
# them for the program's own and warns of what cannot happen.
if(FV_CHECKS)
  set(standard_headers <algorithm> <array> <cmath> <functional> <map> <memory> <optional> <span> <string> <string_view>
      <utility> <variant> <vector>)
endif()

# fv_folder(name PUBLIC|PRIVATE libraries...): the library of src/name, from all its sources and those of its rooms. A
# room with a library of its own is called folder_room.
function(fv_folder name)
  string(REPLACE / _ library ${name})
  file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/src/${name}/*.cpp
       ${CMAKE_SOURCE_DIR}/src/${name}/*/*.cpp)
  add_library(${library} STATIC ${sources})
  target_include_directories(${library} PUBLIC ${CMAKE_SOURCE_DIR}/src)
  target_link_libraries(${library} ${ARGN})
  if(standard_headers)
    target_precompile_headers(${library} PRIVATE ${standard_headers})
  endif()
endfunction()
