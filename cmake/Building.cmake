# How libraries and programs are built: compiler options and the precompiled headers.

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_CXX_SCAN_FOR_MODULES OFF)
set(CMAKE_OPTIMIZE_DEPENDENCIES ON)

# No fused multiply-add: the same game gives the same turn on every processor.
add_compile_options("$<$<COMPILE_LANGUAGE:CXX>:-Wall;-Wextra;-ffp-contract=off>")
# Newer compilers object to {.Field = 1} that leaves the other fields at their defaults.
add_compile_options(-Wno-missing-field-initializers)
add_compile_options("$<$<COMPILE_LANG_AND_ID:CXX,Clang>:SHELL:-Xclang -fno-pch-timestamp>")

include_directories(${PROJECT_SOURCE_DIR}/src)

find_program(CCACHE ccache)
if(CCACHE)
    set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_SLOPPINESS=pch_defines,time_macros CCACHE_DEPEND=1 ${CCACHE})
endif()
find_program(MOLD mold)
if(MOLD)
    add_link_options(-fuse-ld=mold)
endif()

# Thin archives name their objects and do not copy them.
set(CMAKE_CXX_ARCHIVE_CREATE "<CMAKE_AR> qcT <TARGET> <OBJECTS>")
set(CMAKE_CXX_ARCHIVE_FINISH "")

file(CONFIGURE OUTPUT ${PROJECT_BINARY_DIR}/Empty.cpp CONTENT "")

# zek_precompiled(name header): a target whose precompiled header others reuse.
function(zek_precompiled name header)
    add_library(${name} OBJECT ${PROJECT_BINARY_DIR}/Empty.cpp)
    target_precompile_headers(${name} PRIVATE ${PROJECT_SOURCE_DIR}/${header})
endfunction()
zek_precompiled(standard_headers cmake/StandardHeaders.h)
zek_precompiled(game_headers cmake/GameHeaders.h)

add_custom_target(check_layers ALL COMMAND ${PROJECT_SOURCE_DIR}/tools/check-layers)

# zek_library(folder needs...): every .cpp file of src/<folder>, with the headers that `precompiled` names.
function(zek_library folder)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/src/${folder}/*.cpp)
    list(FILTER sources EXCLUDE REGEX "/shell/main/")
    add_library(${folder} STATIC ${sources} ${PROJECT_BINARY_DIR}/Empty.cpp)
    target_link_libraries(${folder} PUBLIC ${ARGN})
    target_precompile_headers(${folder} REUSE_FROM ${precompiled})
endfunction()

# zek_program(name SOURCES files... NEEDS libraries... [HEADERS target with the precompiled header])
function(zek_program name)
    cmake_parse_arguments(PARSE_ARGV 1 program "" HEADERS "SOURCES;NEEDS")
    if(NOT program_HEADERS)
        set(program_HEADERS standard_headers)
    endif()
    add_executable(${name} ${program_SOURCES})
    target_link_libraries(${name} PRIVATE ${program_NEEDS})
    target_precompile_headers(${name} REUSE_FROM ${program_HEADERS})
endfunction()
