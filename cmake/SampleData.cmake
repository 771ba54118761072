# tools/makedata fills data/ beside the programs whenever the tool or one of its sources has changed.
set(CMAKE_CXX_ARCHIVE_CREATE "<CMAKE_AR> qcT <TARGET> <OBJECTS>") # thin: refers to the objects, copies none

function(brimwall_sample_data)
    get_property(folders GLOBAL PROPERTY BRIMWALL_FOLDERS)
    list(FILTER folders EXCLUDE REGEX "^code_")
    list(TRANSFORM folders REPLACE "(.+)" "$<TARGET_OBJECTS:\\1>" OUTPUT_VARIABLE objects)
    add_library(engine STATIC EXCLUDE_FROM_ALL ${objects}) # as a library, so that tools link only what they use

    file(GLOB lobby CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tools/lobby/*.cpp) # a small online service
    add_executable(lobby ${lobby})
    target_link_libraries(lobby PRIVATE engine PkgConfig::libcrypto)

    if(BRIMWALL_SANITIZE) # the checked tool would take minutes: use the data of the optimised build
        set(made ${CMAKE_SOURCE_DIR}/build/play/data)
        add_custom_target(sample_data VERBATIM
            COMMAND test -e ${made}
            COMMAND ${CMAKE_COMMAND} -E create_symlink ${made} ${CMAKE_BINARY_DIR}/data
            COMMAND ${CMAKE_COMMAND} -E create_symlink ${CMAKE_SOURCE_DIR}/build/play/mods ${CMAKE_BINARY_DIR}/mods
            COMMENT "Using the sample data of build/play, which must be built first")
        return()
    endif()

    file(GLOB_RECURSE tool CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tools/makedata/*.cpp)
    set(game data/StringHash.cpp main/DataDigests.cpp script/ScriptAssembler.cpp script/ScriptFile.cpp)
    list(TRANSFORM game PREPEND code/) # all it needs from the game, so other changes there don't remake data
    add_executable(makedata ${tool} ${game})
    target_link_libraries(makedata PRIVATE engine PkgConfig::espeak PkgConfig::freetype)
    brimwall_use_precompiled(makedata Precompiled)
    foreach(folder IN LISTS folders)
        target_link_libraries(makedata PRIVATE $<TARGET_PROPERTY:${folder},LINK_LIBRARIES>)
    endforeach()

    # Most changes to the engine leave the tool identical, byte for byte. Its copy then keeps its timestamp.
    set(copy ${CMAKE_BINARY_DIR}/makedata.used)
    add_custom_command(OUTPUT ${copy} DEPENDS makedata
        COMMAND ${CMAKE_COMMAND} -E copy_if_different $<TARGET_FILE:makedata> ${copy} VERBATIM)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/assets/*)
    set(stamp ${CMAKE_BINARY_DIR}/data/sample_data.stamp) # deleted with the folder, which is then made again
    add_custom_command(OUTPUT ${stamp} DEPENDS ${copy} ${sources}
        COMMAND ${copy} ${CMAKE_SOURCE_DIR}/assets ${CMAKE_BINARY_DIR}/data
        COMMAND sh -c "rm -f data/map/*.sht"
        COMMAND ${CMAKE_COMMAND} -E touch ${stamp}
        VERBATIM COMMENT "Making the sample data")
    add_custom_target(sample_data ALL DEPENDS ${stamp})
endfunction()
