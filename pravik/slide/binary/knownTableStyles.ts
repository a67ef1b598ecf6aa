/*
 * Builds table styles for guids that a presentation names without defining. find turns a guid into
 * a name and a Pattern, addKnownTableStyle makes a CStyle of it through setPart and adds it to
 * presentation.globalTableStyles, and tableStyleGuids then remembers which id stands for which
 * guid. SlideTableStyles does this on demand when an id is looked up, while addKnownTableStyles
 * does it at once for those that are missing. The looks are plain data: colours become fills,
 * borders and references only when a style is built.
 */
import { styletype_Table } from '../../common/base/codes/binary/documentProperties.ts';
import { border_None, border_Single } from '../../common/base/codes/borders.ts';
import { g_clr_accent1, g_clr_accent2, g_clr_dk1, g_clr_lt1, g_clr_tx1 } from '../../common/base/codes/schemeColors.ts';
import { c_oKweShdClear } from '../../common/base/codes/textFormatting.ts';
import { g_oIdCounter } from '../../common/base/globals.ts';
import { mmPerPoint } from '../../common/base/units.ts';
import { CColorModifiers } from '../../common/format/colors/CColorModifiers.ts';
import { CreateSchemeUnicolorWithMods } from '../../common/format/colors/CUniColor.ts';
import type { CUniFill } from '../../common/format/fills/CUniFill.ts';
import { CreateNoFillUniFill, CreateUniFillByUniColor } from '../../common/format/fills/createFill.ts';
import { FontRef, fntStyleInd_minor, StyleRef } from '../../common/format/theme/StyleRef.ts';
import { CDocumentBorder } from '../../common/formatting/CDocumentBorder.ts';
import { CDocumentShd } from '../../common/formatting/CDocumentShd.ts';
import { ExecuteNoHistory } from '../../common/history/ExecuteNoHistory.ts';
import { guidOfStyle, shadingOf } from '../../common/shapes/binary/tableRecords.ts';
import { CStyle } from '../../word/styles/CStyle.ts';
import { CStyles } from '../../word/styles/CStyles.ts';
import type { ConditionalPart } from '../../word/styles/conditionalParts.ts';
import type { CPresentation } from '../model/CPresentation.ts';

// Files name the usual styles of tables without saying what they look like. These are a few patterns, each in the colour of
// text and in the six accents of the theme.

/** A colour of the theme, changed by an amount in thousandths of a percent. */
type Tone = number | readonly [color: number, change: 'tint' | 'shade' | 'alpha', amount: number];
/** A line: its colour and its width in points. A width below 0 is the number of a line of the theme. */
type Line = readonly [color: Tone, width: number];
type Side = 'Left' | 'Right' | 'Top' | 'Bottom' | 'InsideH' | 'InsideV';

/**
 * What one part of a table changes. A field left out sets nothing in the style, which is different
 * from null in fill and lines: null writes an explicit absence.
 */
interface PartLook {
  readonly text?: number;
  readonly isBold?: true;
  /** Null takes the ground of the whole table away. */
  readonly fill?: Tone | null;
  /**
   * Null for a side makes a border with the value border_None; a side left out gets no border from
   * here.
   */
  readonly lines?: Partial<Record<Side, Line | null>>;
}
/**
 * Keys are the names of the parts in CStyle, so setPart can use them directly. ground is the one
 * exception and has to be taken out before the parts are walked; its number becomes the idx of the
 * table's FillRef.
 */
type Pattern = Partial<Record<ConditionalPart, PartLook>> & { readonly ground?: readonly [color: Tone, fill: number] };

const [dk1, lt1, tx1] = [g_clr_dk1, g_clr_lt1, g_clr_tx1];

/**
 * A bare number is the theme colour as it is; a triple adds one modifier. [color, 'tint', 20_000]
 * is the colour with a tint of 20 percent.
 */
function colorOf(tone: Tone): ReturnType<typeof CreateSchemeUnicolorWithMods> {
  if (typeof tone === 'number') return CreateSchemeUnicolorWithMods(tone);
  const [color, change, amount] = tone;
  const mods = new CColorModifiers();
  mods.addMod(change, amount);
  return CreateSchemeUnicolorWithMods(color, mods);
}
const fillOf = (tone: Tone): CUniFill => CreateUniFillByUniColor(colorOf(tone));
/**
 * Points to a numbered entry of the theme, with the colour to draw it in. borderOf uses it for
 * lines and addKnownTableStyle for the ground.
 */
const reference = (tone: Tone, idx: number): StyleRef => Object.assign(new StyleRef(), { idx, Color: colorOf(tone) });

/**
 * Gives a border object even for null, so that a side can say outright that it has no line.
 */
function borderOf(line: Line | null): CDocumentBorder {
  const border = new CDocumentBorder();
  border.Value = border_None;
  if (!line) return border;
  const [tone, width] = line;
  border.Value = border_Single;
  // [color, -2] gives a LineRef with idx 2 and leaves Size and Unifill as the constructor made
  // them, since the width is then up to the theme. [color, 2] goes the other way: no LineRef, and
  // a Size of 2 * mmPerPoint.
  if (width < 0) border.LineRef = reference(tone, -width);
  else {
    border.Unifill = fillOf(tone);
    border.Size = width * mmPerPoint;
  }
  return border;
}

/**
 * Writes a look into one part of the style, changing the part's own property objects in place. The
 * part must already exist in the style; the assertion takes that for granted.
 */
function setPart(style: CStyle, name: ConditionalPart, { text, isBold, fill, lines = {} }: PartLook): void {
  const { TextPr, TablePr, TableCellPr } = style[name]!;
  // Compared with undefined because a colour is a number, and 0 would otherwise count as none.
  if (text !== undefined) {
    TextPr.FontRef = new FontRef();
    TextPr.FontRef.setIdx(fntStyleInd_minor);
    TextPr.Unifill = fillOf(text);
  }
  if (isBold) TextPr.Bold = true;
  // Null and undefined part ways here: null sets a shading with no fill, undefined leaves Shd
  // alone.
  if (fill !== undefined) TableCellPr.Shd = shadingOf(fill === null ? CreateNoFillUniFill() : fillOf(fill));
  for (const [side, line] of Object.entries(lines) as [Side, Line | null][]) {
    // Lines between cells go to the table borders of the part, the outer four to its cell borders.
    // 'Medium Style 1' thus sets InsideH in TablePr and its four sides in TableCellPr.
    if (side === 'InsideH' || side === 'InsideV') TablePr.TableBorders[side] = borderOf(line);
    else TableCellPr.TableCellBorders[side] = borderOf(line);
  }
}

/**
 * The object is new each time, so a pattern can spread it and then replace a side: in the last row
 * of 'Themed Style 1', Top comes after the spread and turns -1 into -2. Before the spread it would
 * be overwritten.
 */
const around = (line: Line | null): Partial<Record<Side, Line | null>> => ({
  Left: line,
  Right: line,
  Top: line,
  Bottom: line,
});
const everywhere = (line: Line | null): Partial<Record<Side, Line | null>> => ({
  ...around(line),
  InsideH: line,
  InsideV: line,
});
/**
 * Both bands share one look object, which setPart only reads. A pattern that needs different lines
 * for rows and columns names the bands itself, as 'Light Style 2' does.
 */
const bothBands = (look: PartLook): Pattern => ({ TableBand1Horz: look, TableBand1Vert: look });
const bothColumns = (look: PartLook): Pattern => ({ TableFirstCol: look, TableLastCol: look });
const bold = { isBold: true } as const;

const plain = (line: Line | null): Pattern => ({ TableWholeTable: { text: tx1, fill: null, lines: everywhere(line) } });

/** In the order of the galleries that other programs show. */
const patterns: Readonly<Record<string, (color: number) => Pattern>> = {
  'Themed Style 1': (color) => ({
    ground: [color, 2],
    TableWholeTable: { text: dk1, fill: null, lines: everywhere([color, -1]) },
    ...bothBands({ fill: [color, 'alpha', 40_000] }),
    ...bothColumns({ ...bold, lines: around([color, -2]) }),
    TableFirstRow: { ...bold, text: lt1, fill: color, lines: around([color, -1]) },
    TableLastRow: { ...bold, lines: { ...around([color, -1]), Top: [color, -2] } },
  }),
  'Themed Style 2': (color) => ({
    ground: [color, 3],
    TableWholeTable: { text: lt1, fill: null, lines: around([[color, 'tint', 50_000], -1]) },
    ...bothBands({ fill: [lt1, 'alpha', 20_000] }),
    TableFirstCol: { ...bold, lines: { Right: [lt1, -2] } },
    TableLastCol: { ...bold, lines: { Left: [lt1, -2] } },
    TableFirstRow: { ...bold, lines: { Bottom: [lt1, -3] } },
    TableLastRow: { ...bold, lines: { Top: [lt1, -2] } },
  }),
  'Light Style 1': (color) => ({
    TableWholeTable: { text: tx1, fill: null, lines: { Top: [color, 1], Bottom: [color, 1] } },
    ...bothBands({ fill: [color, 'alpha', 20_000] }),
    ...bothColumns(bold),
    TableFirstRow: { ...bold, lines: { Bottom: [color, 1] } },
    TableLastRow: { ...bold, fill: null, lines: { Top: [color, 1] } },
  }),
  'Light Style 2': (color) => ({
    TableWholeTable: { text: tx1, fill: null, lines: around([color, 1]) },
    TableBand1Horz: { lines: { Top: [color, 1], Bottom: [color, 1] } },
    TableBand1Vert: { lines: { Left: [color, 1], Right: [color, 1] } },
    ...bothColumns(bold),
    TableFirstRow: { ...bold, text: lt1, fill: color },
    TableLastRow: { ...bold, lines: { Top: [color, 2] } },
  }),
  'Light Style 3': (color) => ({
    TableWholeTable: { text: tx1, fill: null, lines: everywhere([color, 1]) },
    ...bothBands({ fill: [color, 'alpha', 20_000] }),
    ...bothColumns(bold),
    TableFirstRow: { ...bold, text: color, lines: { Bottom: [color, 2] } },
    TableLastRow: { ...bold, lines: { Top: [color, 2] } },
  }),
  'Medium Style 1': (color) => ({
    TableWholeTable: { text: dk1, fill: lt1, lines: { ...around([color, 1]), InsideH: [color, 1] } },
    ...bothBands({ fill: [color, 'tint', 20_000] }),
    ...bothColumns(bold),
    TableFirstRow: { ...bold, text: lt1, fill: color },
    TableLastRow: { ...bold, fill: lt1, lines: { Top: [color, 2] } },
  }),
  'Medium Style 2': (color) => ({
    TableWholeTable: { text: dk1, fill: [color, 'tint', 20_000], lines: everywhere([lt1, 1]) },
    ...bothBands({ fill: [color, 'tint', 40_000] }),
    ...bothColumns({ ...bold, text: lt1, fill: color }),
    TableFirstRow: { ...bold, text: lt1, fill: color, lines: { Bottom: [lt1, 3] } },
    TableLastRow: { ...bold, text: lt1, fill: color, lines: { Top: [lt1, 3] } },
  }),
  'Medium Style 3': (color) => ({
    TableWholeTable: { text: dk1, fill: lt1, lines: { Top: [dk1, 2], Bottom: [dk1, 2] } },
    ...bothBands({ fill: [dk1, 'tint', 20_000] }),
    ...bothColumns({ ...bold, text: lt1, fill: color }),
    TableFirstRow: { ...bold, text: lt1, fill: color, lines: { Bottom: [dk1, 2] } },
    TableLastRow: { ...bold, fill: lt1, lines: { Top: [dk1, 2] } },
  }),
  'Medium Style 4': (color) => ({
    TableWholeTable: { text: dk1, fill: [color, 'tint', 20_000], lines: everywhere([color, 1]) },
    ...bothBands({ fill: [color, 'tint', 40_000] }),
    ...bothColumns(bold),
    TableFirstRow: { ...bold, text: color, fill: [color, 'tint', 20_000] },
    TableLastRow: { ...bold, fill: [color, 'tint', 20_000], lines: { Top: [color, 2] } },
  }),
  'Dark Style 1': (color) => ({
    TableWholeTable: { text: lt1, fill: color === dk1 ? [dk1, 'tint', 20_000] : color },
    ...bothBands({ fill: color === dk1 ? [dk1, 'tint', 40_000] : [color, 'shade', 60_000] }),
    TableFirstCol: { ...bold, fill: [color, 'shade', 60_000], lines: { Right: [lt1, 2] } },
    TableLastCol: { ...bold, fill: [color, 'shade', 60_000], lines: { Left: [lt1, 2] } },
    TableFirstRow: { ...bold, fill: dk1, lines: { Bottom: [lt1, 2] } },
    TableLastRow: { ...bold, fill: [color, 'shade', 40_000], lines: { Top: [lt1, 2] } },
  }),
  // One accent with the next.
  'Dark Style 2': (color) => ({
    TableWholeTable: { text: dk1, fill: [color, 'tint', 20_000] },
    ...bothBands({ fill: [color, 'tint', 40_000] }),
    ...bothColumns(bold),
    TableFirstRow: { ...bold, text: lt1, fill: color === dk1 ? dk1 : color + g_clr_accent2 - g_clr_accent1 },
    TableLastRow: { ...bold, fill: [color, 'tint', 20_000], lines: { Top: [dk1, 2] } },
  }),
};

/** The names of the styles in files: that in the colour of text first, then those in the accents from the first on. */
const guids: Readonly<Record<string, readonly string[]>> = {
  'Themed Style 1': [
    '',
    '3C2FFA5D-87B4-456A-9821-1D502468CF0F',
    '284E427A-3D55-4303-BF80-6455036E1DE7',
    '69C7853C-536D-4A76-A0AE-DD22124D55A5',
    '775DCB02-9BB8-47FD-8907-85C794F793BA',
    '35758FB7-9AC5-4552-8A53-C91805E547FA',
    '08FB837D-C827-4EFA-A057-4D05807E0F7C',
  ],
  'Themed Style 2': [
    '',
    'D113A9D2-9D6B-4929-AA2D-F23B5EE8CBE7',
    '18603FDC-E32A-4AB5-989C-0864C3EAD2B8',
    '306799F8-075E-4A3A-A7F6-7FBC6576F1A4',
    'E269D01E-BC32-4049-B463-5C60D7B0CCD2',
    '327F97BB-C833-4FB7-BDE5-3F7075034690',
    '638B1855-1B75-4FBE-930C-398BA8C253C6',
  ],
  'Light Style 1': [
    '9D7B26C5-4107-4FEC-AEDC-1716B250A1EF',
    '3B4B98B0-60AC-42C2-AFA5-B58CD77FA1E5',
    '0E3FDE45-AF77-4B5C-9715-49D594BDF05E',
    'C083E6E3-FA7D-4D7B-A595-EF9225AFEA82',
    'D27102A9-8310-4765-A935-A1911B00CA55',
    '5FD0F851-EC5A-4D38-B0AD-8093EC10F338',
    '68D230F3-CF80-4859-8CE7-A43EE81993B5',
  ],
  'Light Style 2': [
    '7E9639D4-E3E2-4D34-9284-5A2195B3D0D7',
    '69012ECD-51FC-41F1-AA8D-1B2483CD663E',
    '72833802-FEF1-4C79-8D5D-14CF1EAF98D9',
    'F2DE63D5-997A-4646-A377-4702673A728D',
    '17292A2E-F333-43FB-9621-5CBBE7FDCDCB',
    '5A111915-BE36-4E01-A7E5-04B1672EAD32',
    '912C8C85-51F0-491E-9774-3900AFEF0FD7',
  ],
  'Light Style 3': [
    '616DA210-FB5B-4158-B5E0-FEB733F419BA',
    'BC89EF96-8CEA-46FF-86C4-4CE0E7609802',
    '5DA37D80-6434-44D0-A028-1B22A696006F',
    '8799B23B-EC83-4686-B30A-512413B5E67A',
    'ED083AE6-46FA-4A59-8FB0-9F97EB10719F',
    'BDBED569-4797-4DF1-A0F4-6AAB3CD982D8',
    'E8B1032C-EA38-4F05-BA0D-38AFFFC7BED3',
  ],
  'Medium Style 1': [
    '793D81CF-94F2-401A-BA57-92F5A7B2D0C5',
    'B301B821-A1FF-4177-AEE7-76D212191A09',
    '9DCAF9ED-07DC-4A11-8D7F-57B35C25682E',
    '1FECB4D8-DB02-4DC6-A0A2-4F2EBAE1DC90',
    '1E171933-4619-4E11-9A3F-F7608DF75F80',
    'FABFCF23-3B69-468F-B69F-88F6DE6A72F2',
    '10A1B5D5-9B99-4C35-A422-299274C87663',
  ],
  'Medium Style 2': [
    '073A0DAA-6AF3-43AB-8588-CEC1D06C72B9',
    '5C22544A-7EE6-4342-B048-85BDC9FD1C3A',
    '21E4AEA4-8DFA-4A89-87EB-49C32662AFE0',
    'F5AB1C69-6EDB-4FF4-983F-18BD219EF322',
    '00A15C55-8517-42AA-B614-E9B94910E393',
    '7DF18680-E054-41AD-8BC1-D1AEF772440D',
    '93296810-A885-4BE3-A3E7-6D5BEEA58F35',
  ],
  'Medium Style 3': [
    '8EC20E35-A176-4012-BC5E-935CFFF8708E',
    '6E25E649-3F16-4E02-A733-19D2CDBF48F0',
    '85BE263C-DBD7-4A20-BB59-AAB30ACAA65A',
    'EB344D84-9AFB-497E-A393-DC336BA19D2E',
    'EB9631B5-78F2-41C9-869B-9F39066F8104',
    '74C1A8A3-306A-4EB7-A6B1-4F7E0EB9C5D6',
    '2A488322-F2BA-4B5B-9748-0D474271808F',
  ],
  'Medium Style 4': [
    'D7AC3CCA-C797-4891-BE02-D94E43425B78',
    '69CF1AB2-1976-4502-BF36-3FF5EA218861',
    '8A107856-5554-42FB-B03E-39F5DBC370BA',
    '0505E3EF-67EA-436B-97B2-0124C06EBD24',
    'C4B1156A-380E-4F78-BDF5-A606A8083BF9',
    '22838BEF-8BB2-4498-84A7-C5851F593DF1',
    '16D9F66E-5EB9-4882-86FB-DCBF35E3C3E4',
  ],
  'Dark Style 1': [
    'E8034E78-7F5D-4C2E-B375-FC64B27BC917',
    '125E5076-3810-47DD-B79F-674D7AD40C01',
    '37CE84F3-28C3-443E-9E96-99CF82512B78',
    'D03447BB-5D67-496B-8E87-E561075AD55C',
    'E929F9F4-4A8F-4326-A1B4-22849713DDAB',
    '8FD4443E-F989-4FC4-A0C8-D5A2AF1F390B',
    'AF606853-7671-496A-8E4F-DF71F8EC918B',
  ],
  'Dark Style 2': [
    '5202B0CA-FC54-4496-8BCA-5EF66A818D29',
    '0660B408-B3CF-4A94-85FC-2B1E0A45F4A2',
    '',
    '91EBBBCC-DAD2-459C-BE2E-F6DE35CF9A28',
    '',
    '46F890A9-2807-4EBB-B81D-B2AA78EC7F39',
  ],
};

/**
 * These two stand apart from guids because they have no accents. They are written in capitals and
 * without braces, the form that find compares.
 */
const noGrid = '2D5ABB26-0587-4C30-8999-92F81FD0307C';
const grid = '5940675A-B579-460E-94D1-54222C63F5DA';
/** What new tables look like where the file doesn't say it: they have to be seen. */
export const usualTableStyle = `{${grid}}`;

/**
 * Takes a guid with or without braces, in capitals or not. Its place in the list decides the
 * colour: in 'Medium Style 2', place 0 is drawn in dk1, and place 3 is 'Medium Style 2 - Accent 3'
 * in g_clr_accent1 + 2. The order within guids must therefore stay as it is, its keys must match
 * those of patterns, and the codes of the accents must follow one another.
 */
function find(guid: string): readonly [name: string, pattern: Pattern] | undefined {
  const bare = guid.replace(/[{}]/g, '').toUpperCase();
  if (bare === noGrid) return ['No Style, No Grid', plain(null)];
  if (bare === grid) return ['No Style, Table Grid', plain([tx1, 1])];
  for (const [name, all] of Object.entries(guids)) {
    const accent = all.indexOf(bare);
    // 'Dark Style 1' and 'Dark Style 2' compare their colour with dk1 to pick other fills, so they
    // must get dk1 here; the light ones get tx1.
    if (accent === 0) return [name, patterns[name]!(name.startsWith('Light') ? tx1 : dk1)];
    if (accent > 0) return [`${name} - Accent ${accent}`, patterns[name]!(g_clr_accent1 + accent - 1)];
  }
  return undefined;
}

/** Adds the style that a name stands for to the presentation, and gives its id; nothing for a name that says nothing here. */
export function addKnownTableStyle(presentation: CPresentation, guid: string): string | undefined {
  const found = find(guid);
  // Nothing has been added at this point, so an unknown guid leaves the presentation as it was.
  if (!found) return undefined;
  const [name, { ground, ...parts }] = found;
  const style = new CStyle(name, null, null, styletype_Table);
  for (const [part, look] of Object.entries(parts) as [ConditionalPart, PartLook][]) setPart(style, part, look);
  // Only the themed patterns have a ground. It belongs to the table as a whole, so it goes to
  // TablePr and not to a part: [color, 2] becomes a FillRef with idx 2.
  if (ground) {
    style.TablePr.Shd = new CDocumentShd();
    style.TablePr.Shd.Value = c_oKweShdClear;
    style.TablePr.Shd.FillRef = reference(...ground);
  }
  const id = presentation.globalTableStyles.Add(style);
  // This maps ids to guids, not the other way round. getUsual and addKnownTableStyles look here to
  // see what is already there, so a style without this entry would be made again.
  presentation.tableStyleGuids[id] = guid;
  return id;
}

/**
 * The same for somebody who gives it to a table. Everybody who hears of that makes the style himself: nobody is told of more
 * than its id, which begins with the name.
 */
export const needTableStyle = (presentation: CPresentation, guid: string): string | undefined =>
  ExecuteNoHistory(() => g_oIdCounter.within(guid, () => addKnownTableStyle(presentation, guid)), null, []);

/** Adds all that the presentation lacks, so that they can be chosen. */
export function addKnownTableStyles(presentation: CPresentation): void {
  // Compared in capitals and with braces, which is how the names are put together below. Each
  // style that is added gets its entry in tableStyleGuids, so a second call passes over it.
  const there = new Set(Object.values(presentation.tableStyleGuids).map((guid) => guid.toUpperCase()));
  for (const bare of [noGrid, grid, ...Object.values(guids).flat()])
    if (bare && !there.has(`{${bare}}`)) needTableStyle(presentation, `{${bare}}`);
}

/** The styles of a presentation's tables: the usual ones come when a table has them. */
export class SlideTableStyles extends CStyles {
  /**
   * presentation is set only once super has returned, so it isn't there yet for code that the base
   * constructor runs.
   */
  constructor(private readonly presentation: CPresentation) {
    super(false);
  }

  /**
   * A lookup can change the presentation: when the list has no style for an id, the id is taken as
   * a guid, and a usual style of that guid is added before it is returned.
   */
  override Get(id: string | null | undefined): CStyle | null {
    return super.Get(id) ?? this.getUsual(guidOfStyle(id));
  }
  private getUsual(guid: string | undefined): CStyle | null {
    if (!guid) return null;
    const { presentation } = this;
    // An entry that is already there is used again, so that tables with the same guid share one
    // style.
    const known = Object.entries(presentation.tableStyleGuids).find(([, one]) => one === guid);
    // Asks super and not this: needTableStyle gives undefined for a guid that find doesn't know,
    // and this.Get would then try the usual styles once more. A new style goes to
    // presentation.globalTableStyles, so it is found here only if this object is that list.
    return super.Get(known?.[0] ?? needTableStyle(presentation, guid));
  }
}
