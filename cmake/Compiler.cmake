# How all of our code is compiled.

if (NOT CMAKE_BUILD_TYPE)
    set (CMAKE_BUILD_TYPE Release CACHE STRING "Build type" FORCE)
endif()

set (CMAKE_CXX_STANDARD 17)
set (CMAKE_CXX_STANDARD_REQUIRED ON)
set (CMAKE_CXX_EXTENSIONS OFF)
set (CMAKE_POSITION_INDEPENDENT_CODE ON)
set (CMAKE_CXX_VISIBILITY_PRESET hidden)
set (CMAKE_C_VISIBILITY_PRESET hidden)
set (CMAKE_VISIBILITY_INLINES_HIDDEN ON)
set (CMAKE_EXPORT_COMPILE_COMMANDS ON)

find_program (CCACHE ccache)
if (CCACHE)
    set (CMAKE_CXX_COMPILER_LAUNCHER ${CCACHE})
    set (CMAKE_C_COMPILER_LAUNCHER ${CCACHE})
endif()

# Ninja takes a path to end at one of these. It wouldn't find what a file was made of, and would make it anew each time: there, paths
# begin at the build folder.
if (CMAKE_SOURCE_DIR MATCHES "[&']")
    string (REGEX REPLACE "[^A-Za-z0-9/]+" "[^/]*" folder ${CMAKE_SOURCE_DIR})
    foreach (language IN ITEMS CXX ASM)
        list (APPEND CMAKE_${language}_COMPILE_OBJECT "sed -i 's,${folder}/,../,g' <OBJECT>.d")
    endforeach()
endif()

# SANITIZE=address,undefined or SANITIZE=thread builds everything with these sanitizers, and the C++ library with its assertions.
set (SANITIZE "" CACHE STRING "Sanitizers to build with, comma separated")
if (SANITIZE)
    add_compile_options (-fsanitize=${SANITIZE} -fno-omit-frame-pointer -g -D_GLIBCXX_ASSERTIONS)
    add_link_options (-fsanitize=${SANITIZE})
endif()

# Warnings for our own code; JUCE's sources are compiled without them.
add_library (own_code INTERFACE)
target_include_directories (own_code INTERFACE ${CMAKE_SOURCE_DIR})
target_compile_options (own_code INTERFACE -Wall -Wextra -Wshadow -Wno-unused-parameter -Wno-dangling-pointer)

# Nothing here reads errno or floating-point exceptions after a calculation, and their upkeep keeps loops from becoming
# vector code. Results stay the same.
target_compile_options (own_code INTERFACE -fno-math-errno -fno-trapping-math)
