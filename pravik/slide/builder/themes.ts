/*
 * Lets scripts read, change and make themes with their colour, format and font schemes. Each
 * scheme wrapper holds a scheme and perhaps the theme it was taken from. A change is made on a
 * duplicate, which then replaces the old scheme in the wrapper, and in the theme too if that still
 * uses the old one. The factories at the end check what they are given, build the model objects
 * and wrap them.
 */
import { argument, called, list, text } from '../../common/builder/arguments.ts';
import { ApiColor, componentsOf } from '../../common/builder/color.ts';
import { ApiFill, ApiStroke, createNoFill, createStroke } from '../../common/builder/fills.ts';
import { addWrapperMethods, methodFor } from '../../common/builder/wrapper.ts';
import { CreateUniColorRGB, type CUniColor } from '../../common/format/colors/CUniColor.ts';
import { ClrScheme } from '../../common/format/theme/ClrScheme.ts';
import { CTheme } from '../../common/format/theme/CTheme.ts';
import { FmtScheme } from '../../common/format/theme/FmtScheme.ts';
import { FontCollection, FontScheme } from '../../common/format/theme/FontScheme.ts';
import { MasterSlide } from '../model/MasterSlide.ts';
import type { SlidesApi } from './api.ts';
import {
  ApiMaster,
  ApiTheme,
  ApiThemeColorScheme,
  ApiThemeFontScheme,
  ApiThemeFormatScheme,
  presentationOf,
} from './frame.ts';

/** The slots of the twelve colours, in the order in which scripts give them. */
const slots = [0, 1, 2, 3, 4, 5, 8, 9, 10, 11, 12, 13];
/**
 * The number of entries in each of the three style lists. changeStyles fills up or cuts a list to
 * it, while CreateThemeFormatScheme refuses another length.
 */
const stylesOfKind = 3;
const usualName = 'New format scheme';

/**
 * Makes an argument that takes instances of one class; anything else turns into undefined.
 */
const given = <T>(Class: abstract new (...args: never[]) => T) =>
  argument(Class.name, (value) => (value instanceof Class ? value : undefined));
const name = (usual: string) => text(usual);

const theme = methodFor<ApiTheme>();
addWrapperMethods('ApiTheme', ApiTheme, 'theme', {
  GetMaster: theme([], ({ Master }) => Master && new ApiMaster(Master)),
  GetColorScheme: theme([], ({ Theme }) => new ApiThemeColorScheme(Theme.themeElements.clrScheme, Theme)),
  GetFormatScheme: theme([], ({ Theme }) => new ApiThemeFormatScheme(Theme.themeElements.fmtScheme, Theme)),
  GetFontScheme: theme([], ({ Theme }) => new ApiThemeFontScheme(Theme.themeElements.fontScheme, Theme)),
  SetColorScheme: theme(
    [given(ApiThemeColorScheme)],
    ({ Theme }, { ColorScheme }) => {
      // The theme gets a duplicate, so its scheme is another object than the wrapper's. A later
      // ChangeColor on that wrapper fails the identity test there and leaves this theme alone.
      Theme.setColorScheme(ColorScheme.createDuplicate());
      return true;
    },
    { refused: false },
  ),
  SetFontScheme: theme(
    [given(ApiThemeFontScheme)],
    ({ Theme }, { FontScheme: scheme }) => {
      // Duplicated for the same reason as the colour scheme: SetFonts on the given wrapper must
      // not reach into this theme.
      Theme.setFontScheme(scheme.createDuplicate());
      return true;
    },
    { refused: false },
  ),
});

/** The colours of a scheme lead to no other ones: one of a theme counts by what it comes to. */
function colorOf(value: unknown): CUniColor | null {
  if (!(value instanceof ApiColor)) return null;
  const { r, g, b } = componentsOf(value);
  return CreateUniColorRGB(r, g, b);
}

const colors = methodFor<ApiThemeColorScheme>();
addWrapperMethods('ApiThemeColorScheme', ApiThemeColorScheme, 'themeColorScheme', {
  GetName: colors([], ({ ColorScheme }) => ColorScheme.name ?? ''),
  /** A scheme that a theme uses is never changed in place: the theme gets another one. */
  ChangeColor: colors(
    [
      argument('number', (value) =>
        Number.isInteger(value) && slots[value as number] !== undefined ? (value as number) : undefined,
      ),
      given(ApiColor),
    ],
    (own, index, value) => {
      const color = colorOf(value);
      if (!color) return false;
      const next = own.ColorScheme.createDuplicate();
      // The script's index is a place in slots, not the slot itself: index 5 goes to slot 5, but
      // index 6 goes to slot 8 and index 11 to slot 13.
      next.addColor(slots[index]!, color);
      // Identity tells whether the theme still uses this wrapper's scheme. If it has got another
      // one since, or the wrapper has no theme, the change stays in the wrapper.
      if (own.Theme?.themeElements.clrScheme === own.ColorScheme) own.Theme.setColorScheme(next);
      // Must come after the comparison, which needs the old scheme. From here the wrapper and its
      // theme agree again, so the next change also gets through.
      own.ColorScheme = next;
      return true;
    },
    { refused: false },
  ),
});

/**
 * Runs the change on a duplicate before the theme sees it, so the theme is handed a finished
 * scheme. The result is always true, which callers pass on as their answer.
 */
function changeFormats(own: ApiThemeFormatScheme, change: (next: FmtScheme) => void): true {
  const next = own.FormatScheme.createDuplicate();
  change(next);
  if (own.Theme?.themeElements.fmtScheme === own.FormatScheme) own.Theme.setFormatScheme(next);
  own.FormatScheme = next;
  return true;
}

type StyleList = 'fillStyleLst' | 'bgFillStyleLst' | 'lnStyleLst';
/**
 * Builds a full list from what the script gave. One fill for 'fillStyleLst' gives that fill and
 * two empty ones; a fourth value would be ignored.
 */
function changeStyles(own: ApiThemeFormatScheme, kind: StyleList, values: readonly unknown[]): true {
  const of = (index: number): object => {
    const value = values[index];
    if (kind !== 'lnStyleLst') return (value instanceof ApiFill ? value : createNoFill()).UniFill.createDuplicate();
    // A missing or unfit line becomes one of zero width without a fill, so the list has no gaps.
    return (value instanceof ApiStroke ? value : createStroke(0, createNoFill())).Ln.createDuplicate();
  };
  const styles = Array.from({ length: stylesOfKind }, (_, index) => of(index));
  // The whole list is replaced, under the name in kind, and the other two lists stay as the
  // duplicate has them.
  return changeFormats(own, (next) => Object.assign(next, { [kind]: styles }));
}

const formats = methodFor<ApiThemeFormatScheme>();
addWrapperMethods('ApiThemeFormatScheme', ApiThemeFormatScheme, 'themeFormatScheme', {
  SetSchemeName: formats([text()], (own, called) => changeFormats(own, (next) => next.setName(called)), {
    refused: false,
  }),
  ChangeFillStyles: formats([list([])], (own, values) => changeStyles(own, 'fillStyleLst', values)),
  ChangeBgFillStyles: formats([list([])], (own, values) => changeStyles(own, 'bgFillStyleLst', values)),
  ChangeLineStyles: formats([list([])], (own, values) => changeStyles(own, 'lnStyleLst', values)),
});

/**
 * Null is the default and means that the font is not to be touched.
 */
const font = argument('string', (value) => (typeof value === 'string' ? value : undefined), null as string | null);
/**
 * The order has to match the tuple type Six and the destructuring in setFonts, since the values
 * are handed on by position.
 */
const six = [
  called('majorLatin', font),
  called('majorEastAsian', font),
  called('majorComplex', font),
  called('minorLatin', font),
  called('minorEastAsian', font),
  called('minorComplex', font),
] as const;
type Six = readonly [string | null, string | null, string | null, string | null, string | null, string | null];

/**
 * Writes straight into the scheme, so callers pass a duplicate or a new one, and both of its font
 * collections must be there already.
 */
function setFonts(scheme: FontScheme, [latin, ea, cs, minorLatin, minorEA, minorCS]: Six): void {
  const { majorFont, minorFont } = scheme;
  if (latin !== null) majorFont.setLatin(latin);
  if (ea !== null) majorFont.setEA(ea);
  if (cs !== null) majorFont.setCS(cs);
  if (minorLatin !== null) minorFont.setLatin(minorLatin);
  if (minorEA !== null) minorFont.setEA(minorEA);
  if (minorCS !== null) minorFont.setCS(minorCS);
}

const fonts = methodFor<ApiThemeFontScheme>();
addWrapperMethods('ApiThemeFontScheme', ApiThemeFontScheme, 'themeFontScheme', {
  SetFonts: fonts(six, (own, ...names) => {
    const next = own.FontScheme.createDuplicate();
    setFonts(next, names);
    if (own.Theme?.themeElements.fontScheme === own.FontScheme) own.Theme.setFontScheme(next);
    own.FontScheme = next;
  }),
});

const api = methodFor<SlidesApi>();
export const themeFactories = {
  /** A new master takes a copy of a theme: that of the first master, where none is given. */
  CreateMaster: api(
    [argument('ApiTheme', (value) => (value instanceof ApiTheme ? value : undefined), null as ApiTheme | null)],
    (_api, from) => {
      const model = presentationOf();
      const master = new MasterSlide();
      master.presentation = model;
      // A duplicate keeps the new master's theme apart from the one that it came from.
      master.setTheme((from?.Theme ?? model.Get_Theme()).createDuplicate());
      master.setPreserve(true);
      // The master knows its presentation, but this method doesn't itself put it into the list of
      // masters there.
      return new ApiMaster(master);
    },
  ),
  CreateTheme: api(
    [name(''), given(ApiMaster), given(ApiThemeColorScheme), given(ApiThemeFormatScheme), given(ApiThemeFontScheme)],
    (_api, called, { Master }, { ColorScheme }, { FormatScheme }, { FontScheme: scheme }) => {
      const made = new CTheme();
      made.setName(called);
      made.presentation = presentationOf();
      // The three schemes go in without being duplicated. The wrappers swap in a changed duplicate
      // instead of altering theirs, so this theme keeps what it got here.
      made.setColorScheme(ColorScheme);
      made.setFormatScheme(FormatScheme);
      made.setFontScheme(scheme);
      Master.setTheme(made);
      return new ApiTheme(made, Master);
    },
  ),
  CreateThemeColorScheme: api([list(), name("New theme's color scheme")], (_api, values, schemeName) => {
    const found = values.map(colorOf);
    // It takes exactly twelve values, all of them colours. A single wrong one gives null before
    // any scheme is made.
    if (found.length !== slots.length || found.includes(null)) return null;
    const scheme = new ClrScheme();
    scheme.setName(schemeName);
    for (const [index, color] of found.entries()) scheme.addColor(slots[index]!, color!);
    return new ApiThemeColorScheme(scheme);
  }),
  CreateThemeFormatScheme: api([list(), list(), list(), name(usualName)], (_api, fills, grounds, lines, schemeName) => {
    if ([fills, grounds, lines].some(({ length }) => length !== stylesOfKind)) return null;
    const scheme = new FmtScheme();
    scheme.setName(schemeName);
    // This wrapper has no theme, so the calls below replace just its own FormatScheme. After the
    // first of them scheme is out of date, and own has to be returned.
    const own = new ApiThemeFormatScheme(scheme);
    changeStyles(own, 'fillStyleLst', fills);
    changeStyles(own, 'bgFillStyleLst', grounds);
    changeStyles(own, 'lnStyleLst', lines);
    return own;
  }),
  CreateThemeFontScheme: api([...six, name(usualName)], (_api, ...values) => {
    // The name comes last, after the six fonts, and is cut off again before setFonts gets them.
    const schemeName = values.at(-1) as string;
    const scheme = new FontScheme();
    scheme.setName(schemeName);
    // Both collections have to be set before setFonts, which reads them from the scheme.
    scheme.setMajorFont(new FontCollection(scheme));
    scheme.setMinorFont(new FontCollection(scheme));
    setFonts(scheme, values.slice(0, -1) as unknown as Six);
    return new ApiThemeFontScheme(scheme);
  }),
};
