# What the page loads: game.js with game.wasm, and unpacker.js with unpacker.wasm, which its worker runs.

# Each frame runs through engine and battle. The others cost a phone more by their size than by their speed.
foreach(source ${GAME_SOURCES})
  if(NOT source MATCHES "src_(engine|battle)")
    set_property(SOURCE ${source} APPEND PROPERTY COMPILE_OPTIONS -mllvm -inline-threshold=10 -fno-unroll-loops)
  endif()
endforeach()

# The linker would copy whatever has one caller into it. Browsers make each function fast as a whole, and what runs each
# frame all at once: with all that it seldom does, that takes some 30 MB.
set(LINK -O2 -sALLOW_MEMORY_GROWTH -sBINARYEN_EXTRA_PASSES=--one-caller-inline-max-function-size=150)
target_link_options(game PRIVATE ${LINK} -Wl,--wrap=_ZSt9terminatev,--wrap=__cxa_throw -sINITIAL_MEMORY=64MB -sMAXIMUM_MEMORY=1GB -sENVIRONMENT=web,node -lnodefs.js
    -sFORCE_FILESYSTEM -sEXPORTED_RUNTIME_METHODS=FS,addRunDependency,removeRunDependency,ccall,UTF8ToString)
set_target_properties(game PROPERTIES SUFFIX .js
    LINK_FLAGS "'-sDEFAULT_LIBRARY_FUNCS_TO_INCLUDE=$autoResumeAudioContext,$dynCall'")

set(FIRST ${CMAKE_SOURCE_DIR}/web/program/unpacker_first.js)
add_executable(unpacker web/program/unpacker.cpp)
target_link_libraries(unpacker PRIVATE vorbis webp cxx)
target_link_options(unpacker PRIVATE ${LINK} -sFILESYSTEM=0 -sENVIRONMENT=worker "SHELL:--pre-js ${FIRST}")
set_target_properties(unpacker PROPERTIES SUFFIX .js LINK_DEPENDS ${FIRST})

# Opens what the page brings first.
add_executable(opener web/program/opener.c)
target_link_libraries(opener PRIVATE brotli)
target_link_options(opener PRIVATE -Oz -sALLOW_MEMORY_GROWTH -sSTANDALONE_WASM -sERROR_ON_UNDEFINED_SYMBOLS=0 --no-entry)
set_target_properties(opener PROPERTIES SUFFIX .wasm LINKER_LANGUAGE CXX)
