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
pkg_check_modules(AGG REQUIRED IMPORTED_TARGET libagg)
pkg_check_modules(Cairo REQUIRED IMPORTED_TARGET cairo)
pkg_check_modules(DBus REQUIRED IMPORTED_TARGET dbus-1)
pkg_check_modules(FontConfig REQUIRED IMPORTED_TARGET fontconfig)
pkg_check_modules(FreeType REQUIRED IMPORTED_TARGET freetype2)
pkg_check_modules(PNG REQUIRED IMPORTED_TARGET libpng)
pkg_check_modules(RLottie REQUIRED IMPORTED_TARGET rlottie)
pkg_check_modules(TinyXML REQUIRED IMPORTED_TARGET tinyxml)
pkg_check_modules(UTF8Proc REQUIRED IMPORTED_TARGET libutf8proc)
pkg_check_modules(XCB REQUIRED IMPORTED_TARGET xcb xcb-cursor xcb-randr xcb-render xcb-xkb)
pkg_check_modules(XKBCommon REQUIRED IMPORTED_TARGET xkbcommon-x11)
include(cmake/Yoga.cmake)
if(BUILD_TESTING)
  find_package(GTest REQUIRED)
  find_package(benchmark QUIET)
endif()
