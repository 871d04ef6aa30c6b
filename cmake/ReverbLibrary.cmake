# A library for the folder of the calling list file, with its test program from the same folder in tests/.
# Measurements of its speed, in benchmarks/, are built in a release with tests, or with --target <name>Benchmark.
function(reverb_library name)
  cmake_parse_arguments(ARG "" "" "ALSO;DEPENDS;LIBRARIES" ${ARGN})
  file(RELATIVE_PATH folder ${PROJECT_SOURCE_DIR}/src ${CMAKE_CURRENT_SOURCE_DIR})
  foreach(part IN LISTS folder ARG_ALSO)
    reverb_sources(sources src ${part})
    reverb_sources(tests tests ${part})
    reverb_sources(benchmarks benchmarks ${part})
  endforeach()

  if(sources)
    add_library(${name} STATIC ${sources})
    target_include_directories(${name} PUBLIC ${PROJECT_SOURCE_DIR}/src)
    target_link_libraries(${name} PUBLIC ${ARG_DEPENDS} ${ARG_LIBRARIES} PRIVATE ReverbWarnings)
    set_property(GLOBAL APPEND PROPERTY REVERB_LIBRARIES ${name})
    if(folder MATCHES "^(Platform/Math|DSP|Product/DSP)(/|$)")
      target_compile_options(${name} PRIVATE $<$<CONFIG:Release>:-O3>)
    endif()
  else()
    add_library(${name} INTERFACE)
    target_include_directories(${name} INTERFACE ${PROJECT_SOURCE_DIR}/src)
    target_link_libraries(${name} INTERFACE ${ARG_DEPENDS} ${ARG_LIBRARIES})
  endif()

  if(tests AND BUILD_TESTING)
    add_executable(${name}Test ${tests})
    target_include_directories(${name}Test PRIVATE ${PROJECT_SOURCE_DIR}/tests)
    target_link_libraries(${name}Test PRIVATE ${name} ReverbTestSupport ReverbWarnings GTest::gmock GTest::gtest_main)
    reverb_link_whole(${name}Test)
    add_test(NAME ${name} COMMAND ${name}Test)
  endif()

  if(benchmarks AND benchmark_FOUND)
    add_executable(${name}Benchmark ${REVERB_ON_REQUEST} ${benchmarks})
    target_include_directories(${name}Benchmark PRIVATE ${PROJECT_SOURCE_DIR}/tests)
    target_link_libraries(${name}Benchmark PRIVATE ${name} ReverbWarnings benchmark::benchmark_main)
    target_compile_options(${name}Benchmark PRIVATE -Wno-mismatched-new-delete) # false where allocations are counted
    reverb_link_whole(${name}Benchmark)
  endif()
endfunction()

# A library that is loaded at run time, and exports what its version script names. The sources follow.
function(reverb_module name file exports)
  cmake_path(GET file PARENT_PATH folder)
  cmake_path(GET file STEM LAST_ONLY stem)
  add_library(${name} MODULE ${ARGN})
  target_include_directories(${name} PRIVATE ${PROJECT_SOURCE_DIR}/src)
  target_link_libraries(${name} PRIVATE ReverbWarnings)
  target_link_options(${name} PRIVATE -Wl,--version-script=${CMAKE_CURRENT_SOURCE_DIR}/${exports}
    $<$<CONFIG:Release>:-s>) # without the names that only debuggers read
  set_target_properties(${name} PROPERTIES PREFIX "" OUTPUT_NAME "${stem}" LIBRARY_OUTPUT_DIRECTORY "${folder}"
    LINK_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/${exports})
endfunction()

# Links our libraries completely, so that their load-time registrations run and a library that
# calls one it doesn't depend on fails to link.
function(reverb_link_whole binary)
  get_property(libraries GLOBAL PROPERTY REVERB_LIBRARIES)
  if(libraries)
    list(JOIN libraries "," libraries)
    set_property(TARGET ${binary} PROPERTY LINK_LIBRARY_OVERRIDE "WHOLE_ARCHIVE,${libraries}")
  endif()
endfunction()

# Every .cpp below a folder, except in subfolders that have a CMakeLists.txt of their own.
function(reverb_sources result tree folder)
  file(GLOB_RECURSE found CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/${tree}/${folder}/*.cpp)
  file(GLOB_RECURSE nested RELATIVE ${PROJECT_SOURCE_DIR}/src
    ${PROJECT_SOURCE_DIR}/src/${folder}/*/CMakeLists.txt)
  foreach(list IN LISTS nested)
    cmake_path(GET list PARENT_PATH owner)
    if(NOT owner STREQUAL folder)
      list(FILTER found EXCLUDE REGEX "/${tree}/${owner}/")
    endif()
  endforeach()
  set(${result} ${${result}} ${found} PARENT_SCOPE)
endfunction()
