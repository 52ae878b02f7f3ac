// The answers of web services that the game tells apart.
#pragma once

namespace HttpCode {
inline constexpr int SUCCESS = 200;
inline constexpr int BAD_REQUEST = 400;
inline constexpr int FORBIDDEN = 403;
inline constexpr int NOT_FOUND = 404;
inline constexpr int REQUEST_TIMEOUT = 408;
inline constexpr int NOT_CONNECT_INTERNET = 455;
inline constexpr int INTERNAL_SERVER_ERROR = 500;
inline constexpr int SERVER_ERROR_NORMAL = 504;
}  // namespace HttpCode
