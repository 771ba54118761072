#include "tools/makedata/Interface.h"

#include <map>

namespace {

struct Template {
    const BFXMLTag* defaults; // the parameters, with the values they have when nothing is given
    BFXMLTagPtr body;
};
using Templates = std::map<BFString, Template>;

// Without arguments, as for the body of a template, "$name" stays.
BFXMLTagPtr Expand(const BFXMLTag& tag, const BFXMLTag* arguments, const Templates& templates)
{
    BFXMLTagPtr copy = BFXMLTag::Create(tag.GetName());
    for (const BFXMLAttribute& attribute : tag.Attributes()) {
        const BFString& value = attribute.mValue;
        const bool isParameter = arguments && value.StartsWith("$");
        copy->AddAttribute(attribute.mName, isParameter ? GetText(*arguments, value.GetText() + 1) : value);
    }
    if (const auto known = templates.find(tag.GetName()); known != templates.end()) {
        for (const BFXMLAttribute& parameter : known->second.defaults->Attributes()) {
            copy->AddAttribute(parameter.mName, parameter.mValue); // counts only when it isn't there yet
        }
        copy = Expand(*known->second.body, copy.get(), {});
    }
    for (const BFXMLTag& child : tag.Children()) {
        copy->AddChild(Expand(child, arguments, templates));
    }
    return copy;
}

} // namespace

BFXMLTagPtr ExpandTemplates(const BFXMLTag& source)
{
    Templates templates;
    BFXMLTagPtr result = BFXMLTag::Create(source.GetName());
    for (const BFXMLAttribute& attribute : source.Attributes()) {
        result->AddAttribute(attribute.mName, attribute.mValue);
    }
    for (const BFXMLTag& child : source.Children()) { // a template may use those before it
        if (child.GetName() == "Template" && child.GetFirstChild()) {
            templates[GetText(child, "called")] = {&child,
                                                   Expand(*child.GetFirstChild(), nullptr, templates)};
        } else {
            result->AddChild(Expand(child, nullptr, templates));
        }
    }
    return result;
}
