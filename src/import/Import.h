// Running imports. Each run ends with at most one message, which names what was not taken and why.
#pragma once

class CImport_aus_Textdatei;
class CTreeDocument;

// The command of its menu.
void Import(CImport_aus_Textdatei& definition);
// Soon after a project was opened, the imports run that are meant for that, as far as the user permits.
void PostAutoImport(CTreeDocument& document);
// The project is saved: now the files may go whose imports delete them.
void DeleteImportedFiles(CTreeDocument& document);
