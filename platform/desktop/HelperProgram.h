#pragma once

#include <string>
#include <sys/types.h>
#include <unistd.h>
#include <vector>

namespace corvane
{

/** Starts a program in a session of its own, with none of the host's files and signal settings. Unlike a fork, this
    leaves the host's memory alone, which the audio threads would notice. The program prints into the file `output`. Returns 0
    when there is no such program.
*/
pid_t startHelperProgram (const std::vector<std::string>& commandLine, int output = STDOUT_FILENO);

} // namespace corvane
