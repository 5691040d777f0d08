// scramble_sample <key> <sample or set> <container>: makes the kind of file in which samples of our own are kept.

#include <fstream>
#include <iostream>
#include <iterator>
#include <string>

static std::string read (const char* path)
{
    std::ifstream file (path, std::ios::binary);
    return { std::istreambuf_iterator<char> (file), {} };
}

int main (int count, char** arguments)
{
    if (count != 4)
    {
        std::cerr << "usage: scramble_sample <key> <sample or set> <container>\n";
        return 2;
    }

    const auto key = read (arguments[1]);
    auto bytes = read (arguments[2]);

    if (key.empty() || bytes.empty())
    {
        std::cerr << "can't read " << arguments[key.empty() ? 1 : 2] << "\n";
        return 1;
    }

    for (size_t i = 0; i < bytes.size(); ++i)
        bytes[i] = (char) (bytes[i] ^ key[i % key.size()]);

    std::ofstream file (arguments[3], std::ios::binary);
    file << bytes;
    file.close();

    if (! file)
        std::cerr << "can't write " << arguments[3] << "\n";

    return file ? 0 : 1;
}
