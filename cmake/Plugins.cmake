# add_plugin (folder)
#
# Builds the sources of a folder into the shared object plugins/<Name>.so, with everything that any plug-in needs: the entry
# point, the exports, the link options and the facts that hosts ask for. These stand in the folder's plugin.json: what the
# plug-in is called, which code hosts know it by, how many channels it has, "synth" if it plays notes, and its version if that
# isn't the family's.
# Sets ${plugin_name} for the caller, who links the libraries.

set (client_sources
    ${CMAKE_SOURCE_DIR}/platform/vst2/PluginEntry.cpp
    ${JUCE_MODULES}/juce_audio_plugin_client/juce_audio_plugin_client_utils.cpp)
set (PLUGIN_FOLDER ${CMAKE_BINARY_DIR}/plugins)

function (four_character_code text result)
    string (HEX ${text} digits)
    set (${result} 0x${digits} PARENT_SCOPE)
endfunction()

# A host shows 125 as 1.2.5 or 1.25; the last component takes two digits.
function (version_code version result)
    string (REGEX MATCH "([0-9]+)\\.([0-9]+)\\.([0-9]+)" matched ${version})
    math (EXPR code "${CMAKE_MATCH_1} * 100 + ${CMAKE_MATCH_2} * 10 + ${CMAKE_MATCH_3}")
    set (${result} ${code} PARENT_SCOPE)
endfunction()

function (add_plugin folder)
    set (folder ${CMAKE_SOURCE_DIR}/${folder})
    set_property (DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${folder}/plugin.json)
    file (READ ${folder}/plugin.json facts)
    foreach (fact IN ITEMS name code inputs outputs)
        string (JSON ${fact} GET ${facts} ${fact})
    endforeach()

    string (JSON synth ERROR_VARIABLE no_synth GET ${facts} synth)
    if (synth)
        set (is_synth 1)
        set (category kPlugCategSynth)
    else()
        set (is_synth 0)
        set (category kPlugCategEffect)
    endif()

    string (JSON version ERROR_VARIABLE no_version GET ${facts} version)
    if (NOT version)
        set (version ${FAMILY_VERSION})
    endif()
    version_code (${version} plugin_version_code)

    four_character_code (${code} plugin_code)
    four_character_code (${FAMILY_MAKER_CODE} maker_code)

    file (GLOB sources CONFIGURE_DEPENDS ${folder}/*.cpp)
    add_library (${name} MODULE ${sources}
        ${client_sources})
    set_source_files_properties (${client_sources} PROPERTIES COMPILE_OPTIONS -w)

    target_include_directories (${name} SYSTEM PRIVATE ${CMAKE_SOURCE_DIR}/platform/vst2)
    target_link_libraries (${name} PRIVATE platform_host own_code)
    target_link_options (${name} PRIVATE
        -Wl,--version-script=${CMAKE_SOURCE_DIR}/cmake/exports.map -Wl,-Bsymbolic -Wl,--gc-sections)

    # With a C++ library of its own, the plug-in writes numbers with a point even in a host that has told the shared one to
    # use a comma. With sanitizers, the program that loads the plug-in brings their functions and the library.
    if (NOT SANITIZE)
        target_link_options (${name} PRIVATE -Wl,--no-undefined -static-libstdc++ $<$<CONFIG:Release>:-s>)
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
        JucePlugin_Version=${version}
        JucePlugin_VersionString="${version}"
        JucePlugin_VersionCode=${plugin_version_code}
        JUCE_VST_RETURN_HEX_VERSION_NUMBER_DIRECTLY=1
        JucePlugin_VSTUniqueID=JucePlugin_PluginCode
        JucePlugin_VSTCategory=${category}
        JucePlugin_Build_VST=1
        JucePlugin_IsSynth=${is_synth}
        JucePlugin_IsMidiEffect=0
        JucePlugin_WantsMidiInput=${is_synth}
        JucePlugin_ProducesMidiOutput=0
        JucePlugin_EditorRequiresKeyboardFocus=0
        PLUGIN_COLLECTION="${FAMILY_COLLECTION}"
        UPDATE_SERVICE_URL="${UPDATE_SERVICE_URL}"
        PRODUCT_PAGE_URL="${PRODUCT_PAGE_URL}"
        PLUGIN_INPUTS=${inputs}
        PLUGIN_OUTPUTS=${outputs})

    set_property (GLOBAL APPEND PROPERTY PLUGINS ${name})
    set (plugin_name ${name} PARENT_SCOPE)
endfunction()
