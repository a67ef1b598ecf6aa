/*
 * Ties the markup of fields and of the form fields inside them to the item codes of the binary
 * form, each name paired with the scalar that converts its value. A field character carries its
 * kind and flags as attributes and may hold form field data, which in turn nests one list for
 * check boxes, one for drop-down lists and one for text input. Private data is encoded and decoded
 * by hand because it is the text of an element rather than an attribute.
 */
import {
  c_oSer_FldSimpleType as F,
  fldchartype_Begin,
  fldchartype_End,
  fldchartype_Separate,
  c_oSerFFData as T,
  TextInputType,
} from '#pravik/common/base/codes/binary/documentBinary.ts';
import { items } from '#pravik/common/base/memory/itemFraming.ts';
import { attribute, type Field, group, List, value } from '../../binary/List.ts';
import { choice, halfPoints, long, onOff, text } from '../../xml/scalars.ts';
import { XmlElement } from '../../xml/XmlElement.ts';

const checkBox = new List(items, [
  value('w:size', T.CBSize, halfPoints),
  value('w:sizeAuto', T.CBSizeAuto, onOff),
  value('w:default', T.CBDefault, onOff),
  value('w:checked', T.CBChecked, onOff),
]);

const dropDown = new List(items, [
  value('w:result', T.DLResult, long),
  value('w:default', T.DLDefault, long),
  value('w:listEntry', T.DLListEntry, text),
]);

const textInput = new List(items, [
  value('w:type', T.TIType, choice(TextInputType)),
  value('w:default', T.TIDefault, text),
  value('w:maxLength', T.TIMaxLength, long),
  value('w:format', T.TIFormat, text),
]);

/**
 * Serves both w:helpText and w:statusText, so a change here alters the two alike.
 */
const help = new List(items, [
  attribute('w:type', T.HTType, choice({ text: 0, autoText: 1 })),
  attribute('w:val', T.HTVal, text),
]);

const formField = new List(items, [
  value('w:name', T.Name, text),
  value('w:label', T.Label, long),
  value('w:tabIndex', T.TabIndex, long),
  value('w:enabled', T.Enabled, onOff),
  value('w:calcOnExit', T.CalcOnExit, onOff),
  value('w:entryMacro', T.EntryMacro, text),
  value('w:exitMacro', T.ExitMacro, text),
  group('w:helpText', T.HelpText, help),
  group('w:statusText', T.StatusText, help),
  group('w:checkBox', T.CheckBox, checkBox),
  group('w:ddList', T.DDList, dropDown),
  group('w:textInput', T.TextInput, textInput),
]);

/** Data that a program keeps with a field, in letters of its own. */
export const privateData: Field = {
  items: [F.PrivateData],
  elements: ['w:fldData'],
  // The payload is the text between the tags, so it is taken from the element itself and written
  // as a single text item.
  encode: ({ memory }, framing, from) => framing.text(memory, F.PrivateData, from.text),
  decode({ stream }, _item, length, into) {
    // Without xml:space, XML readers may drop blanks at the ends of the text, and the data would
    // come back changed.
    const child = new XmlElement('w:fldData', { 'xml:space': 'preserve' });
    child.text = stream.GetString2LE(length);
    into.add(child);
  },
};

/**
 * The keys are the words that w:fldCharType has in files, so they must stay as spelled.
 */
const characters = { begin: fldchartype_Begin, separate: fldchartype_Separate, end: fldchartype_End };

export const fieldCharacter = new List(items, [
  attribute('w:fldCharType', F.CharType, choice(characters)),
  attribute('w:fldLock', F.Lock, onOff),
  attribute('w:dirty', F.Dirty, onOff),
  privateData,
  group('w:ffData', F.FFData, formField),
]);
