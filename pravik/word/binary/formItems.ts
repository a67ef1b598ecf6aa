/*
 * Describes how the form settings of a content control are read from and written to items. Each
 * kind of form has a table of its own, and formItems hangs these tables on the properties of the
 * control, creating the record when its item turns up. Borders, shading and text formats are
 * nested one level deeper. The roles of the whole document form a separate list, while a single
 * form carries just the name of its role.
 */
import { FormRoles, c_oSerSdt as T, TextFormFormatType } from '../../common/base/codes/binary/documentControls.ts';
import { items } from '../../common/base/memory/itemFraming.ts';
import { CDocumentBorder } from '../../common/formatting/CDocumentBorder.ts';
import { CDocumentColorA } from '../../common/formatting/CDocumentColor.ts';
import { CDocumentShd } from '../../common/formatting/CDocumentShd.ts';
import type { CSdtPr } from '../controls/CSdtPr.ts';
import { CTextFormFormat } from '../forms/CTextFormFormat.ts';
import { FormRole } from '../forms/FormDocument.ts';
import { CSdtComplexFormPr, CSdtFormPr, CSdtPictureFormPr, CSdtTextFormPr } from '../forms/formRecords.ts';
import { borderItems, plainColor, shadingItems } from './colorItems.ts';
import {
  converted,
  double,
  flag,
  given,
  type ItemField,
  ItemList,
  inner,
  long,
  onlyOn,
  text,
  whole,
  within,
} from './ItemList.ts';

/**
 * The byte is the value itself, so nothing is converted either way. The width rule of a comb uses
 * it as well as the format type.
 */
const formatType = converted<number>({ wire: 'byte', read: (type) => type, write: (type) => type });

const formatList = new ItemList<CTextFormFormat>(items, [
  formatType<CTextFormFormat>(T.TextFormPrFormatType, 'type'),
  {
    ...given<CTextFormFormat>(T.TextFormPrFormatVal, 'val'),
    // Only masks and regular expressions have their value written; for another type a leftover val
    // is dropped on saving. A missing value of those two becomes an empty text, so the item is
    // there all the same.
    write({ memory }, framing, { type, val }) {
      const hasValue = type === TextFormFormatType.Mask || type === TextFormFormatType.RegExp;
      if (hasValue) framing.text(memory, T.TextFormPrFormatVal, val ?? '');
    },
  },
  given<CTextFormFormat>(T.TextFormPrFormatSymbols, 'symbols'),
]);

/** The format of a text or a list; one that lets everything through is not written. */
export const formatItem = <Owner extends { Format?: CTextFormFormat | undefined }>(): ItemField<Owner> => ({
  items: [T.TextFormPrFormat],
  // Starts from a fresh format each time, so nothing of an earlier one shines through where the
  // item leaves something out.
  read(input, into, _item, length) {
    into.Format = formatList.read(input, length, new CTextFormFormat());
  },
  write(out, framing, { Format: format }) {
    if (format && !format.IsEmpty()) within(out, framing, T.TextFormPrFormat, () => formatList.write(out, format));
  },
});

/** A sign travels as itself, and is kept by its code. */
const sign = converted<number>({
  wire: 'text',
  // Takes the whole first code point, not the first UTF-16 unit: a sign beyond U+FFFF, such as
  // U+1F600, is two units long but becomes the one number 128512. Further letters are ignored, and
  // an empty text gives undefined.
  read: (letter: string) => letter.codePointAt(0),
  // Throws a RangeError for a number that is no code point, that is, below 0 or above 0x10FFFF.
  write: (code) => String.fromCodePoint(code),
});

/**
 * Fills the same record as the text form around it: the comb has an item of its own in the file
 * but no object of its own in memory.
 */
const comb = new ItemList<CSdtTextFormPr>(
  items,
  [
    long<CSdtTextFormPr>(T.TextFormPrCombWidth, 'Width'),
    sign<CSdtTextFormPr>(T.TextFormPrCombSym, 'CombPlaceholderSymbol'),
    text<CSdtTextFormPr>(T.TextFormPrCombFont, 'CombPlaceholderFont'),
    formatType<CSdtTextFormPr>(T.TextFormPrCombWRule, 'WidthRule'),
  ],
  { within: T.TextFormPrComb },
);

const textForm = new ItemList<CSdtTextFormPr>(items, [
  {
    items: [T.TextFormPrComb],
    // The mere presence of the item turns the comb on, even if nothing stands in it; the settings
    // inside then go into the same record.
    read(input, into, _item, length) {
      into.Comb = true;
      comb.read(input, length, into);
    },
    // Without a comb its width, sign, font and width rule are not written, even if the record
    // still holds them.
    write(out, framing, from) {
      if (from.Comb) within(out, framing, T.TextFormPrComb, () => comb.write(out, from));
    },
  },
  long<CSdtTextFormPr>(T.TextFormPrMaxCharacters, 'MaxCharacters'),
  inner<CSdtTextFormPr, CDocumentBorder>(
    T.TextFormPrCombBorder,
    'CombBorder',
    borderItems,
    () => new CDocumentBorder(),
  ),
  flag<CSdtTextFormPr>(T.TextFormPrAutoFit, 'AutoFit'),
  flag<CSdtTextFormPr>(T.TextFormPrMultiLine, 'MultiLine'),
  formatItem<CSdtTextFormPr>(),
]);

const pictureForm = new ItemList<CSdtPictureFormPr>(items, [
  long<CSdtPictureFormPr>(T.PictureFormPrScaleFlag, 'ScaleFlag'),
  flag<CSdtPictureFormPr>(T.PictureFormPrLockProportions, 'Proportions'),
  flag<CSdtPictureFormPr>(T.PictureFormPrRespectBorders, 'Borders'),
  double<CSdtPictureFormPr>(T.PictureFormPrShiftX, 'ShiftX'),
  double<CSdtPictureFormPr>(T.PictureFormPrShiftY, 'ShiftY'),
  onlyOn<CSdtPictureFormPr>(T.PictureFormPrSignature, 'Signature'),
]);

/** A file names the role of a form; the form is tied to it once the roles are there. */
const role: ItemField<CSdtFormPr> = {
  items: [T.VelformMaster, T.FormPrRoleName],
  // Both codes carry the same text, so it makes no difference here which one the file used.
  read({ stream }, into, _item, length) {
    into.RoleName = stream.GetString2LE(length);
  },
  // Asks the form for its role instead of using RoleName. The name goes out under one code only,
  // chosen by whether the output has kept parts; without a role nothing is written.
  write({ memory, params }, framing, from) {
    const name = from.GetRole();
    if (name) framing.text(memory, params.hasKeptParts ? T.VelformMaster : T.FormPrRoleName, name);
  },
};

const form = new ItemList<CSdtFormPr>(items, [
  text<CSdtFormPr>(T.FormPrKey, 'Key'),
  text<CSdtFormPr>(T.FormPrLabel, 'Label'),
  text<CSdtFormPr>(T.FormPrHelpText, 'HelpText'),
  flag<CSdtFormPr>(T.FormPrRequired, 'Required'),
  inner<CSdtFormPr, CDocumentBorder>(T.FormPrBorder, 'Border', borderItems, () => new CDocumentBorder()),
  inner<CSdtFormPr, CDocumentShd>(T.FormPrShd, 'Shd', shadingItems, () => new CDocumentShd()),
  role,
]);

const oneRole = new ItemList<FormRole>(items, [
  text<FormRole>(FormRoles.Name, 'Name'),
  plainColor<FormRole>(FormRoles.Color, 'Color'),
]);

const complexForm = new ItemList<CSdtComplexFormPr>(items, [long<CSdtComplexFormPr>(T.ComplexFormPrType, 'Type')]);

/**
 * Packs four channels into 32 bits, red highest and alpha lowest. Red 255, green 128, blue 0,
 * alpha 255 is 0xFF8000FF, which as a signed number is -8388353.
 */
const colorWithAlpha = converted<CDocumentColorA>({
  wire: 'long',
  // Red needs the unsigned shift, because a red of 128 or more makes the number negative: -8388353
  // >>> 24 is 255, while >> would give -1. For the other channels the mask cuts off the copied
  // sign bits.
  read: (value: number) =>
    CDocumentColorA.fromObjectRgba({
      r: value >>> 24,
      g: (value >> 16) & 255,
      b: (value >> 8) & 255,
      a: value & 255,
    }),
  // Each channel has to lie within 0 to 255, or its bits run into its neighbours. The result is
  // signed, as bitwise operators give 32-bit signed numbers.
  write: ({ r, g, b, a }) => (r << 24) | (g << 16) | (b << 8) | a,
});

/** Who fills in the forms of a document. */
export const roleItems = new ItemList<{ roles: FormRole[] }>(items, [
  {
    items: [FormRoles.Role],
    // Adds to the roles that are already in the list, in the order of the file.
    read(input, { roles }, _item, length) {
      roles.push(oneRole.read(input, length, new FormRole()));
    },
    write(out, framing, { roles }) {
      for (const one of roles) within(out, framing, FormRoles.Role, () => oneRole.write(out, one));
    },
  },
]);

/** What makes a content control a form. */
export const formItems: readonly ItemField<CSdtPr>[] = [
  whole<CSdtPr, CSdtFormPr>(T.FormPr, 'FormPr', form, () => new CSdtFormPr()),
  whole<CSdtPr, CSdtTextFormPr>(T.TextFormPr, 'TextForm', textForm, () => new CSdtTextFormPr()),
  whole<CSdtPr, CSdtPictureFormPr>(T.PictureFormPr, 'PictureFormPr', pictureForm, () => new CSdtPictureFormPr()),
  whole<CSdtPr, CSdtComplexFormPr>(T.ComplexFormPr, 'ComplexFormPr', complexForm, () => new CSdtComplexFormPr()),
  colorWithAlpha<CSdtPr>(T.BorderColor, 'BorderColor'),
  colorWithAlpha<CSdtPr>(T.ShdColor, 'ShdColor'),
];
