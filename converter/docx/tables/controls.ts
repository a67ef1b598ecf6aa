/*
 * Maps a content control, its settings and its content, between XML elements and binary items, in
 * both directions, through tables of fields. The table made by `control` joins the settings, the
 * look of the end and the content, whose own table the caller hands in as a function. Two weak
 * sets carry what a data binding's items say to later steps: one decides the name of the binding's
 * element, the other makes the content's decoder ask the document decoder to bring the content up
 * to date. That last step looks for the finished settings, so they have to be decoded before the
 * content.
 */
import {
  c_oKweCalendarType,
  c_oKweSdtAppearance,
  c_oKweSdtLockType,
  DateStorage,
  c_oSerSdt as T,
} from '#pravik/common/base/codes/binary/documentControls.ts';
import { items } from '#pravik/common/base/memory/itemFraming.ts';
import { attribute, type Field, group, inline, List, mark, value } from '../../binary/List.ts';
import { ownField } from '../../binary/ownField.ts';
import { choice, long, onOff, type Scalar, text } from '../../xml/scalars.ts';
import { XmlElement } from '../../xml/XmlElement.ts';
import type { DocumentDecoder } from '../state.ts';
import { color } from './colors.ts';
import { formatField, formFields } from './forms.ts';
import { textProperties } from './text.ts';

/** A flag that is left out where it is off: some programs only look whether its element is there. */
const onOnly: Scalar<number> = { ...onOff, decode: (value) => (value ? '1' : undefined) };

/** A character by its code, which files write in hexadecimal digits. */
const characterCode: Scalar<number> = {
  width: 'long',
  // Digits that cannot be read give NaN, which becomes 0 here. '2612' is read as 9746.
  encode: (digits) => Number.parseInt(digits, 16) || 0,
  // Short codes are filled up to four digits, so 168 becomes '00A8'; longer ones are not cut.
  decode: (code) => code.toString(16).toUpperCase().padStart(4, '0'),
};

/**
 * Only the decoder of the first field is replaced. Unlike `onOnly`, it writes the element for a
 * zero byte too.
 */
const checkbox = new List(items, [
  {
    ...value('w14:checked', T.CheckboxChecked, onOff, 'w14:val'),
    // Other programs take a box without the word for an empty one.
    decode: ({ stream }, _item, _length, into) =>
      void into.add(new XmlElement('w14:checked', { 'w14:val': stream.GetUChar() })),
  },
  inline('w14:checkedState', [
    attribute('w14:val', T.CheckboxCheckedVal, characterCode),
    attribute('w14:font', T.CheckboxCheckedFont, text),
  ]),
  inline('w14:uncheckedState', [
    attribute('w14:val', T.CheckboxUncheckedVal, characterCode),
    attribute('w14:font', T.CheckboxUncheckedFont, text),
  ]),
  // The group of a radio button.
  ownField(attribute('pf:group', T.CheckboxGroupKey, text)),
]);

/** A choice without words shows its value: with empty ones, other programs would show nothing. */
const shownWords: Scalar<string> = { ...text, decode: (words) => words || undefined };
const listItem = new List(items, [
  attribute('w:displayText', T.DisplayText, shownWords),
  attribute('w:value', T.Value, text),
]);
/**
 * Combo boxes and drop-down lists share this table, so a field added here appears in both.
 */
const choices = new List(items, [
  attribute('w:lastValue', T.LastValue, text),
  group('w:listItem', T.SdtListItem, listItem),
  formatField,
]);

const date = new List(items, [
  attribute('w:fullDate', T.FullDate, text),
  value('w:dateFormat', T.DateFormat, text),
  value('w:lid', T.Lid, text),
  value('w:storeMappedDataAs', T.StoreMappedDataAs, choice(DateStorage)),
  value('w:calendar', T.Calendar, choice(c_oKweCalendarType)),
]);

const docPart = new List(items, [
  value('w:docPartGallery', T.DocPartGallery, text),
  value('w:docPartCategory', T.DocPartCategory, text),
  value('w:docPartUnique', T.DocPartUnique, onOff),
]);

/**
 * Marks set while a binding is decoded. They hang on the element object itself, so nothing of them
 * gets into the file, and a copied element loses them unless they are carried over.
 */
const ofFormattedText = new WeakSet<XmlElement>();
/** Controls that hold something else than the data. */
const withOlderData = new WeakSet<XmlElement>();
const binding = new List(items, [
  attribute('w:prefixMappings', T.PrefixMappings, text),
  attribute('w:xpath', T.XPath, text),
  attribute('w:storeItemID', T.StoreItemID, text),
  attribute('w16sdtdh:storeItemChecksum', T.StoreItemCheckSum, text),
  // Formatted text is bound by an element of the same form and another name.
  {
    items: [T.RichData],
    // The name of the element is the whole message. The byte 1 is never looked at when decoding:
    // that the item is there is enough.
    encode(out, framing, from) {
      if (from.name === 'w15:dataBinding') framing.byte(out.memory, T.RichData, 1);
    },
    decode(_input, _item, _length, into) {
      ofFormattedText.add(into);
    },
  },
  {
    items: [T.DataIsOlder],
    // Nothing is written for this item; only decoding acts on it, and the decoder of
    // `w:sdtContent` takes up the mark.
    encode() {},
    decode(_input, _item, _length, into) {
      withOlderData.add(into);
    },
  },
]);

const dataBinding: Field = {
  ...group(['w:dataBinding', 'w15:dataBinding'], T.DataBinding, binding),
  // The name of the element depends on an item that may come after others, so everything is first
  // read into a provisional element and the name is chosen afterwards.
  decode(input, _item, length, into) {
    const read = new XmlElement('w:dataBinding');
    binding.decode(input, length, read);
    const named = ofFormattedText.has(read) ? new XmlElement('w15:dataBinding') : read;
    if (named !== read) named.attributes.push(...read.attributes);
    // The mark belongs to the provisional element. Without this step, a binding of formatted text
    // would lose it and its content would not be brought up to date.
    if (withOlderData.has(read)) withOlderData.add(named);
    into.add(named);
  },
};

const locks = {
  sdtLocked: c_oKweSdtLockType.SdtLocked,
  contentLocked: c_oKweSdtLockType.ContentLocked,
  unlocked: c_oKweSdtLockType.Unlocked,
  sdtContentLocked: c_oKweSdtLockType.SdtContentLocked,
};
const appearances = {
  boundingBox: c_oKweSdtAppearance.Frame,
  tags: c_oKweSdtAppearance.Tags,
  hidden: c_oKweSdtAppearance.Hidden,
};

const controlProperties = new List(items, [
  group('w:rPr', T.RPr, textProperties),
  value('w:alias', T.Alias, text),
  value('w:tag', T.Tag, text),
  value('w:id', T.Id, long),
  value('w:lock', T.Lock, choice(locks)),
  // A placeholder is told by the name of its building block.
  {
    ...value('w:docPart', T.Placeholder, text),
    elements: ['w:placeholder'],
    // The name stands one level deeper than the element this field answers to, so it is fetched by
    // hand. A placeholder without a building block, or with an empty name, writes no item.
    encode: (out, framing, from) => {
      const name = from.child('w:docPart')?.get('w:val');
      if (name) framing.text(out.memory, T.Placeholder, name);
    },
    // The ordinary field does the reading, but puts its result into `w:placeholder` instead of the
    // settings themselves.
    decode: (input, item, length, into) =>
      value('w:docPart', item, text).decode(input, item, length, into.obtain('w:placeholder')),
  },
  value('w:temporary', T.Temporary, onOnly),
  value('w:showingPlcHdr', T.ShowingPlcHdr, onOnly),
  dataBinding,
  value('w:label', T.Label, long),
  value('w:tabIndex', T.TabIndex, long),
  inline('w15:color', [
    color(T.Color, T.ColorTheme, {
      value: 'w:val',
      theme: 'w:themeColor',
      tint: 'w:themeTint',
      shade: 'w:themeShade',
    }),
  ]),
  value('w15:appearance', T.Appearance, choice(appearances), 'w15:val'),
  mark('w:equation', T.Equation),
  group('w:comboBox', T.ComboBox, choices),
  group('w:date', T.Date, date),
  group('w:docPartObj', T.DocPartObj, docPart),
  group('w:docPartList', T.DocPartList, docPart),
  group('w:dropDownList', T.DropDownList, choices),
  mark('w:picture', T.Picture),
  mark('w:richText', T.RichText),
  group('w:text', T.Text, new List(items, [attribute('w:multiLine', T.TextMultiLine, onOff)])),
  mark('w:citation', T.Citation),
  mark('w:group', T.Group),
  mark('w:bibliography', T.Bibliography),
  group('w14:checkbox', T.Checkbox, checkbox),
  group(
    'w15:repeatingSection',
    T.RepeatingSection,
    new List(items, [
      value('w15:sectionTitle', T.SectionTitle, text, 'w15:val'),
      value('w15:doNotAllowInsertDeleteSection', T.DoNotAllowInsertDeleteSection, onOff, 'w15:val'),
    ]),
  ),
  mark('w15:repeatingSectionItem', T.RepeatingSectionItem),
  ...formFields,
]);

/** A content control around blocks, paragraph content, rows or cells: what may stand in it is the caller's. */
export const control = (inside: () => List): List =>
  new List(items, [
    group('w:sdtPr', T.Pr, controlProperties),
    group('w:sdtEndPr', T.EndPr, new List(items, [group('w:rPr', T.RPr, textProperties)])),
    {
      ...group('w:sdtContent', T.Content, inside),
      decode(input, item, length, into) {
        // Kept before decoding moves the stream on: `bringUpToDate` gets the start and length of
        // the same content.
        const start = input.stream.cur;
        group('w:sdtContent', item, inside).decode(input, item, length, into);
        // The settings are looked up in the element being filled, which works only once `w:sdtPr`
        // has been read into it.
        const settings = into.child('w:sdtPr');
        const data = settings?.child('w15:dataBinding') ?? settings?.child('w:dataBinding');
        // The cast does not promise the method: where the decoder has none, the content stays as
        // it was read.
        if (data && withOlderData.has(data)) (input as DocumentDecoder).bringUpToDate?.(data, start, length);
      },
    },
  ]);
