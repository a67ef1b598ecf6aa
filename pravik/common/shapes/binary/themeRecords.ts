/*
 * Turns a theme into nested binary records and back, each record form holding the reader and the
 * writer of one part of the model. Reading starts at the exported theme form at the end, which
 * steps over the type byte and hands the stream to the theme's record; this fills one theme object
 * and passes it on to the record of its colours, fonts and looks. Small factories build the fields
 * that follow a common pattern. The forms are constants built when the module loads, so one that
 * is used directly in another has to stand above it.
 */
import { c_oMainTables } from '../../base/codes/binary/mainTables.ts';
import { ThemeElementsChild } from '../../base/codes/binary/presentationBinary.ts';
import { g_clr_MAX, g_clr_MIN, schemeColorNames } from '../../base/codes/schemeColors.ts';
import { ClrMap } from '../../format/colors/ClrMap.ts';
import { CUniFill } from '../../format/fills/CUniFill.ts';
import { CClrSchemeExtLst, ClrScheme, CVarColor, CVariationClrScheme } from '../../format/theme/ClrScheme.ts';
import { CTheme, type ThemeElements } from '../../format/theme/CTheme.ts';
import { CThemeExt } from '../../format/theme/CThemeExt.ts';
import { DefaultShapeDefinition } from '../../format/theme/DefaultShapeDefinition.ts';
import { ExtraClrScheme } from '../../format/theme/ExtraClrScheme.ts';
import { CEffectStyle, FmtScheme } from '../../format/theme/FmtScheme.ts';
import { FontCollection, FontScheme, usableFont } from '../../format/theme/FontScheme.ts';
import { bodyPr } from './bodyRecords.ts';
import { uniColor } from './colorRecords.ts';
import {
  arrayOf,
  type ChildField,
  child,
  DrawingRecord,
  flag,
  int32,
  kept,
  type RecordForm,
  selfWritten,
  text,
} from './DrawingRecord.ts';
import { uniFill } from './fillRecords.ts';
import { ln } from './lineRecords.ts';
import { shapeStyle, spPr } from './shapeRecords.ts';
import { textListStyle } from './textFormatRecords.ts';
import { typeface } from './typefaceRecord.ts';

// Colours

/** What diagrams add to a scheme lies in a record of the model, which is made for the first of these. */
const added = <Value>(type: number, form: RecordForm<Value>, name: keyof CClrSchemeExtLst): ChildField<ClrScheme> => ({
  types: [type],
  // The extension object is made before the value is read, so it is there even when the value
  // turns out to be null. Later fields find it and add to it.
  read(reader, into) {
    into.clrSchemeExtLst ??= new CClrSchemeExtLst();
    const value = form.read(reader);
    if (value !== null) Object.assign(into.clrSchemeExtLst, { [name]: value });
  },
  write(writer, { clrSchemeExtLst }) {
    const value = clrSchemeExtLst?.[name] as Value | undefined;
    // Nothing is written for a value that was never set or for an empty list. The test is for
    // undefined and not for falsiness, so a number 0 still gets its record.
    if (value === undefined || (Array.isArray(value) && !value.length)) return;
    writer.WriteRecord1(type, value, () => form.write(writer, value));
  },
});

const variation = selfWritten(() => new CVariationClrScheme());
/** Records that stand one after the other, without their number. */
const variations = new DrawingRecord<CVariationClrScheme[]>(() => [], null, [
  {
    types: [0],
    // Runs once for each record of type 0 that is met, so the list grows in the order of the
    // stream. A scheme that reads as null is dropped, and those behind it move up.
    read(reader, into) {
      const scheme = variation.read(reader);
      if (scheme) into.push(scheme);
    },
    // Three schemes become three records of type 0 in a row. As no count goes before them, the
    // order of the list is all that tells them apart.
    write(writer, schemes) {
      for (const scheme of schemes) writer.WriteRecord1(0, scheme, () => variation.write(writer, scheme));
    },
  },
]);
const schemeEnum = new DrawingRecord<{ id?: number }>(() => ({}), [int32(0, 'id'), kept('text', 1)]);

/**
 * Both bounds belong to the range, hence the + 1: bounds of 3 and 5 would give 3, 4 and 5. A slot
 * is at once the type of the record and the index in the scheme's colours, so the range must stay
 * clear of 20 to 22, which the added records below use.
 */
const slots = Array.from({ length: g_clr_MAX - g_clr_MIN + 1 }, (_, index) => g_clr_MIN + index);
export const clrScheme = new DrawingRecord<ClrScheme>(
  () => new ClrScheme(),
  [text(0, 'name', '')],
  [
    {
      types: slots,
      // The third argument is the type of the record that was met, and so the slot to fill. A
      // colour that reads as null leaves its slot untouched.
      read(reader, into, slot) {
        const color = uniColor.read(reader);
        if (color) into.addColor(slot, color);
      },
      write(writer, { colors }) {
        for (const slot of slots) writer.WriteRecord2(slot, colors[slot], (color) => uniColor.write(writer, color));
      },
    },
    added(
      20,
      new DrawingRecord<CVarColor>(() => new CVarColor(), null, [child(0, 'unicolor', uniColor)]),
      'background',
    ),
    added(21, variations, 'variationClrSchemeLst'),
    added<number>(
      22,
      {
        // The number lies inside a record of its own as attribute 0, so it is unwrapped here and
        // wrapped again for writing. A missing id becomes null, which keeps the field unset, while
        // an id of 0 passes through.
        read: (reader) => schemeEnum.read(reader).id ?? null,
        write: (writer, id) => schemeEnum.write(writer, { id }),
      },
      'schemeEnum',
    ),
  ],
);

/** For each word for a colour, the colour of the scheme that it stands for. */
export const clrMap = new DrawingRecord<ClrMap>(
  () => new ClrMap(),
  schemeColorNames.map((_, slot) => ({
    index: slot,
    // The position of the attribute is the word, and its byte is the colour: a byte 4 at attribute
    // 2 ends up as setClr(2, 4).
    read: (stream, into) => into.setClr(slot, stream.GetUChar()),
    write: (writer, { color_map }) => writer._WriteUChar2(slot, color_map[slot]),
  })),
);

const extraClrScheme = new DrawingRecord<ExtraClrScheme>(() => new ExtraClrScheme(), null, [
  child(0, 'clrScheme', clrScheme),
  child(1, 'clrMap', clrMap),
]);

// Fonts

/** A typeface of a collection. Every collection has all three, if only without a name. */
const typefaceOf = (
  type: number,
  name: 'latin' | 'ea' | 'cs',
  setter: 'setLatin' | 'setEA' | 'setCS',
): ChildField<FontCollection> =>
  typeface(
    type,
    (into, font) => into[setter](font),
    (from) => from[name] ?? (name === 'latin' ? usableFont : ''),
  );

interface ScriptFont {
  script?: string;
  typeface?: string;
}
const scriptFonts = arrayOf(
  new DrawingRecord<ScriptFont>(() => ({}), [text<ScriptFont>(0, 'script'), text<ScriptFont>(1, 'typeface')]),
);
const fontCollection = new DrawingRecord<FontCollection>(() => new FontCollection(), null, [
  typefaceOf(0, 'latin', 'setLatin'),
  typefaceOf(1, 'ea', 'setEA'),
  typefaceOf(2, 'cs', 'setCS'),
  {
    types: [3],
    // The list of pairs becomes an object keyed by script, replacing the one that was there. If a
    // script comes twice, the later typeface wins: Jpan with A and then Jpan with B leaves only B.
    // A missing name on either side counts as an empty string.
    read(reader, into) {
      const fonts = scriptFonts.read(reader) ?? [];
      into.scripts = Object.fromEntries(fonts.map(({ script = '', typeface: font = '' }) => [script, font]));
    },
    write: (writer, { scripts }) =>
      writer.WriteRecord1(3, scripts, () =>
        scriptFonts.write(
          writer,
          Object.entries(scripts).map(([script, font]) => ({ script, typeface: font })),
        ),
      ),
  },
]);
/** The scheme keeps track of the typefaces of its own two collections. */
const fontsOf = (type: number, name: 'majorFont' | 'minorFont'): ChildField<FontScheme> => ({
  types: [type],
  // Fills the collection that the scheme already holds. Putting a new one in its place would cut
  // the tie by which the scheme follows its typefaces.
  read: (reader, into) => void fontCollection.readInto(reader, into[name]),
  write: (writer, from) => writer.WriteRecord1(type, from[name], (fonts) => fontCollection.write(writer, fonts)),
});
export const fontScheme = new DrawingRecord<FontScheme>(
  () => new FontScheme(),
  [text(0, 'name')],
  [fontsOf(0, 'majorFont'), fontsOf(1, 'minorFont')],
);

// Looks. Drawings refer to them by number, so that one that says nothing keeps its place.

const fills = arrayOf<CUniFill>({ ...uniFill, read: (reader) => uniFill.read(reader) ?? new CUniFill() });
/**
 * Fills and background fills share one form, in which a null entry becomes an empty fill: from A,
 * null, B the last is still third, and a reference to 3 still finds it.
 */
export const fmtScheme = new DrawingRecord<FmtScheme>(
  () => new FmtScheme(),
  [text(0, 'name', '')],
  [
    child(0, 'fillStyleLst', fills),
    child(1, 'lnStyleLst', arrayOf(ln)),
    child(2, 'effectStyleLst', arrayOf(selfWritten(() => new CEffectStyle()))),
    child(3, 'bgFillStyleLst', fills),
  ],
);

// The theme

const elements = new DrawingRecord<CTheme>(
  () => new CTheme(),
  null,
  [
    elementOf(ThemeElementsChild.Colors, clrScheme, 'clrScheme', (theme, scheme) => theme.setColorScheme(scheme)),
    elementOf(ThemeElementsChild.Fonts, fontScheme, 'fontScheme', (theme, scheme) => theme.setFontScheme(scheme)),
    elementOf(ThemeElementsChild.Formats, fmtScheme, 'fmtScheme', (theme, scheme) => theme.setFormatScheme(scheme)),
    elementOf(
      ThemeElementsChild.Extension,
      selfWritten(() => new CThemeExt()),
      'themeExt',
      (theme, extension) => theme.setThemeExt(extension),
    ),
  ],
  1,
);

/**
 * Has to remain a function declaration: the constant above calls it while the module loads, which
 * works only because declarations are hoisted.
 */
function elementOf<Value>(
  type: number,
  form: RecordForm<Value>,
  name: keyof ThemeElements,
  set: (theme: CTheme, value: Value) => void,
): ChildField<CTheme> {
  return {
    types: [type],
    // The value goes in through the theme's setter, and a null one leaves what the theme was made
    // with.
    read(reader, into) {
      const value = form.read(reader);
      if (value !== null) set(into, value);
    },
    // The cast is needed because the types don't tie the name to the form. Whoever adds an element
    // must see that both mean the same kind of value.
    write: (writer, { themeElements }) =>
      writer.WriteRecord2(type, themeElements[name] as Value | null, (value) => form.write(writer, value)),
  };
}

/**
 * One form serves the defaults of shapes, lines and text boxes alike; only the record type under
 * which the theme stores it differs.
 */
const definition = new DrawingRecord<DefaultShapeDefinition>(() => new DefaultShapeDefinition(), null, [
  child(0, 'spPr', spPr),
  child(1, 'bodyPr', bodyPr),
  child(2, 'lstStyle', textListStyle),
  child(3, 'style', shapeStyle),
]);

const extraClrSchemes = arrayOf(extraClrScheme);
const themeRecord = new DrawingRecord<CTheme>(
  () => new CTheme(),
  [
    text(0, 'name'),
    {
      ...flag<CTheme>(1, 'isThemeOverride'),
      // Stands after the spread so that it replaces the flag's own writer while its reader stays.
      // An attribute that is absent stands for false.
      write(writer, { isThemeOverride }) {
        if (isThemeOverride) writer._WriteBool1(1, true);
      },
    },
  ],
  [
    {
      types: [0],
      // Reads into the theme at hand and not into a new one, so the elements join the name and the
      // flag on the same object.
      read: (reader, into) => void elements.readInto(reader, into),
      write: (writer, from) => writer.WriteRecord1(0, from, (theme) => elements.write(writer, theme)),
    },
    child(1, 'spDef', definition),
    child(2, 'lnDef', definition),
    child(3, 'txDef', definition),
    {
      types: [4],
      // Schemes are handed to the theme one by one in the order of the stream; a list that reads
      // as null adds none.
      read(reader, into) {
        for (const scheme of extraClrSchemes.read(reader) ?? []) into.addExtraClrSceme(scheme);
      },
      write: (writer, { extraClrSchemeLst }) =>
        writer.WriteRecord1(4, extraClrSchemeLst, (schemes) => extraClrSchemes.write(writer, schemes)),
    },
  ],
);

/** A theme as a whole record, whatever its type. */
export const theme: RecordForm<CTheme> = {
  // The stream must stand on the type byte, which is stepped over without being checked. The
  // record's own reader expects to start right behind it.
  read(reader) {
    reader.stream.Skip2(1);
    return themeRecord.read(reader);
  },
  write: (writer, value) => writer.WriteRecord1(c_oMainTables.Themes, value, () => themeRecord.write(writer, value)),
};
