// The variables of a script. Names count as they are written, and the newest variable of a name hides the older ones.
#pragma once

#include <optional>
#include <unordered_map>
#include <vector>

#include "expr/CSprachelement.h"

struct CVariable {
    virtual ~CVariable() = default;
    CString Name;
};

// Neither kind has a value before the first assignment.
struct Cvar_Zahl_Array : CVariable {
    int Decimals = 0;
    std::optional<double> Value;
};

struct Cvar_string_Array : CVariable {
    std::optional<CString> Value;
};

class CScriptBase : public CSprachelement {
public:
    // Where the name has no variable of that kind, a new one is made.
    void SetNumberVariable(const CString& name, double value) { FindOrAdd<Cvar_Zahl_Array>(name).Value = value; }
    void SetStringVariable(const CString& name, const CString& text) {
        FindOrAdd<Cvar_string_Array>(name).Value = text;
    }
    // Without a variable of that kind that has a value, the second argument stays as it is.
    bool GetNumberVariable(const CString& name, double& value) const { return Get<Cvar_Zahl_Array>(name, value); }
    bool GetStringVariable(const CString& name, CString& text) const { return Get<Cvar_string_Array>(name, text); }

    // In the order they were made.
    const std::vector<std::unique_ptr<CVariable>>& GetVariables() const { return m_variables; }

    template <class Variable>
    Variable& AddVariable(const CString& name) {
        CVariable& variable = *m_variables.emplace_back(std::make_unique<Variable>());
        variable.Name = name;
        m_newest[name] = &variable;
        return static_cast<Variable&>(variable);
    }
    // Null too when the newest variable of that name is of the other kind.
    template <class Variable>
    Variable* FindVariable(const CString& name) const {
        const auto found = m_newest.find(name);
        return found == m_newest.end() ? nullptr : dynamic_cast<Variable*>(found->second);
    }

private:
    template <class Variable>
    Variable& FindOrAdd(const CString& name) {
        Variable* variable = FindVariable<Variable>(name);
        return variable ? *variable : AddVariable<Variable>(name);
    }
    template <class Variable, class Value>
    bool Get(const CString& name, Value& value) const {
        const Variable* variable = FindVariable<Variable>(name);
        if (!variable || !variable->Value) return false;
        value = *variable->Value;
        return true;
    }

    std::vector<std::unique_ptr<CVariable>> m_variables;
    std::unordered_map<CString, CVariable*> m_newest;
};
