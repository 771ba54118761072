# brimwall_folder(path [LIBRARIES ...]) compiles the sources of one folder. New files are found by themselves:
# *Test.cpp goes into the test program, everything else into every program.
function(brimwall_folder folder)
    cmake_parse_arguments(PARSE_ARGV 1 arg "" "" "LIBRARIES")
    file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${folder}/*.cpp)
    file(GLOB tests CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${folder}/*Test.cpp)
    if(tests)
        list(REMOVE_ITEM sources ${tests})
    endif()
    string(REPLACE "/" "_" name ${folder})
    add_library(${name} OBJECT ${sources})
    target_link_libraries(${name} PUBLIC ${arg_LIBRARIES})
    set_property(GLOBAL APPEND PROPERTY BRIMWALL_FOLDERS ${name})
    set_property(GLOBAL APPEND PROPERTY BRIMWALL_TESTS ${tests})
endfunction()

# Links the objects of all folders, and the libraries they use, into a program.
function(brimwall_link program)
    get_property(folders GLOBAL PROPERTY BRIMWALL_FOLDERS)
    target_link_libraries(${program} PRIVATE ${folders})
endfunction()

function(brimwall_tests)
    get_property(tests GLOBAL PROPERTY BRIMWALL_TESTS)
    if(NOT tests)
        return()
    endif()
    add_executable(brimwall_tests EXCLUDE_FROM_ALL ${tests})
    brimwall_link(brimwall_tests)
    target_link_libraries(brimwall_tests PRIVATE GTest::gmock_main)
    gtest_discover_tests(brimwall_tests DISCOVERY_MODE PRE_TEST WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
        PROPERTIES TIMEOUT 120)
endfunction()

# Measures what every frame uses; see bench/.
function(brimwall_benchmarks)
    file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/bench/*.cpp)
    add_executable(brimwall_bench EXCLUDE_FROM_ALL ${sources})
    brimwall_link(brimwall_bench)
    target_link_libraries(brimwall_bench PRIVATE benchmark::benchmark_main)
endfunction()
