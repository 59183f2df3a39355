set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)

# Peers compare our single-precision results, so nothing may fuse or reorder them.
add_compile_options(-Wall -Wextra -Werror -Wno-missing-field-initializers -ffp-contract=off)
add_link_options(-fuse-ld=lld)

if(SANITIZE)
  add_compile_options(-fsanitize=address,undefined -fno-sanitize-recover=undefined -fno-omit-frame-pointer
                      -Wno-maybe-uninitialized -O0 -g1)
  add_link_options(-fsanitize=address,undefined)
  add_compile_definitions(QUILLORY_SANITIZED)
else()
  # g++ 12 sees overlaps and overflows in std::string that are not there once it optimises.
  add_compile_options(-Wno-restrict -Wno-stringop-overflow -Wno-array-bounds)
endif()

find_program(CCACHE ccache)
if(CCACHE)
  # Other work trees share the cache. The precompiled header, 60 MB, is told apart by a sum of what it is made from.
  set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env CCACHE_SLOPPINESS=pch_defines,time_macros
      CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_PCH_EXTSUM=1 ${CCACHE})
  add_compile_options(-fpch-preprocess)
  set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/cmake/Standard.h)
  file(SHA256 ${CMAKE_SOURCE_DIR}/cmake/Standard.h STANDARD_SUM)
  file(WRITE ${CMAKE_BINARY_DIR}/CMakeFiles/engine.dir/cmake_pch.hxx.gch.sum
       "${STANDARD_SUM} ${CMAKE_CXX_COMPILER_VERSION} ${CMAKE_BUILD_TYPE} ${SANITIZE}")
endif()
