# How CMake compiles for browsers. emcc would start Python for each file, so it only links.
set(CMAKE_SYSTEM_NAME Generic)
set(CMAKE_SYSTEM_PROCESSOR wasm32)
set(EMSCRIPTEN ON)

set(CMAKE_C_COMPILER clang-14)
set(CMAKE_CXX_COMPILER clang++-14)
set(CMAKE_AR /usr/bin/llvm-ar-14)
set(CMAKE_RANLIB /usr/bin/llvm-ranlib-14)
set(CMAKE_TRY_COMPILE_TARGET_TYPE STATIC_LIBRARY)

# What `em++ --cflags -fwasm-exceptions -sSUPPORT_LONGJMP=wasm` answers, without its headers of an older SDL.
set(SYSROOT /usr/share/emscripten/cache/sysroot)
set(FLAGS "--target=wasm32-unknown-emscripten --sysroot=${SYSROOT} -isystem ${SYSROOT}/include/compat -DEMSCRIPTEN \
-D__EMSCRIPTEN_major__=3 -D__EMSCRIPTEN_minor__=1 -D__EMSCRIPTEN_tiny__=6 -Dunix -D__unix -D__unix__ -fvisibility=default \
-mllvm -combiner-global-alias-analysis=false -mllvm -disable-lsr -mllvm -wasm-enable-sjlj -fwasm-exceptions")
set(CMAKE_C_FLAGS_INIT "${FLAGS}")
# A page ends without its globals' destructors: thousands of functions that nobody would call.
set(CMAKE_CXX_FLAGS_INIT "${FLAGS} -O2 -fno-threadsafe-statics -fno-c++-static-destructors")

set(CMAKE_CXX_LINK_EXECUTABLE "${CMAKE_COMMAND} -E env NODE_PATH=/usr/share/nodejs EMSDK_PYTHON=/usr/bin/python3 em++ \
-fwasm-exceptions -sSUPPORT_LONGJMP=wasm <LINK_FLAGS> <OBJECTS> -o <TARGET> <LINK_LIBRARIES>")
