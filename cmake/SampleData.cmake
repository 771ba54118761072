# tools/makedata fills data/ beside the programs whenever it or one of its sources has changed.
function(brimwall_sample_data)
    file(GLOB tool CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tools/makedata/*.cpp)
    add_executable(makedata ${tool} code/data/DataRecord.cpp code/data/FieldValue.cpp) # tables that read XML
    target_link_libraries(makedata PRIVATE common_code_core platform_os)

    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/assets/*)
    set(stamp ${CMAKE_BINARY_DIR}/sample_data.stamp)
    add_custom_command(OUTPUT ${stamp} DEPENDS makedata ${sources}
        COMMAND makedata ${CMAKE_SOURCE_DIR}/assets ${CMAKE_BINARY_DIR}/data
        COMMAND ${CMAKE_COMMAND} -E touch ${stamp}
        COMMENT "Making the sample data")
    add_custom_target(sample_data ALL DEPENDS ${stamp})
endfunction()
