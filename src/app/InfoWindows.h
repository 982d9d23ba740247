// The information panes as a whole: shown and hidden by commands, and filled anew together.
#pragma once

// Every entry of the selected project checks itself; then the panes fetch their contents again.
void RefreshInfoWindows();
