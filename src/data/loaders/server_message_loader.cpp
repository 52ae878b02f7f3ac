// The codes with which servers refuse something, and a text for each.
#include "data/data_storage.h"
#include "data/text/server_messages.h"

class ServerMessageLoader final : public DataLoader {
    void LoadData(TableLoad& load) override {
        LoadMessage<ServerMessageModel>(load, "server_message/server_message_text_asset",
                                        "ServerMessageModel");
        LoadMessage<GiftCodeServerMessageModel>(load, "server_message/gift_code_message_text_asset",
                                                "GiftCodeServerMessageModel");
    }

    // Reads one server's table and hands it over under the key that a default-made T carries, so
    // each model must set its key without any row being read.
    template <class T>
    static void LoadMessage(TableLoad& load, std::string_view path, const std::string& name) {
        const size_t faults = load.faults.size();
        IMessageProvider::Messages messages;
        // For a code that comes twice emplace keeps the first row and returns false, which is how
        // the repetition is noticed.
        for (const T& row : CSVReader::ReadAndParseData<T>(load.Read(path)))
            if (!messages.emplace(row.code, row).second)
                load.Fault(path, "code: " + std::to_string(row.code) + " comes twice");
        // Any fault, in a cell or by a repeated code, discards all texts of this server, and the
        // empty set is what gets handed over.
        if (load.faults.size() > faults) messages.clear();
        ServerMessages::_messageProvider->SetServerMessage(ServerOf(T().key), std::move(messages));
        Log::Info("message: " + name);
    }
};
DATA_LOADER(ServerMessageLoader, LoadOrder::Own);
