/*
 * Starts a program with posix_spawnp, which searches the PATH, with no signal blocked and their
 * handling set back to the default. The caller gets the process number and has to collect the
 * program with waitpid.
 */
#include "HelperProgram.h"

#include <csignal>
#include <spawn.h>

namespace corvane
{

pid_t startHelperProgram (const std::vector<std::string>& commandLine, int output)
{
    posix_spawnattr_t attributes;
    posix_spawn_file_actions_t actions;
    sigset_t none, all;
    sigemptyset (&none);
    sigfillset (&all);

    posix_spawnattr_init (&attributes);
    posix_spawnattr_setsigmask (&attributes, &none);
    posix_spawnattr_setsigdefault (&attributes, &all);
    posix_spawnattr_setflags (&attributes, POSIX_SPAWN_SETSID | POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF);
    posix_spawn_file_actions_init (&actions);

    if (output != STDOUT_FILENO)
        posix_spawn_file_actions_adddup2 (&actions, output, STDOUT_FILENO);

    // These actions run in the order in which they are added: "output" must become standard output
    // before the descriptors from 3 on are closed.
    posix_spawn_file_actions_addclosefrom_np (&actions, STDERR_FILENO + 1);

    std::vector<char*> arguments;
    for (const auto& argument : commandLine)
        arguments.push_back (const_cast<char*> (argument.c_str()));

    arguments.push_back (nullptr);

    pid_t process = 0;
    const auto error = posix_spawnp (&process, arguments[0], &actions, &attributes, arguments.data(), environ);

    posix_spawn_file_actions_destroy (&actions);
    posix_spawnattr_destroy (&attributes);
    return error == 0 ? process : 0;
}

} // namespace corvane
