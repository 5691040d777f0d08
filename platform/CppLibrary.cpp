// For plug-ins that have a C++ library of their own: it keeps some memory for exceptions, and nobody else gives that back
// when a host unloads the plug-in.

namespace __gnu_cxx
{
void __freeres();
}

__attribute__ ((destructor)) static void giveBackMemory()
{
    __gnu_cxx::__freeres();
}
