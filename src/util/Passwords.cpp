#include "util/Passwords.h"

#include <crypt.h>

#include <cerrno>
#include <system_error>

#include "platform/Exceptions.h"
#include "platform/Resources.h"
#include "resources/strings/web.h"
#include "util/Strings.h"

namespace {

constexpr char Method[] = "$y$";
constexpr size_t DigestLength = 43;
constexpr char Digits[] = "./0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";

}  // namespace

bool CanHashPassword(const CString& password) {
    return ToUtf8(password).size() < CRYPT_MAX_PASSPHRASE_SIZE && password.find('\0') == CString::npos;
}

CString HashPassword(const CString& password) {
    if (password.empty()) return {};
    if (!CanHashPassword(password)) throw CException(LoadStr(Str::PasswordRefused));
    char salt[CRYPT_GENSALT_OUTPUT_SIZE];
    const auto work = std::make_unique<crypt_data>();
    const char* hash = crypt_gensalt_rn(Method, 0, nullptr, 0, salt, sizeof salt)
                           ? crypt_rn(ToUtf8(password).c_str(), salt, work.get(), sizeof *work)
                           : nullptr;
    if (!hash) throw std::system_error(errno, std::generic_category(), "The password could not be hashed");
    return hash;
}

// The method, then cost, salt and digest with "$" between them.
bool IsPasswordHash(const CString& text) {
    if (!text.starts_with(Method) || CountFields(text, '$') != 5) return false;
    auto isCode = [&](int index) {
        const CString part = GetField(text, '$', index);
        return !part.empty() && part.find_first_not_of(Digits) == CString::npos;
    };
    return isCode(2) && isCode(3) && isCode(4) && GetField(text, '$', 4).size() == DigestLength;
}
