/*
 * Splits a table text once into views of its cells and then fills records from them. The
 * constructor cuts the text in place, so the views in `columns` and `cells` point into the table's
 * own `text` and live no longer than the table. Reading a record goes through PlanOf, which
 * matches columns to fields once per type, then ReadInto and ReadValue; single cells go through
 * Find and ReadCell. All these paths report through Fault and mark the columns they touch in
 * `isRead`, which the destructor of a strict table checks at the end.
 */
#include "data/csv.h"

#include "data/names/columns.h"
#include "engine/core/log.h"

CsvTable::CsvTable(std::string name, std::string given, std::vector<std::string>* faults, bool isStrict)
    : name(std::move(name)), text(std::move(given)), faults(faults), isStrict(isStrict) {
    char* at = text.data();
    char* const end = at + text.size();
    if (text.starts_with("\xEF\xBB\xBF")) at += 3;  // the mark that some editors put first
    const bool hasCommas = text.find('|') != std::string::npos;
    cells.reserve(text.size() / 3);
    // Letters and digits lie above the comma.
    auto isEnd = [](char c) { return c <= ',' && (c == ',' || c == '\n' || c == '\r'); };

    // `number` also counts the lines that give no row, so a fault names the line that an editor
    // shows. "\r\n" ends one line, not two.
    for (int number = 1; at < end; ++number) {
        char* lineEnd = at;
        const auto first = static_cast<uint32_t>(cells.size());
        // A comma at the very end of the text still gives a last, empty cell, since the loop goes
        // round once more with `cell` at `end`.
        for (char* cell = at;; cell = lineEnd + 1) {
            lineEnd = cell;
            while (lineEnd < end && !isEnd(*lineEnd)) ++lineEnd;
            char *from = cell, *to = lineEnd;
            if (number > 1) {
                while (from < to && *from == '"') ++from;
                while (from < to && to[-1] == '"') --to;
                // Only after the cell has been cut out, or the new comma would split it: a|b
                // becomes a,b in one cell.
                if (hasCommas) std::replace(from, to, '|', ',');
            }
            cells.emplace_back(from, to - from);
            if (lineEnd >= end || *lineEnd != ',') break;
        }
        at = lineEnd + 1;
        if (lineEnd < end && *lineEnd == '\r' && at < end && *at == '\n') ++at;

        if (number == 1) columns = cells;
        if (number == 1 || cells[first].empty())
            cells.resize(first);  // the names, an empty line, or one without a first cell
        else
            rows.push_back({number, first, static_cast<uint32_t>(cells.size()) - first});
    }
    isRead.resize(columns.size());
}

void CsvTable::Fault(int line, std::string_view column, std::string_view what) const {
    std::string message = name;
    if (line > 0) message += ":" + std::to_string(line);
    message += ": ";
    if (!column.empty()) (message += column) += ": ";
    message += what;
    if (faults)
        faults->push_back(std::move(message));
    else
        Log::Error(message);
}

// Whoever collects the faults has to keep the list alive until the table is gone, since these are
// added only here.
CsvTable::~CsvTable() {
    for (size_t i = 0; isStrict && i < columns.size(); ++i)
        if (!isRead[i]) Fault(0, columns[i], "nothing reads this column");
}

// The plan is made when the first row of a type is read, so a missing column is reported once and
// not for each row. `plans` is a deque because references to earlier plans must stay valid when
// another is added.
const CsvTable::Plan& CsvTable::PlanOf(const TypeInfo& type) const {
    for (const Plan& plan : plans)
        if (plan.type == &type) return plan;
    Plan& plan = plans.emplace_back();
    plan.type = &type;
    plan.cells.reserve(columns.size());
    for (const FieldInfo& field : type.fields) {
        if (field.isRuntime) continue;
        const CellType way = field.value == &ValueOf<float>()         ? CellType::Float
                             : field.value == &ValueOf<int>()         ? CellType::Whole
                             : field.value == &ValueOf<std::string>() ? CellType::Text
                                                                      : CellType::Other;
        bool isFound = false;
        // No break here: of two columns with one name both enter the plan in their order, so the
        // later one overwrites the earlier.
        for (size_t i = 0; i < columns.size(); ++i)
            if (columns[i] == field.name) {
                plan.cells.push_back({static_cast<uint32_t>(i), way, &field});
                isFound = isRead[i] = true;
            }
        if (field.isRequired && !isFound) Fault(0, field.name, "this column is missing");
    }
    return plan;
}

// The parts of a list stand between "@", in a few columns between ";".
static const ReadContext& ContextOf(std::string_view cell) {
    // A cell with both marks is split at the usual one only; "1;2;3" has three parts by the other.
    static const ReadContext usual{.separator = Column::SPLIT_LIST_CHAR}, other{.separator = ';'};
    return cell.find(';') != cell.npos && cell.find(Column::SPLIT_LIST_CHAR) == cell.npos ? other : usual;
}

bool CsvTable::ReadValue(void* value, std::string_view cell, const Cell& how) {
    switch (how.way) {
        case CellType::Float: {
            auto& number = *static_cast<float*>(value);
            if (!ParseNumber(cell, number)) return false;
            // 5 in the table becomes 0.05 in the record.
            if (how.field->isPercent) number /= 100;
            return true;
        }
        case CellType::Whole:
            return ParseNumber(cell, *static_cast<int*>(value));
        case CellType::Text: {
            auto& text = *static_cast<std::string*>(value);
            text = Trim(cell);
            std::replace(text.begin(), text.end(), ';', ',');
            return true;
        }
        default:
            if (!how.field->value->Parse(value, cell, ContextOf(cell))) return false;
            if (how.field->isPercent && how.field->value == &ValueOf<std::vector<float>>())
                for (float& entry : *static_cast<std::vector<float>*>(value)) entry /= 100;
            return true;
    }
}

void CsvTable::ReadInto(void* record, const TypeInfo& type, const Line& line) const {
    for (const Cell& how : PlanOf(type).cells) {
        const FieldInfo& field = *how.field;
        // A line may be shorter than the first one. The field then keeps the value it had, as it
        // does for an empty cell of a lenient field.
        if (how.column >= line.count) {
            if (field.isRequired) Fault(line.number, field.name, "this cell is missing");
            continue;
        }
        std::string_view cell = cells[line.first + how.column];
        if (cell.empty() && field.isLenient) continue;
        // A bad cell does not end the row, so one pass collects the faults of all its cells.
        if (!ReadValue(field.At(record), cell, how))
            Fault(line.number, field.name,
                  cell.empty() ? "is empty, needed " + field.value->Name()
                               : "\"" + std::string(cell) + "\" is no " + field.value->Name());
    }
}

// Appends to `values` without clearing it, and leaves it alone when there is no such column.
// Places in it need not match row numbers, as short lines and lenient empty cells add nothing.
void CsvTable::ReadColumn(std::string_view column, std::vector<float>& values, bool isLenient) const {
    const auto at = static_cast<size_t>(std::find(columns.begin(), columns.end(), column) - columns.begin());
    if (at == columns.size()) return;
    isRead[at] = true;
    for (const Line& line : rows) {
        if (at >= line.count) continue;
        std::string_view cell = cells[line.first + at];
        if (cell.empty() && isLenient) continue;
        if (!ParseNumber(cell, values.emplace_back()))
            Fault(line.number, column, "\"" + std::string(cell) + "\" is no number");
    }
}

// When the line is too short for the later column, the search goes on to an earlier one of the
// same name. The view that is answered points into the table.
std::optional<std::string_view> CsvRow::Find(std::string_view column) const {
    for (size_t i = table.columns.size(); i-- > 0;) {  // of two columns with one name the later one counts
        if (table.columns[i] != column) continue;
        table.isRead[i] = true;
        if (i < line.count) return table.cells[line.first + i];
    }
    return std::nullopt;
}

// No field is known here, so percents stay as written; GetShare divides them.
bool CsvRow::ReadCell(std::string_view column, std::string_view cell, void* value,
                      const ValueType& type) const {
    if (type.Parse(value, cell, ContextOf(cell))) return true;
    Fault(column, "\"" + std::string(cell) + "\" is no " + type.Name());
    return false;
}
