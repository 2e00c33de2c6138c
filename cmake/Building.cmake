# How libraries and programs are built: compiler options and the precompiled headers.

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_CXX_SCAN_FOR_MODULES OFF)
set(CMAKE_OPTIMIZE_DEPENDENCIES ON)

# No fused multiply-add: the same game gives the same turn on every processor.
add_compile_options("$<$<COMPILE_LANGUAGE:CXX>:-Wall;-Wextra;-ffp-contract=off>")
add_compile_options("$<$<COMPILE_LANG_AND_ID:CXX,Clang>:SHELL:-Xclang -fno-pch-timestamp>")

# Headers are named from the build folder, where the compiler runs, so that precompiled ones fit any checkout.
file(RELATIVE_PATH root ${PROJECT_BINARY_DIR} ${PROJECT_SOURCE_DIR}/)
add_compile_options(-I${root}src)

find_program(CCACHE ccache)
if(CCACHE)
    # No path of the checkout enters the hash: a second checkout finds what the first has compiled.
    set(CMAKE_CXX_COMPILER_LAUNCHER env PWD=/proc/self/cwd CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime
        CCACHE_DEPEND=1 CCACHE_NOHASHDIR=1 CCACHE_BASEDIR=${PROJECT_SOURCE_DIR} ${CCACHE})
endif()
if(CMAKE_CXX_COMPILER_ID STREQUAL Clang)
    # CMake's own spelling puts a path where ccache cannot see it; zek_precompiled names the header instead.
    set(CMAKE_CXX_COMPILE_OPTIONS_CREATE_PCH -Xclang -emit-pch -x c++-header)
    set(CMAKE_CXX_COMPILE_OPTIONS_USE_PCH -include-pch <PCH_FILE>)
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
    # Outside its depend mode ccache makes the source's path relative too, so no checkout is named in the result.
    list(REMOVE_ITEM CMAKE_CXX_COMPILER_LAUNCHER CCACHE_DEPEND=1)
    set_target_properties(${name} PROPERTIES CXX_COMPILER_LAUNCHER "${CMAKE_CXX_COMPILER_LAUNCHER}")
    target_compile_options(${name} PRIVATE -include ${root}${header})
endfunction()
zek_precompiled(standard_headers cmake/StandardHeaders.h)
zek_precompiled(game_headers cmake/GameHeaders.h)

add_custom_target(check_layers ALL COMMAND ${PROJECT_SOURCE_DIR}/tools/check-layers)

# zek_library(folder needs...): every .cpp file of src/<folder>, with the headers that `precompiled` names.
function(zek_library folder)
    file(GLOB sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/src/${folder}/*.cpp)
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
