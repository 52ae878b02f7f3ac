// A page can open no plain connection. The world that it shares is the one of the server that has sent it.
#include "platform/shared/postgres.h"

static constexpr const char* kNone = "a page reaches no database";

bool Postgres::IsAddress(std::string_view text) {
    return text.starts_with("ws://") || text.starts_with("wss://");
}
std::string Postgres::Fault(const std::string&) { return ""; }
// The host: the browser keeps a record for each.
std::string Postgres::Name(const std::string& address) {
    const size_t host = address.find("//") + 2;
    return address.substr(host, address.find('/', host) - host);
}

Postgres::Postgres(const std::string&, std::chrono::milliseconds, const std::atomic<Clock::time_point>& end)
    : end(end) {
    throw Lost(kNone);
}
bool Postgres::IsConnected(std::chrono::milliseconds) { return false; }
Postgres::Rows Postgres::Ask(const char*, const std::vector<Value>&) { throw Lost(kNone); }
void Postgres::Listen(const std::string&) {}
void Postgres::WaitForNews(std::chrono::milliseconds) {}
Postgres::Rows::Rows(pg_result*) {}
int Postgres::Rows::Count() const { return 0; }
bool Postgres::Rows::IsNull(int, int) const { return true; }
std::string_view Postgres::Rows::Text(int, int) const { return ""; }
void Postgres::Rows::Throw() const { throw Lost(kNone); }
