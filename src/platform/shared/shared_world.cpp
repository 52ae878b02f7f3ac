/*
 * Tells by the scheme whether an address leads straight to a database or to the server of a page,
 * and makes the world that fits. Fault comes before At, which throws when a page's address cannot
 * be read.
 */
#include "platform/shared/shared_world.h"

#include "platform/shared/database_world.h"
#include "platform/shared/page_address.h"
#include "platform/shared/served_world.h"

bool SharedWorld::IsAddress(std::string_view text) {
    return Postgres::IsAddress(text) || text.starts_with("http://") || text.starts_with("https://");
}

std::string SharedWorld::Fault(const std::string& address) {
    if (Postgres::IsAddress(address)) return Postgres::Fault(address);
    // A text that is no address at all has no fault here; IsAddress sorts it out.
    return !IsAddress(address) || PageAddress::Of(address)
               ? ""
               : "the address of the world cannot be read; it looks like https://HOST or http://HOST:PORT";
}

std::unique_ptr<SharedWorld> SharedWorld::At(const std::string& address) {
    if (Postgres::IsAddress(address)) return std::make_unique<DatabaseWorld>(address);
    return std::make_unique<ServedWorld>(PageAddress::Of(address).value());
}
