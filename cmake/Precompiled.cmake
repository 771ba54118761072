# Most of a file's compile time goes into reading headers of the standard library. So they are read once, as
# Precompiled.h, and those of the test libraries as PrecompiledTest.h. Sources still include what they use: another
# compiler than clang builds them without this.
function(brimwall_precompile)
    if(NOT CMAKE_CXX_COMPILER_ID STREQUAL "Clang")
        return()
    endif()
    separate_arguments(flags UNIX_COMMAND "${CMAKE_CXX_FLAGS}")
    get_directory_property(options COMPILE_OPTIONS)
    foreach(name Precompiled PrecompiledTest)
        set(header ${CMAKE_SOURCE_DIR}/cmake/${name}.h)
        set(output ${CMAKE_BINARY_DIR}/${name}.pch)
        add_custom_command(OUTPUT ${output} DEPENDS ${header} VERBATIM COMMENT "Precompiling ${name}.h"
            WORKING_DIRECTORY ${CMAKE_SOURCE_DIR} # is written into it: else ccache could not share between builds
            COMMAND ${CMAKE_CXX_COMPILER} ${flags} ${options} -std=c++20 -D_GLIBCXX_ASSERTIONS -DGTEST_HAS_PTHREAD=1
                -Xclang -fno-pch-timestamp -x c++-header ${header} -o ${output})
        add_custom_target(${name} DEPENDS ${output})
    endforeach()
endfunction()

function(brimwall_use_precompiled target name)
    if(TARGET ${name})
        add_dependencies(${target} ${name})
        target_compile_options(${target} PRIVATE -include-pch ${CMAKE_BINARY_DIR}/${name}.pch)
    endif()
endfunction()
