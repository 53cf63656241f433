# cmake -DINCLUDE=... -DOUTPUT=... -DCALLS=... -P border.cmake: puts the guards of api/border.h around every function of
# the interface.
#
# Inside the engine the functions of morvelant.h and morvelant_windows.h have C++ names. What hosts call are those made
# here, with the C names. CALLS gets a line for each function of the engine, with the names of its parameters:
# tests/fuzz/monkey.cpp calls them all.
set(code "#include \"api/border.h\"\n\n#include \"morvelant.h\"\n#include \"morvelant_windows.h\"\n")
set(calls "")
foreach(header morvelant morvelant_windows)
    file(READ ${INCLUDE}/${header}.h text)
    string(REGEX REPLACE "/\\*([^*]|\\*+[^*/])*\\*+/" "" text "${text}")
    string(REGEX REPLACE "#[^\n]*" "" text "${text}")
    string(REPLACE ";" "@" text "${text}")
    string(REGEX REPLACE "[ \n]+" " " text "${text}")
    string(REGEX MATCHALL "MORVELANT_API [^@]*\\([^@]*\\)@" functions "${text}")
    # Windows are no handles of the engine, and their procedures look after those themselves.
    set(guard KwWithMemory)
    if(header STREQUAL "morvelant")
        set(guard KwGuarded)
    endif()

    foreach(function IN LISTS functions)
        if(NOT function MATCHES "MORVELANT_API (.*[ *])([A-Za-z0-9_]+)\\((.*)\\)@")
            message(FATAL_ERROR "No function of the interface: ${function}")
        endif()
        set(result "${CMAKE_MATCH_1}")
        set(name ${CMAKE_MATCH_2})
        set(parameters "${CMAKE_MATCH_3}")
        # The last word of each parameter is its name.
        string(REGEX REPLACE "[^,]*[ *]([A-Za-z0-9_]+) *(,|$)" "\\1\\2 " arguments "${parameters}")
        if(parameters STREQUAL "void")
            set(arguments "")
        endif()
        string(STRIP "${arguments}" arguments)
        if(arguments MATCHES "[^A-Za-z0-9_, ]|int32_t|double")
            message(FATAL_ERROR "${name}: every parameter needs a name")
        endif()
        string(APPEND code
            "\nextern \"C\" MORVELANT_EXPORT ${result}Border_${name}(${parameters}) __asm__(\"${name}\");\n"
            "${result}Border_${name}(${parameters}) { return ${guard}([&] { return ${name}(${arguments}); }); }\n")
        if(header STREQUAL "morvelant")
            string(APPEND calls "CALL(${name}, \"${arguments}\")\n")
        endif()
    endforeach()
endforeach()
file(WRITE ${OUTPUT} "${code}")
file(WRITE ${CALLS} "${calls}")
