# brimwall_folder(path [LIBRARIES ...]) compiles the sources of one folder. New files are found by themselves:
# *Test.cpp goes into the test program, Main.cpp into the game, everything else into every program.
function(brimwall_folder folder)
    cmake_parse_arguments(PARSE_ARGV 1 arg "" "" "LIBRARIES")
    file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${folder}/*.cpp)
    file(GLOB tests CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${folder}/*Test.cpp)
    if(tests)
        list(REMOVE_ITEM sources ${tests})
    endif()
    list(FILTER sources EXCLUDE REGEX "/Main\\.cpp$")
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

# The game, with its data beside it. Its test starts it as it is here and as the preset "play" builds it.
function(brimwall_program)
    file(GLOB_RECURSE data CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/assets/sample/*)
    add_custom_command(OUTPUT data.stamp DEPENDS ${data}
        COMMAND ${CMAKE_COMMAND} -E copy_directory ${CMAKE_SOURCE_DIR}/assets/sample data
        COMMAND ${CMAKE_COMMAND} -E touch data.stamp)
    add_executable(brimwall ${CMAKE_SOURCE_DIR}/code/main/Main.cpp data.stamp)
    brimwall_link(brimwall)
    if(BRIMWALL_SANITIZE)
        target_sources(brimwall PRIVATE ${CMAKE_SOURCE_DIR}/tools/LeakCheck.cpp)
    endif()
    set(test ${CMAKE_SOURCE_DIR}/code/main/MainTest.sh)
    add_test(NAME Main.Checked COMMAND ${test} $<TARGET_FILE:brimwall>)
    add_test(NAME Main.Optimised COMMAND ${test} ${CMAKE_SOURCE_DIR}/build/play/brimwall)
    set_tests_properties(Main.Checked Main.Optimised PROPERTIES TIMEOUT 120)
endfunction()

function(brimwall_tests)
    get_property(tests GLOBAL PROPERTY BRIMWALL_TESTS)
    if(NOT tests)
        return()
    endif()
    add_executable(brimwall_tests EXCLUDE_FROM_ALL ${tests} ${CMAKE_SOURCE_DIR}/tools/LeakCheck.cpp)
    brimwall_link(brimwall_tests)
    target_link_libraries(brimwall_tests PRIVATE GTest::gmock_main PNG::PNG)
    file(GENERATE OUTPUT ${CMAKE_BINARY_DIR}/Tests.cmake CONTENT
        "set(TEST_PROGRAM $<TARGET_FILE:brimwall_tests>)
set(TEST_FOLDER ${CMAKE_SOURCE_DIR})
include(${CMAKE_SOURCE_DIR}/cmake/ListTests.cmake)
")
    set_property(DIRECTORY APPEND PROPERTY TEST_INCLUDE_FILES ${CMAKE_BINARY_DIR}/Tests.cmake)
endfunction()

# Measures what every frame uses; see bench/.
function(brimwall_benchmarks)
    file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/bench/*.cpp)
    add_executable(brimwall_bench EXCLUDE_FROM_ALL ${sources})
    brimwall_link(brimwall_bench)
    target_link_libraries(brimwall_bench PRIVATE benchmark::benchmark_main)
endfunction()
