// Two self tests that give no verdict: they only have to come to their end.
#pragma once

// Asks a console session for the processor's load, in percent.
int TestGetCPU();
// This thread and a second one contend for a mutex.
void TestThreads();
