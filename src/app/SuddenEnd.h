// The program is ended from outside: by a signal, as when its terminal is closed or the computer shuts down, or because
// its display is gone. Then nobody is asked, and every project leaves its copy for emergencies.
#pragma once

// Call it once there is an application. It holds until the end of the program.
void PrepareForSuddenEnd();
