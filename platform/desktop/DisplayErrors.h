#pragma once

struct _XDisplay;

namespace corvane
{

/** Windows of the host and of other programs may be gone at any moment, and the display then complains to whoever speaks of them. For
    this connection such complaints end here. Usually they go to a function that all of the process shares, and that of most hosts ends
    the host. True when the connection didn't have that yet.
*/
bool ignoreErrors (_XDisplay*);

} // namespace corvane
