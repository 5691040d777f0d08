# add_manual (plug-in text common)
#
# Sets "<Name> Manual.pdf" beside the plug-in. A small program of the plug-in's own code does it: that way ranges, defaults and
# the picture of the window are always those of the plug-in. Further arguments are files that it needs in its home folder.

pkg_check_modules (PANGO REQUIRED IMPORTED_TARGET pangocairo pangofc fontconfig)

file (GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tools/manuals/*.cpp)
set (main_source ${CMAKE_SOURCE_DIR}/tools/manuals/MakeManual.cpp)
list (REMOVE_ITEM sources ${main_source})

add_library (manual_setting STATIC ${sources})
target_link_libraries (manual_setting PUBLIC juce_modules PkgConfig::PANGO PRIVATE own_code)
add_library (manual_program OBJECT ${main_source})
target_link_libraries (manual_program PRIVATE manual_setting own_code)

set (fonts ${CMAKE_SOURCE_DIR}/resources/fonts)
file (GLOB font_files CONFIGURE_DEPENDS ${fonts}/*.ttf)

add_custom_target (manuals ALL)
set (manual_home ${CMAKE_BINARY_DIR}/manuals)

function (add_manual name text common)
    # With sanitizers, the libraries' leaks would end the program with an error.
    if (SANITIZE)
        return()
    endif()

    set (program make_${name}_manual)
    set (manual "${PLUGIN_FOLDER}/${name} Manual.pdf")

    get_target_property (libraries ${name} LINK_LIBRARIES)
    add_executable (${program} $<TARGET_OBJECTS:manual_program>
        $<FILTER:$<TARGET_OBJECTS:${name}>,EXCLUDE,PluginEntry|plugin_client>)
    target_link_libraries (${program} PRIVATE manual_setting ${libraries})

    get_target_property (definitions ${name} COMPILE_DEFINITIONS)
    string (REGEX MATCH "JucePlugin_Version=([0-9.]+)" matched "${definitions}")

    add_custom_command (OUTPUT ${manual}
        COMMAND ${CMAKE_COMMAND} -E env DISPLAY=:none HOME=${manual_home} CORVANE_SHARE=${manual_home}/share XDG_CONFIG_HOME=${manual_home}
                $<TARGET_FILE:${program}> ${fonts} ${CMAKE_MATCH_1} ${FAMILY_MAKER} ${manual} ${text} ${common}
        DEPENDS ${program} ${text} ${common} ${font_files} ${ARGN}
        COMMENT "Making the manual of ${name}" VERBATIM)
    add_custom_target (${name}_manual DEPENDS ${manual})
    add_dependencies (manuals ${name}_manual)
endfunction()

set (texts ${CMAKE_SOURCE_DIR}/resources/effects/manuals)
get_property (effects GLOBAL PROPERTY EFFECTS)
foreach (name IN LISTS effects)
    string (TOLOWER ${name} id)
    add_manual (${name} ${texts}/${id}.md ${texts}/common.md)
endforeach()

# A picture of an instrument that has something to show
set (shown_instrument "${manual_home}/Corvane/Fennik/Instruments/Default.fennikinstrument")
add_custom_command (OUTPUT ${shown_instrument}
    COMMAND ${CMAKE_COMMAND} -E copy "${CMAKE_BINARY_DIR}/instruments/Harbour Lights.fennikinstrument" ${shown_instrument}
    DEPENDS instruments VERBATIM)
set (texts ${CMAKE_SOURCE_DIR}/resources/instrument/manuals)
add_manual (Fennik ${texts}/fennik.md ${texts}/common.md ${shown_instrument})
