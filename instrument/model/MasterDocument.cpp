/*
 * Routes each access by global id to the document in the tree that holds the parameter. An id is
 * split into type, part and index, the document is looked up for each call, and the work is passed
 * on to it or, for the root's own descriptors and texts, to AurikParameterManager. The class also
 * picks the selected instance of a type, makes children from streams and empties the undo history
 * after reading.
 */
#include "instrument/model/MasterDocument.h"

#include "instrument/model/DocumentState.h"

namespace fennik
{

MasterDocument::MasterDocument (int type) : BaseDocument (nullptr, type, 0) {}

const ParameterDescriptor& MasterDocument::getDescriptor (GlobalParameterId id)
{
    int index = 0;
    auto* document = findDocumentForParameterId (id, index);
    return document != nullptr && document != this ? document->getDescriptor (index) : AurikParameterManager::getDescriptor (id);
}

float MasterDocument::getDefaultValue (GlobalParameterId id)
{
    return getDescriptor (id).getNormalisedDefault();
}

juce::String MasterDocument::getValueText (GlobalParameterId id, float normalised)
{
    int index = 0;

    if (auto* document = findDocumentForParameterId (id, index); document != nullptr && document != this)
        return document->getValueText (index, normalised);

    const auto& descriptor = getDescriptor (id);
    return descriptor.isString() ? getStringValue (id) : AurikParameterManager::getValueText (descriptor, normalised);
}

void MasterDocument::setValue (GlobalParameterId id, float normalised)
{
    int index = 0;

    // The qualified call runs the base class's code whatever the document's class overrides, also
    // when the document found is this root.
    if (auto* document = findDocumentForParameterId (id, index))
        document->BaseDocument::setValue (index, normalised);
}

float MasterDocument::getValue (GlobalParameterId id)
{
    int index = 0;
    const auto* document = findDocumentForParameterId (id, index);
    return document != nullptr ? document->getValueNoUndo (index) : 0.0f;
}

void MasterDocument::setStringValue (GlobalParameterId id, const juce::String& text)
{
    int index = 0;

    if (auto* document = findDocumentForParameterId (id, index))
        document->BaseDocument::setStringValue (index, text);
}

juce::String MasterDocument::getStringValue (GlobalParameterId id)
{
    int index = 0;
    const auto* document = findDocumentForParameterId (id, index);
    return document != nullptr ? document->getStringValueNoUndo (index) : juce::String();
}

BaseDocument* MasterDocument::findDocumentForParameterId (GlobalParameterId id, int& index)
{
    const auto location = getParameterLocation (id);
    index = location.index;

    auto* document = findDocument (location.type, location.part);
    // An index beyond the document's parameters counts as an unknown id. The index is written even
    // when the result is null, so check the pointer before using it.
    return document != nullptr && index < document->getNumParameters() ? document : nullptr;
}

BaseDocument* MasterDocument::findDocumentForParameterId (GlobalParameterId id)
{
    int index = 0;
    return findDocumentForParameterId (id, index);
}

int MasterDocument::getSelectedPart (int type)
{
    const auto selector = AurikParameterManager::getInstanceSelectorId (type);
    const auto count = getNumChildrenOfType (type);

    // Also 0 when there is no instance at all, so the result alone doesn't prove that part 0
    // exists.
    if (selector == noParameter || count == 0)
        return 0;

    const auto selected = getPlainValueAsInt (selector);

    if (selected < count)
        return selected;

    int index = 0;

    // With two sounds and a selector at 3, this stores 1 and the function returns 1. It goes past
    // the undo history, as the correction is no gesture of the user's.
    if (auto* document = findDocumentForParameterId (selector, index))
        document->setValueNoUndo (index, getDescriptor (selector).toNormalisedValue ((float) (count - 1)));

    return count - 1;
}

BaseDocument::Ptr MasterDocument::createChildDocumentFromStream (BaseDocument* parent, juce::InputStream& stream)
{
    const DocumentState state (stream);

    if (state.getType() == DocumentType::none)
        return {};

    auto child = createChildDocument (parent, state.getType(), state.getReader().getInt ("part"));

    if (child != nullptr)
    {
        juce::String report;
        // The values have to be in place before the conversion, which works on what was read. Its
        // report is dropped here.
        child->read (state);
        child->convertFromOlderVersion (report);
    }

    return child;
}

void MasterDocument::readState (XmlReader& xml)
{
    BaseDocument::readState (xml);
    // Comes last, so that steps from before the reading, and any recorded during it, can't be
    // undone into the new state.
    undoManager.clearUndoHistory();
}

} // namespace fennik
