// The shipped options and window layout, as values in the user's settings. It is the whole layout as every version of
// the program finds it there, also what this one does not read.
#pragma once

// At every start, before the options are loaded: writes each shipped value that is missing. Creates no folder.
void SeedDefaultWorkspaceLayout();

// The reset: writes the shipped values of bars, buttons and panes over the present ones. Options, the window's
// placement, the tree's width, printer and look stay. The frame removes the layout that it has stored itself.
void WriteDefaultWorkspaceLayout();
