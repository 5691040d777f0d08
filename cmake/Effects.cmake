# add_effect (group/name)
#
# Builds effects/<group>/<name> into a plug-in. resources/effects/presets/<name>.txt holds its factory presets.

add_executable (preset_archive ${CMAKE_SOURCE_DIR}/tools/presets/PresetArchive.cpp)
target_link_libraries (preset_archive PRIVATE juce_modules own_code)

function (add_effect path)
    add_plugin (effects/${path})
    cmake_path (GET path PARENT_PATH group)
    cmake_path (GET path FILENAME id)

    target_link_libraries (${plugin_name} PRIVATE
        $<TARGET_NAME_IF_EXISTS:${group}_common> $<TARGET_NAME_IF_EXISTS:effects_editor> effects_framework)

    set (presets ${CMAKE_SOURCE_DIR}/resources/effects/presets/${id}.txt)
    set (archive ${CMAKE_BINARY_DIR}/presets/${id}/presets.zip)
    add_custom_command (OUTPUT ${archive}
        COMMAND preset_archive ${plugin_name} ${presets} ${archive}
        DEPENDS preset_archive ${presets}
        COMMENT "Packing the factory presets of ${plugin_name}" VERBATIM)
    embed_data (${plugin_name} NAMESPACE PresetData FILES ${archive})

    set_property (GLOBAL APPEND PROPERTY EFFECTS ${plugin_name})
endfunction()
