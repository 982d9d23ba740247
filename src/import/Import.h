// Running imports. Each run ends with at most one message, which names what was not taken and why.
#pragma once

class CImport_aus_Textdatei;
class CTreeDocument;

// Runs the import, for the command of its menu.
void Import(CImport_aus_Textdatei& definition);
// Soon after a project was opened, the imports run that are meant for that, as far as the user permits.
void PostAutoImport(CTreeDocument& document);
// Call it after the project was saved: deletes the imported files whose imports ask for that.
void DeleteImportedFiles(CTreeDocument& document);
