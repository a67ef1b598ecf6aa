/*
 * Pairs numbers in binary records with XML attributes and elements, so that one set of tables
 * serves both for writing a theme and for reading it. Small records for colours, fonts and formats
 * are nested into larger ones, up to the two exported theme bodies, which share the type of a
 * theme and the record of its elements. Where the binary form and the XML differ in structure,
 * hand-written encode and decode steps stand in for a table entry. The constants build on one
 * another while the module loads, so a table must stand below those it uses.
 */
import { c_oMainTables } from '#pravik/common/base/codes/binary/mainTables.ts';
import { ThemeElementsChild } from '#pravik/common/base/codes/binary/presentationBinary.ts';
import { schemeColorNames, schemeOrder } from '#pravik/common/base/codes/schemeColors.ts';
import { items } from '#pravik/common/base/memory/itemFraming.ts';
import { content, group, List, placeOf } from '../binary/List.ts';
import { array, arrayIn, Record, within } from '../binary/Record.ts';
import type { Body } from '../binary/state.ts';
import { choice, onOff, text } from '../xml/scalars.ts';
import { XmlElement } from '../xml/XmlElement.ts';
import { bodyProperties } from './bodyProperties.ts';
import { coloredElement } from './colors.ts';
import { effects } from './effects.ts';
import { fill } from './fills.ts';
import { line } from './lines.ts';
import { shapeProperties, shapeStyle } from './shapeProperties.ts';
import { scene3d, shape3d } from './space.ts';
import { textListStyle } from './text.ts';
import { typeface } from './typeface.ts';

/**
 * The elements stand in the sequence of schemeOrder, but the number of each is its slot, the index
 * of its name in schemeColorNames. Sequence and number are therefore independent of each other,
 * and sorting one by the other would change the form.
 */
const colors = new Record(
  [[0, 'name', text]],
  schemeOrder.map((slot) => coloredElement(`a:${schemeColorNames[slot]}`, slot)),
);

const scriptFont = new Record([
  [0, 'script', text],
  [1, 'typeface', text],
]);
const fonts = new Record(null, [
  group('a:latin', 0, typeface),
  group('a:ea', 1, typeface),
  group('a:cs', 2, typeface),
  placeOf('a:font'),
  array(3, new List(items, [group('a:font', 0, scriptFont)], true)),
]);
const fontScheme = new Record([[0, 'name', text]], [group('a:majorFont', 0, fonts), group('a:minorFont', 1, fonts)]);

/**
 * Shared by the fills of shapes and those of backgrounds, which differ only in the element around
 * them and its number in formats.
 */
const fills = new List(items, [fill(0)], true);
const effectStyle = new Record([], [effects(0), scene3d(1), shape3d(2)]);

const formats = new Record(
  [[0, 'name', text]],
  [
    arrayIn('a:fillStyleLst', 0, fills),
    arrayIn('a:lnStyleLst', 1, new List(items, [line(0)], true)),
    arrayIn('a:effectStyleLst', 2, new List(items, [group('a:effectStyle', 0, effectStyle)], true)),
    arrayIn('a:bgFillStyleLst', 3, fills),
  ],
);

const elements = new Record(null, [
  group('a:clrScheme', ThemeElementsChild.Colors, colors),
  group('a:fontScheme', ThemeElementsChild.Fonts, fontScheme),
  group('a:fmtScheme', ThemeElementsChild.Formats, formats),
]);

const defaultShape = new Record(null, [
  group('a:spPr', 0, shapeProperties),
  group('a:bodyPr', 1, bodyProperties),
  group('a:lstStyle', 2, textListStyle),
  group('a:style', 3, shapeStyle),
]);
/**
 * The three kinds have one shape of record and are told apart by their number alone, which is also
 * their number in the theme record.
 */
const defaults = new List(items, [
  group('a:spDef', 1, defaultShape),
  group('a:lnDef', 2, defaultShape),
  group('a:txDef', 3, defaultShape),
]);

/**
 * Turns the name of a scheme colour into its index in schemeColorNames, the same numbers that
 * colorMap uses for its attributes.
 */
const mapped = choice(Object.fromEntries(schemeColorNames.map((name, slot) => [name, slot])));
/** What the words for colours stand for: the colour of the scheme for each. */
export const colorMap = new Record(
  [
    'bg1',
    'tx1',
    'bg2',
    'tx2',
    'accent1',
    'accent2',
    'accent3',
    'accent4',
    'accent5',
    'accent6',
    'hlink',
    'folHlink',
  ].map((name) => [schemeColorNames.indexOf(name), name, mapped]),
);
const furtherScheme = new Record(null, [group('a:clrScheme', 0, colors), group('a:clrMap', 1, colorMap)]);
const furtherSchemes = new List(items, [group('a:extraClrScheme', 0, furtherScheme)], true);

const themeRecord = new Record(
  [[0, 'name', text]],
  [
    group('a:themeElements', 0, elements),
    {
      items: [1, 2, 3],
      elements: ['a:objectDefaults'],
      // In XML the defaults share a parent, but in the binary form items 1 to 3 lie directly in
      // the theme record, so no item is written for the parent itself.
      encode(out, _framing, from) {
        from.isValue = true;
        defaults.encode(out, from);
      },
      decode: (input, type, length, into) => defaults.decodeItem(input, type, length, into.obtain('a:objectDefaults')),
    },
    arrayIn('a:extraClrSchemeLst', 4, furtherSchemes),
  ],
);
/** Further colours stand behind the further schemes, also where a file had none of these. */
const themeBody: Body = {
  framing: themeRecord.framing,
  encode: (out, from) => themeRecord.encode(out, from),
  decode(input, length, into) {
    themeRecord.decode(input, length, into);
    const { children } = into;
    const colors = children.findIndex(({ name }) => name === 'a:custClrLst');
    const schemes = children.findIndex(({ name }) => name === 'a:extraClrSchemeLst');
    // The inner splice runs first and moves the schemes one place forward, so the old index then
    // points just behind them. With colours at 2 and schemes at 3, the schemes move to 2 and the
    // colours go in at 3. A missing list has index -1 and fails the condition.
    if (colors >= 0 && colors < schemes) children.splice(schemes, 0, ...children.splice(colors, 1));
  },
};

/** A theme as one record, with its type. */
export const theme = within(c_oMainTables.Themes, themeBody);

const override = new Record(
  [
    [0, 'name', text],
    [1, 'isThemeOverride', onOff],
  ],
  [content(0, elements)],
);
/** What a chart has in place of elements of the theme: its record is that of a theme, of which files have the elements alone. */
export const themeOverride = within(c_oMainTables.Themes, {
  framing: override.framing,
  encode: (out, from) => override.encode(out, from),
  decode(input, length, into) {
    const end = input.stream.cur + length;
    // The attributes must be read to bring the stream to the children, but they go into an element
    // that is thrown away, so that the result has the elements alone. What remains up to the end
    // is then the length of the children.
    override.decodeAttributes(input, end, new XmlElement('a:theme'));
    override.children.decode(input, end - input.stream.cur, into);
  },
});
