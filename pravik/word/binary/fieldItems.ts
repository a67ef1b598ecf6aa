/*
 * Ties the item codes of form fields, hyperlinks, tabs and breaks to properties of the objects
 * that hold them, so that one table serves both reading and writing. The small tables for check
 * boxes, drop-down lists, text inputs and help texts are nested in the table of the form data,
 * which in turn is nested in that of a field character. A nested table is passed as a value while
 * the module loads, so it has to be declared above the table that uses it.
 */
import {
  c_oSerBreak as Break,
  c_oSer_FldSimpleType as Field,
  c_oSerFFData as Form,
  c_oSer_HyperlinkType as Link,
} from '../../common/base/codes/binary/documentBinary.ts';
import { break_Clear_None } from '../../common/base/codes/paraItems.ts';
import { items } from '../../common/base/memory/itemFraming.ts';
import { FFCheckBox, FFData, FFDataText, FFDropDown, FFTextInput } from '../fields/FFData.ts';
import type { ParaHyperlink } from '../fields/ParaHyperlink.ts';
import type { CRunBreak } from '../run/elements/CRunBreak.ts';
import type { CRunTab } from '../run/elements/CRunTab.ts';
import { byte, flag, given, ItemList, long, onlyOn, text, whole } from './ItemList.ts';

const checkBox = new ItemList<FFCheckBox>(items, [
  flag<FFCheckBox>(Form.CBChecked, 'checked'),
  flag<FFCheckBox>(Form.CBDefault, 'default'),
  long<FFCheckBox>(Form.CBSize, 'size'),
  flag<FFCheckBox>(Form.CBSizeAuto, 'sizeAuto'),
]);

const dropDown = new ItemList<FFDropDown>(items, [
  long<FFDropDown>(Form.DLDefault, 'default'),
  long<FFDropDown>(Form.DLResult, 'result'),
  {
    items: [Form.DLListEntry],
    // Runs once for each entry, since every entry is an item of its own. It appends, so the
    // entries keep the order of the file and whatever the list already held stays in front.
    read: ({ stream }, { list }, _item, length) => {
      list.push(stream.GetString2LE(length));
    },
    // One item per entry, in list order; an empty list leaves no trace in the file.
    write({ memory }, framing, { list }) {
      for (const entry of list) framing.text(memory, Form.DLListEntry, entry);
    },
  },
]);

const textInput = new ItemList<FFTextInput>(items, [
  text<FFTextInput>(Form.TIDefault, 'default'),
  text<FFTextInput>(Form.TIFormat, 'format'),
  long<FFTextInput>(Form.TIMaxLength, 'maxLength'),
  byte<FFTextInput>(Form.TIType, 'type'),
]);

/**
 * Serves both the help text and the status text, which differ only in the code they stand under in
 * the form data.
 */
const help = new ItemList<FFDataText>(items, [
  byte<FFDataText>(Form.HTType, 'type'),
  text<FFDataText>(Form.HTVal, 'val'),
]);

const formData = new ItemList<FFData>(items, [
  text<FFData>(Form.Name, 'name'),
  long<FFData>(Form.Label, 'label'),
  long<FFData>(Form.TabIndex, 'tabIndex'),
  flag<FFData>(Form.Enabled, 'enabled'),
  flag<FFData>(Form.CalcOnExit, 'calcOnExit'),
  text<FFData>(Form.EntryMacro, 'entryMacro'),
  text<FFData>(Form.ExitMacro, 'exitMacro'),
  whole(Form.HelpText, 'helpText', help, () => new FFDataText()),
  whole(Form.StatusText, 'statusText', help, () => new FFDataText()),
  whole(Form.CheckBox, 'checkBox', checkBox, () => new FFCheckBox()),
  whole(Form.DDList, 'ddList', dropDown, () => new FFDropDown()),
  whole(Form.TextInput, 'textInput', textInput, () => new FFTextInput()),
]);

/** Where a link leads. What it says stands behind that. */
export const linkItems = new ItemList<ParaHyperlink>(
  items,
  [
    given<ParaHyperlink>(Link.Anchor, 'Anchor'),
    given<ParaHyperlink>(Link.Link, 'Value'),
    given<ParaHyperlink>(Link.Tooltip, 'ToolTip'),
    onlyOn<ParaHyperlink>(Link.History, 'History'),
  ],
  { elsewhere: [Link.Content] },
);

/** The place on the line that such a tab leads to stays with it. */
export const alignedTab = new ItemList<CRunTab>(items, []);

export const breakItems = new ItemList<CRunBreak>(items, [
  byte<CRunBreak>(Break.Type, 'BreakType'),
  {
    items: [Break.Clear],
    read({ stream }, into) {
      into.Clear = stream.GetUChar();
    },
    // No clearing is expressed by leaving the item out, so a reader who meets no such item keeps
    // the value the break was created with.
    write({ memory }, framing, { Clear }) {
      if (Clear !== break_Clear_None) framing.byte(memory, Break.Clear, Clear);
    },
  },
]);

/** What a character of a field is written with. */
export interface FieldCharRecord {
  CharType: number;
  fldData: string | null;
  ffData: FFData | null;
}

export const fieldCharItems = new ItemList<FieldCharRecord>(items, [
  byte<FieldCharRecord>(Field.CharType, 'CharType'),
  whole(Field.FFData, 'ffData', formData, () => new FFData()),
  text<FieldCharRecord>(Field.PrivateData, 'fldData'),
]);
