# Every library that is not ours, as a target.
find_package(PkgConfig REQUIRED)
find_package(Threads REQUIRED)
find_package(Boost 1.74 REQUIRED COMPONENTS date_time filesystem)
find_package(fmt 9 REQUIRED)
find_package(msgpack REQUIRED)    # target msgpackc-cxx
find_package(SQLite3 REQUIRED)    # target SQLite::SQLite3
find_package(ZLIB REQUIRED)
find_package(cpprestsdk REQUIRED) # target cpprestsdk::cpprest
find_package(OpenSSL REQUIRED)    # cpprestsdk's headers call OpenSSL but its target does not link it
find_package(Eigen3 REQUIRED NO_MODULE)
pkg_check_modules(KissFFT REQUIRED IMPORTED_TARGET kissfft-float)
pkg_check_modules(LV2 REQUIRED IMPORTED_TARGET lv2)
if(BUILD_TESTING)
  find_package(GTest REQUIRED)
  find_package(benchmark QUIET)
endif()
