# Everything here comes from the Debian packages that tools/setup installs.
find_package(Threads REQUIRED)
find_package(PkgConfig REQUIRED)
find_package(GTest REQUIRED)
find_package(benchmark REQUIRED)
find_package(JPEG REQUIRED)
find_package(PNG REQUIRED)
pkg_check_modules(libdw REQUIRED IMPORTED_TARGET libdw)
pkg_check_modules(bullet REQUIRED IMPORTED_TARGET bullet)
pkg_check_modules(epoxy REQUIRED IMPORTED_TARGET epoxy)
pkg_check_modules(espeak REQUIRED IMPORTED_TARGET espeak-ng)
pkg_check_modules(freetype REQUIRED IMPORTED_TARGET freetype2)
pkg_check_modules(spirv REQUIRED IMPORTED_TARGET spirv) # glslang too; its own CMake package needs more tools
pkg_check_modules(spirv-cross REQUIRED IMPORTED_TARGET spirv-cross-c-shared)
pkg_check_modules(ffmpeg REQUIRED IMPORTED_TARGET libavformat libavcodec libavutil libswscale libswresample)
pkg_check_modules(libcrypto REQUIRED IMPORTED_TARGET libcrypto)
pkg_check_modules(libsodium REQUIRED IMPORTED_TARGET libsodium)
pkg_check_modules(openal REQUIRED IMPORTED_TARGET openal)
pkg_check_modules(opus REQUIRED IMPORTED_TARGET opus)
pkg_check_modules(pocketsphinx REQUIRED IMPORTED_TARGET pocketsphinx)
set_target_properties(PkgConfig::pocketsphinx PROPERTIES # Debian's .pc file names a missing folder
    INTERFACE_INCLUDE_DIRECTORIES /usr/include/pocketsphinx)
pkg_check_modules(sdl2 REQUIRED IMPORTED_TARGET sdl2)
pkg_check_modules(sndfile REQUIRED IMPORTED_TARGET sndfile)
find_library(G15RENDER g15render REQUIRED) # has no .pc file

find_program(CCACHE ccache)
if(CCACHE)
    # Treats paths below the sources as relative, so that all build folders share the cache.
    set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1
        CCACHE_SLOPPINESS=pch_defines,time_macros CCACHE_DEPEND=1 ${CCACHE})
endif()
find_program(MOLD mold)
if(MOLD)
    add_link_options(-fuse-ld=mold)
endif()
