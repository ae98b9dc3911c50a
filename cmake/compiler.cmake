# Warnings stop the build. Those that are off report sound uses of std::string, std::variant and of initializers that
# name only some members, with g++ 12.
add_compile_options(-Wall -Wextra -Werror -Wno-restrict -Wno-maybe-uninitialized -Wno-missing-field-initializers)
# With -O3 the compiler warns of writes that cannot happen.
set(CMAKE_CXX_FLAGS_RELEASE "-O2 -DNDEBUG")
# Each library that is loaded costs time at the start.
add_link_options(-Wl,--as-needed)

find_program(CCACHE ccache)
if(CCACHE)
  # A second work tree finds what the first one compiled. Without CCACHE_DEPEND a precompiled header can be taken for up
  # to date although a header in it has changed.
  set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1
      CCACHE_SLOPPINESS=pch_defines,time_macros CCACHE_DEPEND=1 ${CCACHE})
endif()

# -DFV_SANITIZERS=OFF builds the tests in a third of the time, for a quick look.
option(FV_SANITIZERS "Tests run with address and undefined-behaviour checks" ON)
set(CMAKE_CXX_FLAGS_DEBUG "-O0 -g1")
if(FV_CHECKS AND FV_SANITIZERS)
  set(CMAKE_CXX_FLAGS_DEBUG "-O1 -g1")
  add_compile_options(-fsanitize=address,undefined -fno-sanitize-recover=undefined -fno-omit-frame-pointer)
  add_link_options(-fsanitize=address,undefined)
endif()

find_program(MOLD mold)
if(MOLD)
  add_link_options(-fuse-ld=mold)
endif()
