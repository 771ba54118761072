# Parsing standard headers takes most of the compile time, so they are precompiled: Precompiled.h, and PrecompiledTest.h
# with the test libraries. Sources still include what they use, as other compilers than clang build without this.
function(brimwall_precompile)
    if(NOT CMAKE_CXX_COMPILER_ID STREQUAL "Clang")
        return()
    endif()
    separate_arguments(flags UNIX_COMMAND "${CMAKE_CXX_FLAGS}")
    get_directory_property(options COMPILE_OPTIONS)
    file(GLOB packages /var/lib/dpkg/status) # newer after each update, while headers keep their packages' old dates
    foreach(name Precompiled PrecompiledTest)
        set(header ${CMAKE_SOURCE_DIR}/cmake/${name}.h)
        set(output ${CMAKE_BINARY_DIR}/${name}.pch)
        add_custom_command(OUTPUT ${output} DEPENDS ${header} ${packages} VERBATIM COMMENT "Precompiling ${name}.h"
            WORKING_DIRECTORY ${CMAKE_SOURCE_DIR} # recorded in the output: ccache needs it constant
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
