/*
 * Checks themes from the outside: looking up styles, fonts and pictures, switching colour schemes,
 * copying, and recording changes. A small history that stands in for the real one is installed
 * before each test and collects the changes in an array. The helpers undo and replay run over that
 * array, so a test can take a theme back to its start and then forward again, as another editor of
 * the document would. Tests that need no history simply ignore the array.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { setHistory } from '../../base/globals.ts';
import { CMemory } from '../../base/memory/CMemory.ts';
import { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import { keepItem, keptOf } from '../../base/records/keptItems.ts';
import { noHistory } from '../../base/services.ts';
import { type CChangesBase, createChange } from '../../history/changes/CChangesBase.ts';
import { GenerateDefaultColorMap } from '../colors/ClrMap.ts';
import { CreateSchemeUnicolorWithMods, CreateUniColorRGB } from '../colors/CUniColor.ts';
import { CreateBlipFillUniFillFromUrl, CreateSolidFillRGB } from '../fills/createFill.ts';
import type { CGradFill } from '../fills/fillKinds.ts';
import { CFontProps, CLineStyle } from '../lines/themeStyles.ts';
import { CThemeExt } from './CThemeExt.ts';
import { DefaultShapeDefinition } from './DefaultShapeDefinition.ts';
import { GenerateDefaultTheme, GenerateDefaultVisioTheme } from './defaultTheme.ts';
import { checkThemeFonts, FontCollection, FontScheme } from './FontScheme.ts';
import { getColorSchemeByName } from './userColorSchemes.ts';

/**
 * Shared by all tests and by undo and replay. It is emptied in place, since the history below and
 * the helpers hold on to the same array.
 */
const changes: CChangesBase[] = [];
beforeEach(() => {
  changes.length = 0;
  vi.spyOn(console, 'log').mockReturnValue();
  // A counter and not a flag, because sections without history can be nested: recording is allowed
  // again only when each TurnOff has met its TurnOn.
  let turnedOff = 0;
  setHistory({
    ...noHistory,
    CanAddChanges: () => turnedOff === 0,
    TurnOff: () => turnedOff++,
    TurnOn: () => turnedOff--,
    Add: (change) => changes.push(change),
  });
});
// The history is global, so it is taken away again; otherwise it would go on collecting changes
// for whatever runs next.
afterEach(() => {
  setHistory(null);
  vi.restoreAllMocks();
});

/** What a co-author makes of the recorded changes: each is written, read and applied. */
function replay(): void {
  for (const change of changes) {
    const memory = new CMemory();
    change.WriteToBinary(memory);
    // The change is made anew from its type and the object it belongs to. That object is the very
    // one of the test, so a replay shows something only after undo has taken the object back.
    const received = createChange(change.Type, change.Class)!;
    received.ReadFromBinary(new FT_Stream2(memory.GetData()));
    received.Load();
  }
}

function undo(): void {
  // The latest change goes first, because each one restores the state just before it. The array is
  // copied, as reverse works in place and replay still needs the original order.
  for (const change of [...changes].reverse()) change.Undo();
}

/**
 * Slot 0 of a colour scheme is the first accent, 0x4f81bd in the default theme.
 */
const accent1 = CreateSchemeUnicolorWithMods(0);

test('a fill style is a copy in the colour that refers to it', () => {
  const theme = GenerateDefaultTheme();
  const { fmtScheme } = theme.themeElements;
  const kind = (index: number) => {
    const fill = theme.getFillStyle(index, accent1);
    return fill.isNoFill() ? 'none' : fill.fill?.constructor.name;
  };
  // Numbers from 1 pick a shape fill and numbers from 1001 a background fill. 0 and 1000 mean no
  // fill, and a number without a style gives a solid fill.
  expect([0, 1000, 1, 3, 1001, 1003, -1, 4, 1004].map(kind)).toEqual([
    'none',
    'none',
    'CSolidFill',
    'CGradFill',
    'CSolidFill',
    'CGradFill',
    'CSolidFill',
    'CSolidFill',
    'CSolidFill',
  ]);
  // The format scheme itself answers null in all these cases; telling no fill from a solid one is
  // left to the theme.
  expect([0, 1000, -1, 4, 1004].map((index) => fmtScheme.GetFillStyle(index, accent1))).toEqual(Array(5).fill(null));
  const fill = theme.getFillStyle(3, accent1);
  // The colours of the stops can be read only after check has worked them out against the theme.
  // The first one is 0x4f81bd with shade 51 and satMod 130.
  fill.check(theme);
  const hex = (fill.fill as CGradFill).colors.map(({ color }) => [color!.RGBA.R, color!.RGBA.G, color!.RGBA.B]);
  expect(hex).toEqual([
    [0x2c, 0x5d, 0x98],
    [0x3c, 0x7b, 0xc7],
    [0x3a, 0x7c, 0xcb],
  ]);
  const line = theme.getLnStyle(1, accent1);
  line?.calculate(theme);
  expect(line?.Fill?.getRGBAColor()).toMatchObject({ R: 0x4a, G: 0x7e, B: 0xbb });
  expect([theme.getLnStyle(0), theme.getOuterShdw(3)?.dist]).toEqual([null, 23_000]);
});

test('the styles of diagrams are counted each in its own way', () => {
  const theme = GenerateDefaultTheme();
  // The theme has no additions for diagrams yet, so these answers come from built-in defaults.
  expect(theme.getLineEndStyle(2).lineEx).toMatchObject({ end: 4, startSize: 2, endSize: 2 });
  expect(theme.getFillProp(1).pattern).toBe(1);
  const ext = new CThemeExt();
  const numbered = [7, 8].map((style) => Object.assign(new CFontProps(), { style }));
  ext.fontStylesGroup.fontStyles = numbered;
  ext.lineStyles.fmtSchemeLineStyles = [new CLineStyle(), new CLineStyle()];
  ext.lineStyles.fmtSchemeLineStyles[1]!.lineEx.end = 9;
  theme.setThemeExt(ext);
  // Font styles count from 1, so number 1 is the first entry, with style 7. The last argument
  // turns to the styles of connectors, and that list is empty.
  expect([theme.getFontStyle(1).style, theme.getFontStyle(1, null, true).style]).toEqual([7, undefined]);
  // Line styles are different: number 1 is the entry at index 1, whose end was set to 9. Number 2
  // is past the list and gives a style without an end.
  expect([theme.getLineEndStyle(1).lineEx.end, theme.getLineEndStyle(2).lineEx.end]).toEqual([9, undefined]);
  expect(theme.getVariationClrSchemeColor(0, 0)).toBeNull();
});

test('a colour scheme that was made by hand is kept when another takes its place', () => {
  const theme = GenerateDefaultTheme();
  const custom = (name: string) => {
    const scheme = theme.themeElements.clrScheme.createDuplicate();
    scheme.setName(name);
    scheme.addColor(0, CreateUniColorRGB(1, 2, 3));
    return scheme;
  };
  const kept = () => theme.extraClrSchemeLst.map((extra) => extra.clrScheme?.name);
  // Both are copied before any switch. They differ in name only, which is how the lists below tell
  // them apart.
  const [a, b] = [custom('A'), custom('B')];
  theme.changeColorScheme(getColorSchemeByName('Office 2007 - 2010')!);
  // Whatever the first switch kept is dropped, so that the next steps start from a built-in scheme
  // and an empty list.
  theme.extraClrSchemeLst.length = 0;
  theme.changeColorScheme(a);
  // The scheme replaced here was a built-in one, which can be had again by its name and is not
  // kept.
  expect(kept()).toEqual([]);
  theme.changeColorScheme(b);
  expect(kept()).toEqual(['A']);
  theme.changeColorScheme(a);
  // A is in use again and leaves the list, while B, which it replaced, enters it.
  expect(kept()).toEqual(['B']);
  expect(theme.getExtraClrScheme('B')?.isIdentical(b)).toBe(true);
});

test('a copy keeps what a file says of the theme besides, such as colours of its own', () => {
  const theme = GenerateDefaultTheme();
  keepItem(theme, 1, Uint8Array.of(2));
  expect(keptOf(theme.createDuplicate())).toEqual(keptOf(theme));
});

test('every change of a theme is undone, and repeated at a co-author', () => {
  const theme = GenerateDefaultTheme();
  // Reduces the theme to names, ids and counts. These are plain values, so a snapshot does not
  // move along when the theme changes later.
  const state = () => {
    const { clrScheme, fontScheme, fmtScheme, themeExt } = theme.themeElements;
    const { name, isThemeOverride, spDef, extraClrSchemeLst } = theme;
    const styles = fmtScheme.fillStyleLst.length;
    const extra = extraClrSchemeLst.map((item) => item.clrScheme?.name);
    const fonts = fontScheme.checkFont('+mn-lt');
    return [name, isThemeOverride, spDef?.Get_Id(), clrScheme.name, fonts, styles, themeExt !== null, extra];
  };
  const before = state();
  theme.setName('Another');
  theme.setIsThemeOverride(true);
  theme.setSpDef(new DefaultShapeDefinition());
  theme.changeColorScheme(getColorSchemeByName('Paper')!);
  theme.changeColorScheme(getColorSchemeByName('Median')!);
  theme.removeExtraClrScheme(0);
  const fonts = new FontScheme();
  fonts.minorFont.setLatin('Georgia');
  theme.setFontScheme(fonts);
  // The copy is changed before it is set, so the old scheme keeps its three fills and the count in
  // the snapshot goes from 3 to 4.
  const formats = theme.themeElements.fmtScheme.createDuplicate();
  formats.addFillToStyleLst(CreateSolidFillRGB(1, 2, 3));
  theme.setFormatScheme(formats);
  theme.setThemeExt(new CThemeExt());
  const after = state();
  undo();
  expect(state()).toEqual(before);
  // The theme is back at its start here, so reaching the later state again proves that the written
  // changes carry all they need.
  replay();
  expect(state()).toEqual(after);
});

test('a changed entry of a colour map is undone alone', () => {
  const map = GenerateDefaultColorMap();
  map.setClr(15, 12);
  map.setClr(6, 8);
  map.setClr(15, 13);
  // Merge gives true for a change of another entry and false for a later change of the same entry,
  // which takes its place.
  expect([changes[0]!.Merge(changes[1]!), changes[0]!.Merge(changes[2]!)]).toEqual([true, false]);
  // Entry 15 goes back from 13 to 12, the value before this change, and entry 6 keeps its 8.
  changes[2]!.Undo();
  expect([map.color_map[15], map.color_map[6]]).toEqual([12, 8]);
  // This undoes the third change a second time. That does no harm, as the older change of entry 15
  // is undone after it.
  undo();
  expect(map.color_map).toEqual(GenerateDefaultColorMap().color_map);
});

test('a copy of a theme shares nothing with it', () => {
  const theme = GenerateDefaultTheme();
  theme.setTxDef(new DefaultShapeDefinition());
  theme.changeColorScheme(getColorSchemeByName('Paper')!);
  const copy = theme.createDuplicate();
  expect(copy.themeElements.clrScheme.isIdentical(theme.themeElements.clrScheme)).toBe(true);
  expect(copy.themeElements.fmtScheme.IsIdentical(theme.themeElements.fmtScheme)).toBe(true);
  expect(copy.themeElements.fontScheme.IsIdentical(theme.themeElements.fontScheme)).toBe(true);
  expect(copy.extraClrSchemeLst.length).toBe(theme.extraClrSchemeLst.length);
  expect(copy.txDef).not.toBe(theme.txDef);
  copy.themeElements.clrScheme.addColor(0, CreateUniColorRGB(1, 2, 3));
  // 0xa5 is the red of the first accent of Paper, A5B592; a shared colour would show 1.
  expect(theme.themeElements.clrScheme.colors[0]?.RGBA.R).toBe(0xa5);
});

test('references to theme fonts stand for fonts', () => {
  const scheme = new FontScheme();
  const loose = new FontCollection(scheme);
  loose.setLatin('Loose');
  // A collection that knows its scheme but is not set in it must not write into the scheme's font
  // map.
  expect(scheme.fontMap['+mj-lt']).toBeUndefined();
  scheme.majorFont.setLatin('Heading');
  scheme.majorFont.setEA('');
  scheme.minorFont.setLatin('');
  expect(['majorHAnsi', '+mj-ea', '+mn-lt', 'Verdana'].map((name) => scheme.checkFont(name))).toEqual([
    'Heading',
    'Heading',
    'Arial',
    'Verdana',
  ]);
  scheme.setMajorFont(loose);
  expect(scheme.checkFont('+mj-lt')).toBe('Loose');
  // The theme names are taken out and the typefaces they stand for put in, in the same object.
  // Verdana is no theme name and stays.
  const names = { '+mn-lt': true, '+mj-lt': true, Verdana: 1 };
  checkThemeFonts(names, scheme);
  expect(names).toEqual({ Verdana: 1, Loose: 1 });
});

test('pictures of a theme take their new ids only where one changes', () => {
  const theme = GenerateDefaultTheme();
  const { fmtScheme } = theme.themeElements;
  fmtScheme.addBgFillToStyleLst(CreateBlipFillUniFillFromUrl('a.png'));
  theme.Reassign_ImageUrls({ 'b.png': 'c.png' });
  // No picture of the theme is called b.png, so the format scheme must remain the same object.
  expect(theme.themeElements.fmtScheme).toBe(fmtScheme);
  theme.Reassign_ImageUrls({ 'a.png': 'c.png' });
  expect(theme.getFillStyle(1004).checkRasterImageId()).toBe('c.png');
  // The new id went into a copy of the scheme. The old scheme still names a.png, so whoever holds
  // it sees no change.
  expect(fmtScheme.bgFillStyleLst[3]?.checkRasterImageId()).toBe('a.png');
});

test('the default theme of diagrams has hyperlink colours of its own', () => {
  const { clrScheme, themeExt, fontScheme } = GenerateDefaultVisioTheme().themeElements;
  expect([clrScheme.colors[11]?.RGBA.B, clrScheme.colors[10]?.RGBA.R]).toEqual([193, 128]);
  expect([themeExt?.themeSchemeSchemeEnum, clrScheme.clrSchemeExtLst?.schemeEnum]).toEqual([0, 0]);
  expect(fontScheme.checkFont('+mj-lt')).toBe('Calibri');
  // The hyperlink colours are set after the history is on again, and still nothing may be
  // recorded.
  expect(changes).toEqual([]);
});

test('a typeface that the theme leaves open is that of the script of the document', () => {
  const { themeElements } = GenerateDefaultTheme();
  const { fontScheme } = themeElements;
  for (const collection of [fontScheme.majorFont, fontScheme.minorFont]) {
    collection.setEA('');
    collection.setCS('');
    collection.scripts = { Hans: 'SimSun', Hang: 'Batang', Arab: 'Tahoma' };
  }
  const shown = (): string[] => ['minorEastAsia', '+mj-cs'].map((name) => themeElements.fontScheme.checkFont(name));
  // Taken before a language is set, so these are the typefaces used when no script applies.
  const latin = shown();
  // zh-CN leads to Hans, ko to Hang and ar-SA to Arab. x-none has no script, and ja-JP needs one
  // that is not in the list, so both give the typefaces from before.
  const cases = [
    [
      ['zh-CN', 'ar-SA'],
      ['SimSun', 'Tahoma'],
    ],
    [
      ['ko', 'x-none'],
      ['Batang', latin[1]],
    ],
    [['ja-JP', undefined], latin],
  ] as const;
  // The rows share one scheme, so each call must also clear what the row before it chose; the last
  // row checks this.
  for (const [[eastAsian, complex], fonts] of cases) {
    fontScheme.setLanguages(eastAsian, complex);
    expect(shown()).toEqual(fonts);
  }
});
