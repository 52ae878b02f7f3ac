# The libraries from their sources, which fetch_libraries gets, and without what the game does not use. Their own
# configuration asks the compiler hundreds of questions, and each answer takes seconds here.
enable_language(C)
set(CMAKE_C_COMPILER_LAUNCHER ${CMAKE_CXX_COMPILER_LAUNCHER})
set(FROM ${CMAKE_SOURCE_DIR}/build/libraries)
set(MADE ${CMAKE_BINARY_DIR}/headers)
set(CXX_LIBRARY ${FROM}/llvm-toolchain-16/libcxx)

# The compiler's own C++ library is too old for C++20.
add_compile_options($<$<COMPILE_LANGUAGE:CXX>:-nostdinc++>)
include_directories(SYSTEM web/program/headers ${CXX_LIBRARY}/include)
add_compile_options("$<$<COMPILE_LANGUAGE:CXX>:SHELL:-isystem /usr/share/emscripten/system/lib/libcxxabi/include>")

file(MAKE_DIRECTORY ${MADE})
file(CREATE_LINK /usr/include/nlohmann ${MADE}/nlohmann SYMBOLIC)
file(CREATE_LINK ${FROM}/nettle ${MADE}/nettle SYMBOLIC)
file(CONFIGURE OUTPUT ${MADE}/ogg/config_types.h CONTENT "#include <stdint.h>
typedef int16_t ogg_int16_t; typedef uint16_t ogg_uint16_t; typedef int32_t ogg_int32_t; typedef uint32_t ogg_uint32_t;
typedef int64_t ogg_int64_t; typedef uint64_t ogg_uint64_t;
")
file(CONFIGURE OUTPUT ${MADE}/version.h CONTENT "")
file(CONFIGURE OUTPUT ${MADE}/config.h CONTENT "")

add_library(libraries INTERFACE)
# library NAME FOLDER [FILES patterns] [WITHOUT regex] [HEADERS folders] [FLAGS flags]
function(library name folder)
  cmake_parse_arguments(L "" "WITHOUT" "FILES;HEADERS;FLAGS" ${ARGN})
  list(TRANSFORM L_FILES PREPEND ${FROM}/${folder}/)
  list(TRANSFORM L_HEADERS PREPEND ${FROM}/${folder}/)
  file(GLOB sources ${L_FILES})
  if(L_WITHOUT)
    list(FILTER sources EXCLUDE REGEX "/(${L_WITHOUT})\\.c")
  endif()
  add_library(${name} STATIC ${sources})
  target_include_directories(${name} SYSTEM PUBLIC ${L_HEADERS} ${MADE})
  target_compile_options(${name} PRIVATE -w -O2 ${L_FLAGS})
  target_link_libraries(libraries INTERFACE ${name})
endfunction()

library(cxx llvm-toolchain-16/libcxx/src FILES *.cpp filesystem/*.cpp ryu/*.cpp WITHOUT "bind|int128_builtins|legacy_debug_handler"
    FLAGS -I${CXX_LIBRARY}/src -I/usr/share/emscripten/system/lib/libcxxabi/include -DLIBCXX_BUILDING_LIBCXXABI=1
    -D_LIBCPP_BUILDING_LIBRARY -D_LIBCPP_DISABLE_VISIBILITY_ANNOTATIONS)
library(z zlib FILES *.c HEADERS . FLAGS -DHAVE_UNISTD_H -DHAVE_HIDDEN)
library(ogg libogg FILES src/*.c HEADERS include)
library(vorbis libvorbis FILES lib/*.c WITHOUT "barkmel|tone|psytune|vorbisenc|misc" HEADERS include FLAGS -I${FROM}/libvorbis/lib)
# Browsers compute four pixels at once with what is written for other processors.
library(webp libwebp FILES src/dec/*.c src/dsp/*.c src/utils/*.c HEADERS src FLAGS -I${FROM}/libwebp -msimd128 -D__SSE__ -D__SSE2__
    -DWEBP_REDUCE_CSP)
library(freetype freetype HEADERS include
    FILES src/base/ftbase.c src/base/ftbbox.c src/base/ftbitmap.c src/base/ftglyph.c src/base/ftinit.c src/base/ftstroke.c
          src/base/ftsynth.c src/base/ftsystem.c src/base/ftdebug.c src/base/ftmm.c src/cff/cff.c src/gzip/ftgzip.c
          src/psaux/psaux.c src/pshinter/pshinter.c src/psnames/psnames.c src/sfnt/sfnt.c src/smooth/smooth.c src/truetype/truetype.c
    FLAGS -DFT2_BUILD_LIBRARY -DFT_CONFIG_OPTION_SYSTEM_ZLIB "-DFT_CONFIG_MODULES_H=<ftmodule.h>")
library(harfbuzz harfbuzz/src FILES harfbuzz.cc HEADERS . FLAGS -DHAVE_FREETYPE -fno-rtti -fno-exceptions
    -DHB_NO_AAT -DHB_NO_BUFFER_MESSAGE -DHB_NO_BUFFER_SERIALIZE -DHB_NO_BUFFER_VERIFY -DHB_NO_COLOR -DHB_NO_DRAW -DHB_NO_MATH -DHB_NO_META
    -DHB_NO_METRICS -DHB_NO_NAME -DHB_NO_STYLE -DHB_NO_VAR -DHB_NO_VERTICAL)
library(SDL2 libsdl2 HEADERS include FLAGS -DNDEBUG -DSDL_LEAN_AND_MEAN
    FILES src/*.c src/atomic/*.c src/audio/*.c src/cpuinfo/*.c src/dynapi/*.c src/events/*.c src/file/*.c src/haptic/*.c
          src/joystick/*.c src/power/*.c src/render/*.c src/sensor/*.c src/stdlib/*.c src/thread/*.c src/timer/*.c src/video/*.c
          src/locale/*.c src/misc/*.c src/hidapi/*.c src/render/opengles2/*.c src/render/software/*.c src/video/emscripten/*.c
          src/video/dummy/*.c src/video/yuv2rgb/*.c src/audio/emscripten/*.c src/audio/dummy/*.c src/audio/disk/*.c
          src/joystick/emscripten/*.c src/joystick/virtual/*.c src/power/emscripten/*.c src/filesystem/emscripten/*.c
          src/locale/emscripten/*.c src/misc/emscripten/*.c src/sensor/dummy/*.c src/haptic/dummy/*.c src/main/dummy/*.c
          src/loadso/dlopen/*.c src/timer/unix/*.c src/thread/generic/*.c)
library(SDL2_image libsdl2-image FILES IMG*.c HEADERS . FLAGS -DSDL_IMAGE_SAVE_PNG=1)
library(SDL2_mixer libsdl2-mixer FILES src/*.c src/codecs/load_*.c src/codecs/mp3utils.c src/codecs/music_*.c
    HEADERS include FLAGS -I${FROM}/libsdl2-mixer/src -I${FROM}/libsdl2-mixer/src/codecs -DMUSIC_WAV -DMUSIC_OGG)
library(pugixml pugixml FILES src/pugixml.cpp HEADERS src)
library(fmt fmtlib FILES src/format.cc src/os.cc HEADERS include)
library(datrie libdatrie FILES datrie/*.c HEADERS .)
library(thai libthai FILES src/libthai.c src/*/*.c HEADERS include FLAGS "-DDICT_DIR=\"/content\"")
library(nettle nettle HEADERS .
    FILES sha256*.c md5.c md5-compress.c aes-*internal.c aes-*table.c aes128*.c cbc.c hmac.c hmac-md5.c hmac-sha256.c memxor.c memxor3.c
          pbkdf2.c pbkdf2-hmac-sha256.c base64-encode.c base64-decode.c write-be32.c write-le32.c write-le64.c)
library(brotli brotli FILES c/common/*.c c/dec/*.c HEADERS c/include)
# With -O2 it is half as long again, and a browser holds some five times a program's length in memory.
library(sqlite3 sqlite3/one_file FILES sqlite3.c HEADERS . FLAGS -Os -DSQLITE_THREADSAFE=0 -DSQLITE_OMIT_LOAD_EXTENSION)

foreach(name freetype SDL2_image SDL2_mixer vorbis thai harfbuzz)
  target_link_libraries(${name} PUBLIC z)
endforeach()
target_link_libraries(SDL2_image PUBLIC SDL2)
target_link_libraries(harfbuzz PUBLIC freetype)
target_link_libraries(vorbis PUBLIC ogg)
target_link_libraries(SDL2_mixer PUBLIC SDL2 vorbis)
target_link_libraries(thai PUBLIC datrie)
