# How libraries and programs are built: compiler options, the precompiled headers, placeholders.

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
add_compile_options("$<$<COMPILE_LANG_AND_ID:ASM,Clang>:-Wno-unused-command-line-argument>")

include_directories(${PROJECT_SOURCE_DIR}/src)

find_program(CCACHE ccache)
if(CCACHE)
    set(CMAKE_CXX_COMPILER_LAUNCHER env CCACHE_SLOPPINESS=pch_defines,time_macros CCACHE_DEPEND=1 ${CCACHE})
endif()
find_program(MOLD mold)
if(CMAKE_CXX_FLAGS MATCHES "-flto")
    add_link_options(-fuse-ld=lld) # mold misses symbols where only some files are optimised together
elseif(MOLD)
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
zek_precompiled(screen_headers cmake/ScreenHeaders.h)

add_custom_target(check_layers ALL COMMAND ${PROJECT_SOURCE_DIR}/tools/check-layers)

# zek_library(folder needs...) or zek_library(name FOLDER folder NEEDS needs...): every .cpp file of src/<folder> and
# its rooms, with the headers that `precompiled` names. Rooms that are libraries of their own are left out.
set(own_rooms "/(platform/media|platform/net|shell/headless|shell/main)/")
function(zek_library name)
    cmake_parse_arguments(PARSE_ARGV 1 library "" FOLDER NEEDS)
    if(NOT library_FOLDER)
        set(library_FOLDER ${name})
        set(library_NEEDS ${library_UNPARSED_ARGUMENTS})
    endif()
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/src/${library_FOLDER}/*.cpp)
    if(NOT "/${library_FOLDER}/" MATCHES "${own_rooms}")
        list(FILTER sources EXCLUDE REGEX "${own_rooms}")
    endif()
    add_library(${name} STATIC ${sources} ${PROJECT_BINARY_DIR}/Empty.cpp)
    target_link_libraries(${name} PUBLIC ${library_NEEDS})
    target_precompile_headers(${name} REUSE_FROM ${precompiled})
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
