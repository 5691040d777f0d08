# add_tests (folder library...)
#
# Makes a test program of each ...Tests.cpp in tests/<folder>, linked with these libraries and named after its folder and file.
# They load the plug-ins in ${PLUGIN_FOLDER}.
# Those that open windows are called ...WindowTests.cpp and run on a display of their own. No test touches the user's
# settings, presets or home folder.

function (add_tests folder)
    file (GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tests/${folder}/*Tests.cpp)

    foreach (source IN LISTS sources)
        get_filename_component (file ${source} NAME_WE)
        string (REPLACE "/" "." target ${folder}/${file})
        add_executable (${target} ${source})
        target_link_libraries (${target} PRIVATE ${ARGN} own_code GTest::gtest_main)
        target_compile_definitions (${target} PRIVATE _GLIBCXX_ASSERTIONS SOURCE_FOLDER="${CMAKE_SOURCE_DIR}")

        if (file MATCHES "WindowTests$")
            add_test (NAME ${target} COMMAND ${CMAKE_SOURCE_DIR}/tests/host/with-display $<TARGET_FILE:${target}>)
        else()
            add_test (NAME ${target} COMMAND ${target})
        endif()

        # Tests without a display of their own have none, rather than the desktop of whoever runs them.
        set (home ${CMAKE_BINARY_DIR}/test-homes/${target})
        file (MAKE_DIRECTORY ${home})
        set_tests_properties (${target} PROPERTIES ENVIRONMENT "PLUGIN_FOLDER=${PLUGIN_FOLDER};HOME=${home};CORVANE_SHARE=${home}/share;XDG_CONFIG_HOME=${home}/.config;DISPLAY=:none")
    endforeach()
endfunction()
