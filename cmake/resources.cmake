# Builds the files that resources/table.txt names into a folder's object library, for src/platform/system/resources.h to find.
function(morvelant_resources target)
    set(folder ${PROJECT_SOURCE_DIR}/resources)
    set(assembly ${PROJECT_BINARY_DIR}/resources.S)
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${folder}/table.txt)

    set(contents "")
    set(table "")
    set(files "")
    file(STRINGS ${folder}/table.txt lines REGEX "^[^#]")
    foreach(line IN LISTS lines)
        if(NOT line MATCHES "^([A-Z]+) +([0-9]+) +([^ ]+)$")
            message(FATAL_ERROR "resources/table.txt: not a type, an id and a file: ${line}")
        endif()
        set(name ${CMAKE_MATCH_1}_${CMAKE_MATCH_2})
        set(file ${folder}/${CMAKE_MATCH_3})
        list(APPEND files ${file})
        string(APPEND contents
            "${name}_type: .string \"${CMAKE_MATCH_1}\"\n"
            ".balign 16\n${name}: .incbin \"${file}\"\n${name}_end: .byte 0\n")
        string(APPEND table ".quad ${name}_type, ${CMAKE_MATCH_2}, ${name}, ${name}_end - ${name}\n")
    endforeach()

    file(CONFIGURE OUTPUT ${assembly} @ONLY CONTENT [[
.section .rodata
@contents@
.section .data.rel.ro, "aw"
.balign 8
.globl BuiltInResources, BuiltInResourcesEnd
.hidden BuiltInResources, BuiltInResourcesEnd
BuiltInResources:
@table@
BuiltInResourcesEnd:
.section .note.GNU-stack, "", @progbits
]])
    set_source_files_properties(${assembly} PROPERTIES OBJECT_DEPENDS "${files}")
    target_sources(${target} PRIVATE ${assembly})
endfunction()
