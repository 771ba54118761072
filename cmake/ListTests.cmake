# Read by CTest when it starts: adds one CTest test per GoogleTest suite. Starting the test program takes longer than
# most of its tests, so they don't run one by one.
execute_process(COMMAND ${TEST_PROGRAM} --gtest_list_tests OUTPUT_VARIABLE lines COMMAND_ERROR_IS_FATAL ANY)
string(REGEX MATCHALL "[^\n]+" lines "${lines}")
foreach(line IN LISTS lines)
    if(line MATCHES "^([A-Za-z0-9_/]+)\\.")
        set(suite ${CMAKE_MATCH_1})
        add_test(${suite} ${TEST_PROGRAM} --gtest_filter=${suite}.* --gtest_brief=1)
        set_tests_properties(${suite} PROPERTIES WORKING_DIRECTORY ${TEST_FOLDER} TIMEOUT 1200
            ENVIRONMENT OZE_KEPT_SHADERS=${TEST_SHADERS})
    endif()
endforeach()
