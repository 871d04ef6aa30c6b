# Flexbox layout. Debian has no package of it, and later releases mark undefined lengths in another way; npm brings
# the sources and checks them against the lock file.
set(third_party ${PROJECT_SOURCE_DIR}/third_party)
set(installed ${third_party}/node_modules/.package-lock.json)
set(yoga ${third_party}/node_modules/react-native/ReactCommon/yoga)
if(NOT EXISTS ${yoga}/yoga/Yoga.h OR ${third_party}/package-lock.json IS_NEWER_THAN ${installed})
  find_program(NPM npm REQUIRED)
  execute_process(COMMAND ${NPM} ci --ignore-scripts --no-audit --no-fund WORKING_DIRECTORY ${third_party}
    OUTPUT_QUIET COMMAND_ERROR_IS_FATAL ANY)
endif()
file(GLOB yoga_sources ${yoga}/yoga/*.cpp)
add_library(Yoga STATIC ${yoga_sources})
target_include_directories(Yoga SYSTEM PUBLIC ${yoga})
target_compile_options(Yoga PRIVATE -w -fno-sanitize=enum) # "undefined" is -1 there
