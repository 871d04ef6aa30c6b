# Flags that hold for every target, and the warnings for our own.
if(NOT CMAKE_BUILD_TYPE)
  set(CMAKE_BUILD_TYPE Release CACHE STRING "Dev, Debug or Release" FORCE)
endif()
set(CMAKE_CXX_FLAGS_DEV "-O1 -g1 -D_GLIBCXX_ASSERTIONS") # a slip past a table's end stops there
set(CMAKE_C_FLAGS_DEV "-O1 -g1")
set(CMAKE_CXX_FLAGS_DEBUG "-g -D_GLIBCXX_ASSERTIONS")
set(CMAKE_CXX_FLAGS_RELEASE "-O2 -DNDEBUG") # only what makes the sound gains from more, see reverb_library
add_compile_options(-ffile-prefix-map=${PROJECT_SOURCE_DIR}/= -fvisibility=hidden -fno-math-errno)
find_program(MOLD mold)
if(MOLD)
  add_link_options(-fuse-ld=mold)
endif()

# One compiler cache for all working copies on the machine: paths are hashed relative to each copy.
find_program(CCACHE ccache)
if(CCACHE)
  set(CMAKE_C_COMPILER_LAUNCHER /usr/bin/env CCACHE_BASEDIR=${PROJECT_SOURCE_DIR} CCACHE_NOHASHDIR=1
    CCACHE_DEPEND=1 ${CCACHE})
  set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_C_COMPILER_LAUNCHER})
endif()

set(REVERB_SANITIZE "" CACHE STRING "Value of -fsanitize= for every target")
if(REVERB_SANITIZE)
  add_compile_options(-fsanitize=${REVERB_SANITIZE} -fno-omit-frame-pointer -fno-sanitize-recover=all)
  add_link_options(-fsanitize=${REVERB_SANITIZE})
  if(REVERB_SANITIZE STREQUAL "thread")
    add_compile_options(-Wno-tsan) # fences are annotated, see ReaderWriterQueue.h
  endif()
endif()

if(CMAKE_CXX_COMPILER_VERSION VERSION_LESS 13) # later ones warn falsely in some ten places
  set(errors -Werror)
endif()
add_library(ReverbWarnings INTERFACE)
target_compile_options(ReverbWarnings INTERFACE
  -Wall -Wextra -Wshadow -Wnon-virtual-dtor -Woverloaded-virtual -Wcast-qual -Wundef
  -Wduplicated-cond -Wlogical-op -Wvla
  $<IF:$<CONFIG:Dev>,${errors},-Wno-maybe-uninitialized>) # at -O3 GCC 12 warns falsely inside std::string
