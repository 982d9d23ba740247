// Taking an HTTP request apart: its first line, headers, parameters, and the parts of a multipart body.
#pragma once

#include <map>
#include <vector>

#include "platform/CString.h"

class CHttpBlockingSocket;

using HttpFields = std::map<CString, CString>;

// The path of a stored upload among the parameters. Only the server sets it, never a client.
inline constexpr char UploadPathField[] = "tempFilename";

// Thrown for a request that nobody gets to see; the client is told why.
enum class HttpRefusal { BadRequest, TooLarge };

// False for a line with fewer than two blanks.
bool SplitRequestLine(const CString& line, CString& method, CString& url);
// At the first separator, unless the text begins with it.
bool SplitPair(const CString& text, char separator, CString& left, CString& right);

// Up to the empty line, by the names that the client wrote.
HttpFields ReadHeaders(CHttpBlockingSocket& socket);
// As long as the headers say.
CString ReadBody(CHttpBlockingSocket& socket, const HttpFields& headers, size_t limit);
// "a=1&b=x+y%21"
HttpFields ParseParameters(std::string_view text);
// A value ends at its first NUL.
void SetClientField(HttpFields& fields, const CString& name, std::string_view value);

// Empty unless the body has several parts.
CString GetBoundary(const HttpFields& headers);

struct FormPart {
    CString Name, Filename;    // a field has the one, a file the other
    std::string_view Content;  // in the body
};
// Those that are closed by a delimiter.
std::vector<FormPart> SplitMultipart(std::string_view body, const CString& boundary);
