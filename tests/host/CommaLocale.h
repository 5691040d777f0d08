#pragma once

#include <locale>

/** As in a host whose language writes commas for decimal points, as long as this lives. */
class CommaLocale
{
public:
    ~CommaLocale() { std::locale::global (previous); }

private:
    struct Comma : std::numpunct<char>
    {
        char do_decimal_point() const override { return ','; }
    };

    const std::locale previous = std::locale::global (std::locale (std::locale::classic(), new Comma));
};
