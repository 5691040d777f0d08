# embed_data (target NAMESPACE name FILES file...)
#
# Puts the files' bytes into the target and declares each in "name.h" as
#     namespace name { extern const EmbeddedFile file_name; }
# where file_name is the file's name with every character that C++ does not allow replaced by '_'. find ("file_name") looks one
# up, and answers null for a name that there isn't.

function (embed_data target)
    cmake_parse_arguments (arg "" "NAMESPACE" "FILES" ${ARGN})

    set (folder ${CMAKE_BINARY_DIR}/embedded/${target})
    set (declarations "")
    set (definitions "")
    set (entries "")
    set (assembly "    .section .rodata\n")

    foreach (file IN LISTS arg_FILES)
        get_filename_component (path ${file} ABSOLUTE)
        get_filename_component (name ${file} NAME)
        string (MAKE_C_IDENTIFIER ${name} name)
        set (symbol embedded_${arg_NAMESPACE}_${name})

        string (APPEND declarations "extern const EmbeddedFile ${name};\n")
        string (APPEND definitions
            "extern \"C\" const char ${symbol}[], ${symbol}_end[];\n"
            "const EmbeddedFile ${arg_NAMESPACE}::${name} { ${symbol}, (int) (${symbol}_end - ${symbol}) };\n")
        string (APPEND entries "    if (name == \"${name}\")\n        return &${name};\n\n")
        string (APPEND assembly
            "    .balign 16\n    .globl ${symbol}\n    .hidden ${symbol}\n${symbol}:\n    .incbin \"${path}\"\n"
            "    .globl ${symbol}_end\n    .hidden ${symbol}_end\n${symbol}_end:\n    .byte 0\n")
        list (APPEND paths ${path})
    endforeach()

    string (APPEND assembly "    .section .note.GNU-stack,\"\",%progbits\n")

    file (CONFIGURE OUTPUT ${folder}/${arg_NAMESPACE}.h CONTENT
"#pragma once
#include \"platform/files/EmbeddedFile.h\"

#include <string_view>

namespace ${arg_NAMESPACE}
{
${declarations}
const EmbeddedFile* find (std::string_view name);
}
")
    file (CONFIGURE OUTPUT ${folder}/${arg_NAMESPACE}.cpp CONTENT
"#include \"${arg_NAMESPACE}.h\"

${definitions}
const EmbeddedFile* ${arg_NAMESPACE}::find (std::string_view name)
{
${entries}    return nullptr;
}
")
    file (CONFIGURE OUTPUT ${folder}/${arg_NAMESPACE}_bytes.S CONTENT "${assembly}" @ONLY)

    target_sources (${target} PRIVATE ${folder}/${arg_NAMESPACE}.cpp ${folder}/${arg_NAMESPACE}_bytes.S)
    set_source_files_properties (${folder}/${arg_NAMESPACE}_bytes.S PROPERTIES OBJECT_DEPENDS "${paths}")
    target_include_directories (${target} PUBLIC ${folder} ${CMAKE_SOURCE_DIR})
endfunction()
