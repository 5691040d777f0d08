# "<Name> Manual.pdf" beside each plug-in, from resources/effects/manuals/<name>.md. A small program of the effect's own code
# sets it: that way ranges, defaults and the picture of the window are always those of the effect.

file (GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/cmake/manuals/*.cpp)
set (main_source ${CMAKE_SOURCE_DIR}/cmake/manuals/MakeManual.cpp)
list (REMOVE_ITEM sources ${main_source})

add_library (manual_setting STATIC ${sources})
target_link_libraries (manual_setting PUBLIC effects_framework PRIVATE own_code)
add_library (manual_program OBJECT ${main_source})
target_link_libraries (manual_program PRIVATE manual_setting own_code)

add_custom_target (manuals ALL)

# With sanitizers, the libraries' leaks would end the program with an error.
if (SANITIZE)
    return()
endif()

set (texts ${CMAKE_SOURCE_DIR}/resources/effects/manuals)
set (fonts ${CMAKE_SOURCE_DIR}/resources/fonts)
file (GLOB font_files CONFIGURE_DEPENDS ${fonts}/*.ttf)

get_property (effects GLOBAL PROPERTY EFFECTS)
foreach (name IN LISTS effects)
    string (TOLOWER ${name} id)
    set (program make_${name}_manual)
    set (manual "${PLUGIN_FOLDER}/${name} Manual.pdf")

    get_target_property (libraries ${name} LINK_LIBRARIES)
    add_executable (${program} $<TARGET_OBJECTS:manual_program>
        $<FILTER:$<TARGET_OBJECTS:${name}>,EXCLUDE,PluginEntry|plugin_client>)
    target_link_libraries (${program} PRIVATE manual_setting ${libraries})

    add_custom_command (OUTPUT ${manual}
        COMMAND ${CMAKE_COMMAND} -E env DISPLAY=:none XDG_CONFIG_HOME=${CMAKE_BINARY_DIR}/manuals
                $<TARGET_FILE:${program}> ${texts}/${id}.md ${texts}/common.md ${fonts} ${manual}
        DEPENDS ${program} ${texts}/${id}.md ${texts}/common.md ${font_files}
        COMMENT "Making the manual of ${name}" VERBATIM)
    add_custom_target (${name}_manual DEPENDS ${manual})
    add_dependencies (manuals ${name}_manual)
endforeach()
