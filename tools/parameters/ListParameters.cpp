// list_parameters <output>: a line for each parameter of the instrument, for tools that aren't written in C++:
//     table, name, steps (0 when continuous), default as a plain value, "text", "output" or "hidden" where they apply, and the
//     names of the choices, with "|" between them

#include "instrument/model/AurikParameterManager.h"
#include "instrument/model/ChoiceLists.h"

#include <fstream>
#include <utility>

using namespace fennik;

int main (int, char** arguments)
{
    std::ofstream file (arguments[1]);

    for (int type = DocumentType::automation; type <= DocumentType::global; ++type)
    {
        const auto& table = AurikParameterManager::getDocumentType (type);

        for (int i = 0; i < table.numParameters; ++i)
        {
            const auto& row = table.rows[i];
            file << table.name << '\t' << row.longName << '\t' << row.numSteps << '\t' << row.defaultValue << '\t'
                 << (row.isString() ? "text" : row.isInternal() ? "hidden" : (row.flags & ParameterDescriptor::output) != 0 ? "output" : "") << '\t';

            const auto* separator = "";

            for (const auto* name : getChoices (row.displayKind))
                file << std::exchange (separator, "|") << name;

            file << '\n';
        }
    }

    file.close();
    return file ? 0 : 1;
}
