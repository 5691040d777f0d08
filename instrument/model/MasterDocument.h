#pragma once

#include "instrument/model/BaseDocument.h"

namespace fennik
{

/** The root of a tree of documents. It answers for every parameter of the tree by its GlobalParameterId, and keeps the
    history of what can be undone.

    Whoever handles the user's gestures begins a transaction for each (`getUndoManager()->beginNewTransaction()`): the
    history drops whole transactions only.
*/
class MasterDocument : public BaseDocument
{
public:
    explicit MasterDocument (int type);

    /** An unknown id has the descriptor "Invalid Parameter", the value 0 and no text, and can't be written. */
    const ParameterDescriptor& getDescriptor (GlobalParameterId) override;
    float getDefaultValue (GlobalParameterId) override;
    juce::String getValueText (GlobalParameterId, float normalised) override;
    void setValue (GlobalParameterId, float normalised) override;
    float getValue (GlobalParameterId) override;
    void setStringValue (GlobalParameterId, const juce::String& text) override;
    juce::String getStringValue (GlobalParameterId) override;

    /** The document that holds a parameter, and the parameter's index there. Null when there is none. */
    BaseDocument* findDocumentForParameterId (GlobalParameterId, int& index);
    BaseDocument* findDocumentForParameterId (GlobalParameterId);

    /** The instance that the type's selector picks. A selector beyond the last one is set to the last. */
    int getSelectedPart (int type);

    /** A new document that is not yet in the tree; null for types that the tree doesn't have. */
    virtual Ptr createChildDocument (BaseDocument* parent, int type, int part) = 0;

    /** The same, read from a file of one sound or bus. */
    Ptr createChildDocumentFromStream (BaseDocument* parent, juce::InputStream&);

protected:
    void readState (XmlReader&) override;

private:
    friend class BaseDocument;
    juce::UndoManager undoManager { 30000, 30 };
};

} // namespace fennik
