import { c_oSerSdt as T } from '../../common/base/codes/binary/documentControls.ts';
import { closeItem, items } from '../../common/base/memory/itemFraming.ts';
import { keepItem, keptOf } from '../../common/base/records/keptItems.ts';
import { g_oLcidIdToNameMap, g_oLcidNameToIdMap } from '../../common/numbers/cultureTable.ts';
import type { CSdtPr } from '../controls/CSdtPr.ts';
import {
  CSdtCheckBoxPr,
  CSdtComboBoxPr,
  CSdtDatePickerPr,
  CSdtListItem,
  DataBinding,
  type DocPartObj,
} from '../controls/sdtRecords.ts';
import { plainColor } from './colorItems.ts';
import { formatItem, formItems } from './formItems.ts';
import { byte, converted, flag, type ItemField, ItemList, long, onlyOn, part, text, whole } from './ItemList.ts';
import { textItems } from './textItems.ts';

/** What stands in an item that the model knows as a flag: it goes back as it came. */
const bodies = new WeakMap<CSdtPr, Map<number, Uint8Array>>();

type FlagName = 'Equation' | 'Picture' | 'Text' | 'RepeatingSection' | 'RepeatingSectionItem';

/** An item that says what it says by being there. */
const presence = (item: number, name: FlagName): ItemField<CSdtPr> => ({
  items: [item],
  read({ stream }, into, _item, length) {
    into[name] = true;
    if (length === 0) return;
    const own = bodies.get(into) ?? new Map<number, Uint8Array>();
    bodies.set(into, own.set(item, stream.data.slice(stream.cur, stream.cur + length)));
    items.read(stream, length, (inner) => {
      if (inner === T.TextMultiLine) into.MultiLine = stream.GetBool();
    });
  },
  write({ memory }, framing, from) {
    if (!from[name]) return;
    const body = bodies.get(from)?.get(item);
    const mark = framing.open(memory, item);
    if (body) memory.WriteBuffer(body);
    // A copy knows of the body only what the model does. Other programs ask a form here, too, whether it takes lines.
    else if (name === 'Text' && (from.TextForm ?? from).MultiLine) items.byte(memory, T.TextMultiLine, 1);
    closeItem(memory, mark);
  },
});

const binding = new ItemList<DataBinding>(items, [
  text<DataBinding>(T.PrefixMappings, 'prefixMappings'),
  text<DataBinding>(T.StoreItemID, 'storeItemID'),
  text<DataBinding>(T.XPath, 'xpath'),
  text<DataBinding>(T.StoreItemCheckSum, 'storeItemCheckSum'),
  onlyOn<DataBinding>(T.RichData, 'isFormatted'),
  onlyOn<DataBinding>(T.DataIsOlder, 'isDataOlder'),
]);

const docPart = new ItemList<DocPartObj>(items, [
  text<DocPartObj>(T.DocPartCategory, 'Category'),
  text<DocPartObj>(T.DocPartGallery, 'Gallery'),
  flag<DocPartObj>(T.DocPartUnique, 'Unique'),
]);

const checkBox = new ItemList<CSdtCheckBoxPr>(items, [
  flag<CSdtCheckBoxPr>(T.CheckboxChecked, 'Checked'),
  text<CSdtCheckBoxPr>(T.CheckboxCheckedFont, 'CheckedFont'),
  long<CSdtCheckBoxPr>(T.CheckboxCheckedVal, 'CheckedSymbol'),
  text<CSdtCheckBoxPr>(T.CheckboxUncheckedFont, 'UncheckedFont'),
  long<CSdtCheckBoxPr>(T.CheckboxUncheckedVal, 'UncheckedSymbol'),
  text<CSdtCheckBoxPr>(T.CheckboxGroupKey, 'GroupKey'),
]);

const listItem = new ItemList<CSdtListItem>(items, [
  text<CSdtListItem>(T.DisplayText, 'DisplayText'),
  text<CSdtListItem>(T.Value, 'Value'),
]);

const choices = new ItemList<CSdtComboBoxPr>(items, [
  text<CSdtComboBoxPr>(T.LastValue, 'LastValue'),
  {
    items: [T.SdtListItem],
    read: (input, into, _item, length) => {
      into.ListItems.push(listItem.read(input, length, new CSdtListItem()));
    },
    write(out, framing, { ListItems }) {
      for (const item of ListItems) {
        const mark = framing.open(out.memory, T.SdtListItem);
        listItem.write(out, item);
        closeItem(out.memory, mark);
      }
    },
  },
  formatItem<CSdtComboBoxPr>(),
]);

/** A language without a tag is left out. A tag that nobody here knows goes back while nobody chooses another language. */
const language: ItemField<CSdtDatePickerPr> = {
  items: [T.Lid],
  read({ stream }, into, _item, length) {
    const bytes = stream.data.slice(stream.cur, stream.cur + length);
    const id = g_oLcidNameToIdMap[stream.GetString2LE(length)];
    if (id === undefined) keepItem(into, T.Lid, bytes);
    else into.LangId = id;
  },
  write({ memory }, framing, from) {
    const unknown = keptOf(from).find(({ item }) => item === T.Lid)?.bytes;
    const tag = g_oLcidIdToNameMap[from.LangId];
    if (unknown && from.LangId === new CSdtDatePickerPr().LangId) framing.bytes(memory, T.Lid, unknown);
    else if (tag) framing.text(memory, T.Lid, tag);
  },
};

const date = new ItemList<CSdtDatePickerPr>(items, [
  byte<CSdtDatePickerPr>(T.StoreMappedDataAs, 'StoreMappedDataAs'),
  text<CSdtDatePickerPr>(T.FullDate, 'FullDate'),
  byte<CSdtDatePickerPr>(T.Calendar, 'Calendar'),
  text<CSdtDatePickerPr>(T.DateFormat, 'DateFormat'),
  language,
]);

/** The settings of a content control. */
export const controlItems = new ItemList<CSdtPr>(items, [
  part(T.RPr, ({ TextPr }: CSdtPr) => TextPr, textItems),
  text<CSdtPr>(T.Alias, 'Alias'),
  text<CSdtPr>(T.Tag, 'Tag'),
  long<CSdtPr>(T.Id, 'Id'),
  long<CSdtPr>(T.Label, 'Label'),
  byte<CSdtPr>(T.Lock, 'Lock'),
  converted<string>({
    wire: 'text',
    read: (name: string) => name,
    write(name, { params }) {
      params.placeholders.add(name);
      return name;
    },
  })<CSdtPr>(T.Placeholder, 'Placeholder'),
  flag<CSdtPr>(T.Temporary, 'Temporary'),
  flag<CSdtPr>(T.ShowingPlcHdr, 'ShowingPlcHdr'),
  whole(T.DataBinding, 'DataBinding', binding, () => new DataBinding()),
  byte<CSdtPr>(T.Appearance, 'Appearance'),
  plainColor<CSdtPr>(T.Color, 'Color'),
  presence(T.Equation, 'Equation'),
  presence(T.Picture, 'Picture'),
  presence(T.Text, 'Text'),
  presence(T.RepeatingSection, 'RepeatingSection'),
  presence(T.RepeatingSectionItem, 'RepeatingSectionItem'),
  whole(T.ComboBox, 'ComboBox', choices, () => new CSdtComboBoxPr()),
  whole(T.DropDownList, 'DropDown', choices, () => new CSdtComboBoxPr()),
  whole(T.Date, 'Date', date, () => new CSdtDatePickerPr()),
  part(T.DocPartObj, ({ DocPartObj }: CSdtPr) => DocPartObj, docPart),
  whole(T.Checkbox, 'CheckBox', checkBox, () => new CSdtCheckBoxPr()),
  ...formItems,
]);
