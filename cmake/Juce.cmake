# JUCE's modules, compiled once into one static library that every plug-in links.

set (JUCE_VERSION 7.0.5)

# ./install puts them into the build folder where the system has another version.
set (JUCE_MODULES ${CMAKE_SOURCE_DIR}/build/juce)
if (NOT EXISTS ${JUCE_MODULES})
    set (JUCE_MODULES /usr/share/juce/modules)
endif()

if (EXISTS ${JUCE_MODULES}/juce_core/juce_core.h)
    file (STRINGS ${JUCE_MODULES}/juce_core/juce_core.h version REGEX "version: +${JUCE_VERSION}")
endif()
if (NOT version)
    message (FATAL_ERROR "The modules of JUCE ${JUCE_VERSION} are missing. ./install fetches them.")
endif()

find_package (Threads REQUIRED)
find_package (Freetype REQUIRED)
find_package (PNG REQUIRED)
find_package (JPEG REQUIRED)
find_package (ZLIB REQUIRED)
find_package (CURL REQUIRED)
find_package (X11 REQUIRED)
find_package (PkgConfig REQUIRED)
pkg_check_modules (VORBIS REQUIRED IMPORTED_TARGET vorbisfile vorbisenc vorbis ogg)
pkg_check_modules (FONTCONFIG REQUIRED IMPORTED_TARGET fontconfig)

foreach (module IN ITEMS Core Graphics Windows)
    list (APPEND juce_units ${CMAKE_SOURCE_DIR}/platform/${module}Module.cpp)
endforeach()
foreach (module IN ITEMS events data_structures cryptography gui_extra audio_basics audio_formats audio_processors dsp)
    list (APPEND juce_units ${JUCE_MODULES}/juce_${module}/juce_${module}.cpp)
endforeach()

# One of the core module's headers is ours instead; it tells why. The others include it from beside themselves, so the whole module
# is copied to it, and comes first. Links won't do: the compiler follows them to the system's own header where that path is shorter.
set (OWN_JUCE ${CMAKE_BINARY_DIR}/own_juce)
set (own_header text/juce_CharPointer_UTF8.h)
file (COPY ${JUCE_MODULES}/juce_core DESTINATION ${OWN_JUCE} REGEX ${own_header} EXCLUDE)
configure_file (${CMAKE_SOURCE_DIR}/platform/${own_header} ${OWN_JUCE}/juce_core/${own_header} COPYONLY)

# Debian's copy lacks the code of these two. Samples need the second, as some WAV files have it inside.
set_source_files_properties (${JUCE_MODULES}/juce_audio_formats/juce_audio_formats.cpp PROPERTIES
    COMPILE_DEFINITIONS "JUCE_USE_FLAC=0;JUCE_INCLUDE_OGGVORBIS_CODE=0")

add_library (juce_modules STATIC ${juce_units})
target_include_directories (juce_modules SYSTEM PUBLIC ${OWN_JUCE} ${JUCE_MODULES})
target_compile_options (juce_modules PRIVATE -w)
target_compile_definitions (juce_modules PUBLIC
    JUCE_GLOBAL_MODULE_SETTINGS_INCLUDED=1
    JUCE_STANDALONE_APPLICATION=0
    JUCE_DISPLAY_SPLASH_SCREEN=0
    JUCE_REPORT_APP_USAGE=0
    JUCE_WEB_BROWSER=0
    JUCE_USE_CURL=1
    JUCE_LOAD_CURL_SYMBOLS_LAZILY=1
    JUCE_PLUGINHOST_VST=0
    JUCE_PLUGINHOST_VST3=0
    JUCE_PLUGINHOST_LV2=0
    JUCE_PLUGINHOST_LADSPA=0
    JUCE_STRICT_REFCOUNTEDPOINTER=1
    $<IF:$<CONFIG:Debug>,DEBUG=1,NDEBUG=1>)
target_link_libraries (juce_modules PUBLIC
    Freetype::Freetype PkgConfig::FONTCONFIG PNG::PNG JPEG::JPEG ZLIB::ZLIB X11::X11 X11::Xext PkgConfig::VORBIS Threads::Threads ${CMAKE_DL_LIBS} rt)

# What only the instrument's window needs: the keyboard on the screen, and drawing with OpenGL
set (OpenGL_GL_PREFERENCE LEGACY)
find_package (OpenGL REQUIRED)
add_library (juce_window_modules STATIC
    ${JUCE_MODULES}/juce_audio_devices/juce_audio_devices.cpp
    ${JUCE_MODULES}/juce_audio_utils/juce_audio_utils.cpp
    ${JUCE_MODULES}/juce_opengl/juce_opengl.cpp)
target_compile_options (juce_window_modules PRIVATE -w)
target_compile_definitions (juce_window_modules PUBLIC JUCE_ALSA=0 JUCE_JACK=0)
target_link_libraries (juce_window_modules PUBLIC juce_modules OpenGL::GL)
