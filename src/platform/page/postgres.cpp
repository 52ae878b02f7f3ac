// A page can open no plain connection.
#include "platform/shared/postgres.h"

static constexpr const char* kNone = "a page reaches no database";

// Takes no text for the address of a database, whatever it holds.
bool Postgres::IsAddress(std::string_view) { return false; }
std::string Postgres::Fault(const std::string&) { return kNone; }
std::string Postgres::Name(const std::string& address) { return address; }

Postgres::Postgres(const std::string&, std::chrono::milliseconds, const std::atomic<Clock::time_point>& end)
    : end(end) {
    // No object ever comes into being here, so the members below only complete the class.
    // DatabaseWorld catches this NoAnswer and turns it into a refusal.
    throw NoAnswer(kNone);
}
bool Postgres::FinishConnecting(std::chrono::milliseconds) { return false; }
Postgres::Rows Postgres::Ask(const char*, const std::vector<Value>&) { throw NoAnswer(kNone); }
void Postgres::Listen(const std::string&) {}
void Postgres::WaitForNews(std::chrono::milliseconds) {}
// Rows without content: the count is 0 and every field is null, so the pointer is never looked at.
Postgres::Rows::Rows(pg_result*) {}
int Postgres::Rows::Count() const { return 0; }
bool Postgres::Rows::IsNull(int, int) const { return true; }
std::string_view Postgres::Rows::Text(int, int) const { return ""; }
void Postgres::Rows::Throw() const { throw NoAnswer(kNone); }
