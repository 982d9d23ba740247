// Mails that were saved as ".msg" files.
#pragma once

#include <string>

// Sender, recipients, subject and plain text as a page in UTF-8. Empty when the file holds none of them.
std::string MailAsHtml(const std::string& file);
