/*
 * Describes the elements with the pf prefix that hold the form settings of a content control, and
 * the list of roles for a document. Separate lists cover what forms share, text forms, pictures
 * and complex forms, and ownField wraps the outermost entry of each. Words for enumerations are
 * derived from the names of the enumerations, so these names are part of the file format.
 */
import {
  CombFormWidthRule,
  ComplexFormType,
  c_oKwePictureFormScaleFlag,
  FormRoles,
  c_oSerSdt as T,
  TextFormFormatType,
} from '#pravik/common/base/codes/binary/documentControls.ts';
import { items } from '#pravik/common/base/memory/itemFraming.ts';
import { attribute, group, inline, List } from '../../binary/List.ts';
import { ownField } from '../../binary/ownField.ts';
import { choice, double, hexLong, long, onOff, type Scalar, text } from '../../xml/scalars.ts';
import { border, rgb, shading } from './colors.ts';

// No standard knows forms that are more than content controls. What they have besides stands in elements of our own,
// which other programs pass over.

/** The names of an enumeration as files have words: the first letter is small. */
const words = (values: Readonly<Record<string, number>>): Scalar<number> =>
  choice(
    Object.fromEntries(Object.entries(values).map(([name, code]) => [name[0]!.toLowerCase() + name.slice(1), code])),
  );

/**
 * Copies the scalar and changes only its width, so that the item is a long; the scalar passed in
 * stays as it was. The picture scale and the complex form type need this, while the other
 * enumerations here keep the width that choice gives them.
 */
const asLong = (scalar: Scalar<number>): Scalar<number> => ({ ...scalar, width: 'long' });

/**
 * Renaming a member of TextFormFormatType would change the word in pf:type, and files written
 * earlier would no longer match.
 */
const format = new List(items, [
  attribute('pf:type', T.TextFormPrFormatType, words(TextFormFormatType)),
  attribute('pf:value', T.TextFormPrFormatVal, text),
  attribute('pf:symbols', T.TextFormPrFormatSymbols, text),
]);
/**
 * Wrapped here because it also sits inside textForm, and the map over formFields wraps only the
 * outermost entries.
 */
export const formatField = ownField(group('pf:format', T.TextFormPrFormat, format));

/**
 * The role is plain text here, and its item code breaks the FormPr pattern of its neighbours.
 */
const form = new List(items, [
  attribute('pf:key', T.FormPrKey, text),
  attribute('pf:label', T.FormPrLabel, text),
  attribute('pf:help', T.FormPrHelpText, text),
  attribute('pf:required', T.FormPrRequired, onOff),
  attribute('pf:role', T.VelformMaster, text),
  group('pf:border', T.FormPrBorder, border),
  group('pf:shading', T.FormPrShd, shading),
]);

const comb = new List(items, [
  attribute('pf:width', T.TextFormPrCombWidth, long),
  attribute('pf:widthRule', T.TextFormPrCombWRule, words(CombFormWidthRule)),
  attribute('pf:sign', T.TextFormPrCombSym, text),
  attribute('pf:font', T.TextFormPrCombFont, text),
]);

/**
 * The border of the comb is an entry beside pf:comb, not within it, so either can be there without
 * the other.
 */
const textForm = new List(items, [
  attribute('pf:maxLength', T.TextFormPrMaxCharacters, long),
  attribute('pf:autoFit', T.TextFormPrAutoFit, onOff),
  attribute('pf:multiLine', T.TextFormPrMultiLine, onOff),
  group('pf:comb', T.TextFormPrComb, comb),
  group('pf:combBorder', T.TextFormPrCombBorder, border),
  formatField,
]);

/**
 * The shifts are doubles and so can hold fractions, unlike the scale, which is one of a fixed set
 * of codes.
 */
const pictureForm = new List(items, [
  attribute('pf:scale', T.PictureFormPrScaleFlag, asLong(words(c_oKwePictureFormScaleFlag))),
  attribute('pf:lockProportions', T.PictureFormPrLockProportions, onOff),
  attribute('pf:respectBorders', T.PictureFormPrRespectBorders, onOff),
  attribute('pf:shiftX', T.PictureFormPrShiftX, double),
  attribute('pf:shiftY', T.PictureFormPrShiftY, double),
  attribute('pf:signature', T.PictureFormPrSignature, onOff),
]);

const complexForm = new List(items, [attribute('pf:type', T.ComplexFormPrType, asLong(words(ComplexFormType)))]);

/** What the settings of a content control say of the form that it is. */
export const formFields = [
  group('pf:form', T.FormPr, form),
  group('pf:text', T.TextFormPr, textForm),
  group('pf:picture', T.PictureFormPr, pictureForm),
  group('pf:complex', T.ComplexFormPr, complexForm),
  inline('pf:colors', [attribute('pf:border', T.BorderColor, hexLong), attribute('pf:shading', T.ShdColor, hexLong)]),
].map(ownField);

/** Who fills in the forms of a document. */
export const rolesTable = new List(items, [
  group(
    'pf:role',
    FormRoles.Role,
    new List(items, [attribute('pf:name', FormRoles.Name, text), attribute('pf:color', FormRoles.Color, rgb)]),
  ),
]);
