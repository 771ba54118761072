# brimwall_folder(path [LIBRARIES ...]) compiles the sources of one folder. New files are found automatically: *Test.cpp
# goes into the test program, Main.cpp into the game, everything else into every program.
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
    brimwall_use_precompiled(${name} Precompiled)
    set_property(GLOBAL APPEND PROPERTY BRIMWALL_FOLDERS ${name})
    set_property(GLOBAL APPEND PROPERTY BRIMWALL_TESTS ${tests})
endfunction()

# Embeds text files in a folder's library: @TEXTS@ in the template becomes pairs of file name and content.
function(brimwall_texts folder pattern template)
    file(GLOB files CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${folder}/${pattern})
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${files})
    set(TEXTS "")
    foreach(file ${files})
        get_filename_component(name ${file} NAME)
        file(READ ${file} text)
        string(APPEND TEXTS "{\"${name}\", R\"text(${text})text\"},\n")
    endforeach()
    get_filename_component(source ${template} NAME_WLE)
    configure_file(${folder}/${template} ${CMAKE_BINARY_DIR}/${folder}/${source} @ONLY)
    string(REPLACE "/" "_" name ${folder})
    target_sources(${name} PRIVATE ${CMAKE_BINARY_DIR}/${folder}/${source})
endfunction()

# Links the objects of all folders, and the libraries they use, into a program.
function(brimwall_link program)
    get_property(folders GLOBAL PROPERTY BRIMWALL_FOLDERS)
    target_link_libraries(${program} PRIVATE ${folders})
    add_custom_command(TARGET ${program} POST_BUILD VERBATIM # another program may cache its maps differently
        COMMAND sh -c "rm -f data/map/*.sht")
endfunction()

# The engine without the game: linking fails if the engine needs anything from code/.
function(brimwall_engine_alone)
    get_property(folders GLOBAL PROPERTY BRIMWALL_FOLDERS)
    list(FILTER folders EXCLUDE REGEX "^code_")
    add_executable(engine_alone EXCLUDE_FROM_ALL ${CMAKE_SOURCE_DIR}/tools/EngineAlone.cpp)
    target_link_libraries(engine_alone PRIVATE ${folders})
endfunction()

# The game with its data beside it. One test runs this build, another the optimised one of the preset "play".
function(brimwall_program)
    add_executable(brimwall ${CMAKE_SOURCE_DIR}/code/main/Main.cpp)
    brimwall_link(brimwall)
    add_dependencies(brimwall sample_data)
    if(BRIMWALL_SANITIZE)
        target_sources(brimwall PRIVATE ${CMAKE_SOURCE_DIR}/tools/LeakCheck.cpp)
    endif()
    set(test ${CMAKE_SOURCE_DIR}/code/main/MainTest.sh)
    add_test(NAME Main.Checked COMMAND ${test} $<TARGET_FILE:brimwall>)
    add_test(NAME Main.Optimised COMMAND ${test} ${CMAKE_SOURCE_DIR}/build/play/brimwall)
    set_tests_properties(Main.Checked Main.Optimised PROPERTIES TIMEOUT 1200
        ENVIRONMENT OZE_KEPT_SHADERS=${CMAKE_BINARY_DIR}/shaders)
endfunction()

function(brimwall_tests)
    get_property(tests GLOBAL PROPERTY BRIMWALL_TESTS)
    if(NOT tests)
        return()
    endif()
    add_executable(brimwall_tests EXCLUDE_FROM_ALL ${tests} ${CMAKE_SOURCE_DIR}/tools/LeakCheck.cpp
        ${CMAKE_SOURCE_DIR}/tools/TestChance.cpp)
    brimwall_use_precompiled(brimwall_tests PrecompiledTest)
    brimwall_link(brimwall_tests)
    target_link_libraries(brimwall_tests PRIVATE GTest::gmock_main PNG::PNG)
    target_link_options(brimwall_tests PRIVATE -no-pie) # starts in half the time; every suite starts it once
    add_custom_command(TARGET brimwall_tests POST_BUILD VERBATIM # compiled shaders, shared by all suites
        COMMAND sh -c "rm -rf shaders && mkdir shaders")
    add_executable(crashing EXCLUDE_FROM_ALL ${CMAKE_SOURCE_DIR}/tools/Crashing.cpp)
    target_link_libraries(crashing PRIVATE engine PkgConfig::libdw)
    # Only linking depends on these two; the tests can compile before they are built.
    set_property(TARGET brimwall_tests APPEND PROPERTY LINK_DEPENDS ${CMAKE_BINARY_DIR}/crashing
        ${CMAKE_BINARY_DIR}/lobby)
    file(GENERATE OUTPUT ${CMAKE_BINARY_DIR}/Tests.cmake CONTENT
        "set(TEST_PROGRAM [[$<TARGET_FILE:brimwall_tests>]])
set(TEST_FOLDER [[${CMAKE_SOURCE_DIR}]])
set(TEST_SHADERS [[${CMAKE_BINARY_DIR}/shaders]])
include([[${CMAKE_SOURCE_DIR}/cmake/ListTests.cmake]])
")
    set_property(DIRECTORY APPEND PROPERTY TEST_INCLUDE_FILES ${CMAKE_BINARY_DIR}/Tests.cmake)
endfunction()

# Benchmarks of frames, loading and start-up; see bench/.
function(brimwall_benchmarks)
    file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/bench/*.cpp)
    add_executable(brimwall_bench EXCLUDE_FROM_ALL ${sources})
    brimwall_link(brimwall_bench)
    target_link_libraries(brimwall_bench PRIVATE benchmark::benchmark GTest::gtest) # the latter for shared test helpers
endfunction()
