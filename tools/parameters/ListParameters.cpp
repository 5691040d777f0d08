// list_parameters <output>: a line for each parameter of the instrument, for tools that aren't written in C++:
//     name, "hidden" where no user sees it, and the names of the choices, with "|" between them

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
            file << row.longName << '\t' << (row.isInternal() ? "hidden" : "") << '\t';

            const auto* separator = "";

            for (const auto* name : getChoices (row.displayKind))
                file << std::exchange (separator, "|") << name;

            file << '\n';
        }
    }

    file.close();
    return file ? 0 : 1;
}
