# add_effect (group/name)
#
# Builds effects/<group>/<name> into the shared object plugins/<Name>.so. The folder's plugin.json says what the
# effect is called, which code hosts know it by and how many channels it has; resources/presets/<name>.txt holds
# its factory presets.

add_executable (preset_archive ${CMAKE_SOURCE_DIR}/cmake/PresetArchive.cpp)
target_link_libraries (preset_archive PRIVATE juce_modules own_code)

set (client_sources
    ${CMAKE_SOURCE_DIR}/platform/vst2/PluginEntry.cpp
    ${JUCE_MODULES}/juce_audio_plugin_client/juce_audio_plugin_client_utils.cpp)
set (PLUGIN_FOLDER ${CMAKE_BINARY_DIR}/plugins)

function (four_character_code text result)
    string (HEX ${text} digits)
    set (${result} 0x${digits} PARENT_SCOPE)
endfunction()

function (add_effect path)
    set (folder ${CMAKE_SOURCE_DIR}/effects/${path})
    cmake_path (GET path PARENT_PATH group)
    cmake_path (GET path FILENAME id)

    set_property (DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${folder}/plugin.json)
    file (READ ${folder}/plugin.json facts)
    foreach (fact IN ITEMS name code inputs outputs)
        string (JSON ${fact} GET ${facts} ${fact})
    endforeach()

    four_character_code (${code} plugin_code)
    four_character_code (${FAMILY_MAKER_CODE} maker_code)

    file (GLOB sources CONFIGURE_DEPENDS ${folder}/*.cpp)
    add_library (${name} MODULE ${sources}
        ${client_sources})
    set_source_files_properties (${client_sources} PROPERTIES COMPILE_OPTIONS -w)

    target_include_directories (${name} SYSTEM PRIVATE ${CMAKE_SOURCE_DIR}/platform/vst2 ${JUCE_MODULES})
    target_link_libraries (${name} PRIVATE own_code
        $<TARGET_NAME_IF_EXISTS:${group}_common> $<TARGET_NAME_IF_EXISTS:effects_editor> effects_framework)
    target_link_options (${name} PRIVATE
        -Wl,--version-script=${CMAKE_SOURCE_DIR}/cmake/exports.map -Wl,-Bsymbolic -Wl,--gc-sections
        $<$<CONFIG:Release>:-s>)

    # With a C++ library of its own, the plug-in writes numbers with a point even in a host that has told the shared one to
    # use a comma. With sanitizers, the program that loads the plug-in brings their functions and the library.
    if (NOT SANITIZE)
        target_link_options (${name} PRIVATE -Wl,--no-undefined -static-libstdc++)
        target_sources (${name} PRIVATE ${CMAKE_SOURCE_DIR}/platform/CppLibrary.cpp)
    endif()

    set_target_properties (${name} PROPERTIES
        PREFIX "" LIBRARY_OUTPUT_DIRECTORY ${PLUGIN_FOLDER} LINK_DEPENDS ${CMAKE_SOURCE_DIR}/cmake/exports.map)

    target_compile_definitions (${name} PRIVATE
        JucePlugin_Name="${name}"
        JucePlugin_Desc="${name}"
        JucePlugin_Manufacturer="${FAMILY_MAKER}"
        JucePlugin_ManufacturerCode=${maker_code}
        JucePlugin_PluginCode=${plugin_code}
        JucePlugin_Version=${FAMILY_VERSION}
        JucePlugin_VersionString="${FAMILY_VERSION}"
        JucePlugin_VersionCode=${FAMILY_VERSION_CODE}
        JUCE_VST_RETURN_HEX_VERSION_NUMBER_DIRECTLY=1
        JucePlugin_VSTUniqueID=JucePlugin_PluginCode
        JucePlugin_VSTCategory=kPlugCategEffect
        JucePlugin_Build_VST=1
        JucePlugin_IsSynth=0
        JucePlugin_IsMidiEffect=0
        JucePlugin_WantsMidiInput=0
        JucePlugin_ProducesMidiOutput=0
        JucePlugin_EditorRequiresKeyboardFocus=0
        PLUGIN_COLLECTION="${FAMILY_COLLECTION}"
        UPDATE_SERVICE_URL="${UPDATE_SERVICE_URL}"
        PRODUCT_PAGE_URL="${PRODUCT_PAGE_URL}"
        PLUGIN_INPUTS=${inputs}
        PLUGIN_OUTPUTS=${outputs})

    set (presets ${CMAKE_SOURCE_DIR}/resources/presets/${id}.txt)
    set (archive ${CMAKE_BINARY_DIR}/presets/${id}/presets.zip)
    add_custom_command (OUTPUT ${archive}
        COMMAND preset_archive ${name} ${presets} ${archive}
        DEPENDS preset_archive ${presets}
        COMMENT "Packing the factory presets of ${name}")
    embed_data (${name} NAMESPACE PresetData FILES ${archive})

    set_property (GLOBAL APPEND PROPERTY EFFECTS ${name})
endfunction()
