// The shipped options and window layout, as values in the user's settings.
#pragma once

// At every start, before the options are loaded: writes each shipped value that is missing. Creates no folder.
void SeedDefaultWorkspaceLayout();

// The reset: writes the shipped values of bars, buttons and panes over the present ones. Options, the window's
// placement, the tree's width, printer and look stay. The frame removes the layout that it has stored itself.
void WriteDefaultWorkspaceLayout();
