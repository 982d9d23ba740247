// Taking an HTTP request apart: its first line, headers, parameters, and the parts of a multipart body.
#pragma once

#include <map>
#include <vector>

#include "platform/CString.h"

class CHttpBlockingSocket;

using HttpFields = std::map<CString, CString>;

// The path of a stored upload among the parameters. Only the server sets it, never a client.
inline constexpr char UploadPathField[] = "tempFilename";

// Thrown for a request that reaches no route; the client is told why.
enum class HttpRefusal { BadRequest, TooLarge };

// False for a line with fewer than two blanks.
bool SplitRequestLine(const CString& line, CString& method, CString& url);
// Splits the text at the first separator. False when there is none, or the text begins with it.
bool SplitPair(const CString& text, char separator, CString& left, CString& right);

// Reads the headers up to the empty line. Their names are as the client wrote them.
HttpFields ReadHeaders(CHttpBlockingSocket& socket);
// Reads as many bytes as the headers say.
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
// The parts that are closed by a delimiter.
std::vector<FormPart> SplitMultipart(std::string_view body, const CString& boundary);
