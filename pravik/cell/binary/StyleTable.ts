import { c_oSer_Dxf as DxfItem, c_oSerStylesTypes as T } from '../../common/base/codes/binary/spreadsheetStyles.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import { closeItem, items } from '../../common/base/memory/itemFraming.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { type ItemField, type ItemInput, ItemList, type ItemOutput } from '../../word/binary/ItemList.ts';
import { Border } from '../styles/Border.ts';
import { CCellStyle, type CCellStyles } from '../styles/CCellStyles.ts';
import { AppliedPart, CellXfs } from '../styles/CellXfs.ts';
import { g_oDefaultFormat } from '../styles/defaultFormat.ts';
import { FileStyles } from '../styles/FileStyles.ts';
import { Fill } from '../styles/Fill.ts';
import { Font } from '../styles/Font.ts';
import { Num } from '../styles/Num.ts';
import { g_StyleCache } from '../styles/StyleCache.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import type { StylesForWrite } from './StylesForWrite.ts';
import {
  borderItems,
  cellStyleItems,
  dxfItems,
  fillItems,
  fontItems,
  numItems,
  type OpenNum,
  OpenXf,
  xfItems,
} from './styleItems.ts';
import { readTableStyles, tableStylesWith } from './tableStyleItems.ts';

/** The styles of a file while they are read: cells and styles name their parts by place. */
class OpenStyles {
  readonly aBorders: Border[] = [];
  readonly aFills: Fill[] = [];
  readonly aFonts: Font[] = [];
  readonly oNumFmts = new Map<number, Num>();
  readonly aCellStyleXfs: OpenXf[] = [];
  readonly aCellXfs: OpenXf[] = [];

  /** The format with its parts. What a file doesn't say is that of the first of each. */
  resolve(open: OpenXf, applied: number | null): CellXfs {
    const xfs = new CellXfs();
    xfs.border = this.aBorders[open.borderid ?? 0] ?? null;
    xfs.fill = this.aFills[open.fillid ?? 0] ?? null;
    xfs.font = this.aFonts[open.fontid ?? 0] ?? null;
    const numId = open.numid ?? 0;
    xfs.num = this.oNumFmts.get(numId) ?? new Num({ id: numId });
    xfs.align = open.align;
    xfs.QuotePrefix = open.QuotePrefix;
    xfs.PivotButton = open.PivotButton;
    xfs.XfId = open.XfId;
    xfs.applyProtection = open.applyProtection;
    xfs.locked = open.locked;
    xfs.hidden = open.hidden;
    xfs.kept = open.kept;
    xfs.applied = applied;
    return g_StyleCache.addXf(xfs);
  }
}

/** The parts that a file calls the cell's own. Nobody could see it from those that are what all cells have. */
function appliedOf(open: OpenXf): number | null {
  const bits =
    (open.ApplyAlignment ? AppliedPart.Align : 0) |
    (open.ApplyBorder ? AppliedPart.Border : 0) |
    (open.ApplyFill ? AppliedPart.Fill : 0) |
    (open.ApplyFont ? AppliedPart.Font : 0) |
    (open.ApplyNumberFormat ? AppliedPart.Num : 0);
  return bits || null;
}

/** The differential formats as they were read: those that nobody changes go back into the file like that. */
const dxfSources = new WeakMap<CellXfs, Uint8Array>();
/** The numbers that their number formats have there. */
const dxfNumbers = new WeakMap<CellXfs, number>();
export const numbersOfDxfs = ({ aDxfs }: Workbook): number[] => aDxfs.flatMap((dxf) => dxfNumbers.get(dxf) ?? []);

export function readDxf(input: ItemInput, length: number, isFromElsewhere = false): CellXfs {
  const { stream } = input;
  const dxf = new CellXfs();
  const start = stream.cur;
  dxfSources.set(dxf, stream.data.slice(start, start + length));
  dxfItems.read(input, length, dxf);
  stream.Seek2(start);
  items.read(stream, length, (item, size) => {
    if (item === DxfItem.Border) dxf.border = borderItems.read(input, size, new Border());
    else if (item === DxfItem.NumFmt) {
      const num = numItems.read(input, size, { f: null, id: null });
      dxf.num = new Num(num);
      // Files need its number: one that came from somebody else without has to get it when it is saved. Other workbooks have
      // other numbers.
      if (num.id === null || isFromElsewhere) dxfSources.delete(dxf);
      else dxfNumbers.set(dxf, num.id);
    } else if (item === DxfItem.Fill) {
      dxf.fill = fillItems.read(input, size, new Fill());
      dxf.fill.fixForDxf();
    }
  });
  return dxf;
}

/** `numberOf` gives a number format the number that files need of it. */
export function writeDxf(out: ItemOutput, dxf: CellXfs, numberOf: (num: Num) => number | null = ({ id }) => id): void {
  const { memory } = out;
  const source = dxfSources.get(dxf);
  if (source) {
    memory.WriteBuffer(source);
    return;
  }
  dxfItems.write(out, dxf);
  const { border, num } = dxf;
  if (border) writeItem(memory, DxfItem.Border, () => borderItems.write(out, border));
  if (num) writeItem(memory, DxfItem.NumFmt, () => numItems.write(out, { f: num.getFormat(), id: numberOf(num) }));
  if (!dxf.fill) return;
  // The exchange of the colours undoes itself.
  const fill = dxf.fill.clone();
  fill.fixForDxf();
  writeItem(memory, DxfItem.Fill, () => fillItems.write(out, fill));
}

function writeItem(memory: CMemory, item: number, write: () => void): void {
  const mark = items.open(memory, item);
  write();
  closeItem(memory, mark);
}

/** Lists of which a reader takes every entry; the writer makes them anew. */
const readLists = [T.Borders, T.Fills, T.Fonts, T.NumFmts, T.CellStyleXfs, T.CellXfs, T.CellStyles, T.Dxfs];

/** Keeps what nobody here reads: styles of tables, slicers and timelines. */
const furtherItems = new ItemList<FileStyles>(items, [] as ItemField<FileStyles>[], { elsewhere: readLists });

/** Reads the table. Answers the formats of cells by their places in the file. */
export function readStyles(input: ItemInput, length: number, workbook: Workbook): CellXfs[] {
  const { stream } = input;
  const open = new OpenStyles();
  const table = workbook.fileStyles;
  const styles: CCellStyle[] = [];
  let customStyles: readonly [place: number, length: number] = [0, 0];
  const start = stream.cur;
  furtherItems.read(input, length, table);
  stream.Seek2(start);
  items.read(stream, length, (list, size) => {
    if (list === T.TableStyles) customStyles = [stream.cur, size];
    if (!readLists.includes(list)) return;
    items.read(stream, size, (_entry, entrySize) => {
      switch (list) {
        case T.Borders:
          return void open.aBorders.push(borderItems.read(input, entrySize, new Border().initDefault()));
        case T.Fills:
          return void open.aFills.push(fillItems.read(input, entrySize, new Fill()));
        case T.Fonts: {
          const font = fontItems.read(input, entrySize, new Font());
          nameFont(font, workbook);
          // Scripts leave out what they don't care for: the rest is as in the usual font.
          const [usual = font] = open.aFonts;
          font.fn ||= usual.fn || Font.defaultName;
          font.fs ||= usual.fs || Font.defaultSize;
          return void open.aFonts.push(font);
        }
        case T.NumFmts: {
          const num = numItems.read(input, entrySize, { f: null, id: null } as OpenNum);
          if (num.id !== null) open.oNumFmts.set(num.id, parseNum(num));
          if (num.id !== null && num.f !== null) table.numbers.set(num.id, num.f);
          return;
        }
        case T.CellStyleXfs:
          return void open.aCellStyleXfs.push(xfItems.read(input, entrySize, new OpenXf()));
        case T.CellXfs:
          return void open.aCellXfs.push(xfItems.read(input, entrySize, new OpenXf()));
        case T.CellStyles:
          return void styles.push(cellStyleItems.read(input, entrySize, new CCellStyle()));
        case T.Dxfs:
          return void workbook.aDxfs.push(readDxf(input, entrySize, workbook.isFromElsewhere));
      }
    });
  });
  stream.Seek2(customStyles[0]);
  readTableStyles(input, customStyles[1], workbook);
  table.styleXfs = open.aCellStyleXfs.map((xf) => ({ open: xf, xfs: open.resolve(xf, null) }));
  const cellXfs = open.aCellXfs.map((xf) => open.resolve(xf, appliedOf(xf)));
  const firstXf = cellXfs[0] ?? g_StyleCache.addXf(new CellXfs());
  const normalXf = table.styleXfs[firstXf.XfId ?? 0]?.xfs ?? firstXf;
  const [font] = open.aFonts;
  const [border] = open.aBorders;
  const [first, second] = open.aFills.map((fill) => g_StyleCache.addFill(fill));
  workbook.oStyleManager.init(
    firstXf,
    font ? g_StyleCache.addFont(font) : null,
    first ?? null,
    second ?? null,
    border ? g_StyleCache.addBorder(border) : null,
    normalXf,
  );
  for (const style of styles) putStyle(workbook, style);
  return workbook.stylesThere ? withStylesOf(workbook.stylesThere, styles, cellXfs) : cellXfs;
}

/** Formats name their styles by place, and other workbooks have others there. */
function withStylesOf(there: CCellStyles, styles: readonly CCellStyle[], formats: readonly CellXfs[]): CellXfs[] {
  const places = new Map(styles.map((style) => [style.XfId, there.adopt(style)]));
  return formats.map((xfs) => {
    const own = xfs.clone();
    own.XfId = places.get(xfs.XfId) ?? g_oDefaultFormat.XfId;
    return g_StyleCache.addXf(own);
  });
}

/** In its own file, a font of the theme keeps the name that it has there: themes have other ones for other scripts. */
export function nameFont(font: Font, { theme, isFromElsewhere }: Workbook): void {
  if (!font.fn || isFromElsewhere) font.checkSchemeFont(theme);
}

/** A code of its own hides the number that it came with. */
function parseNum({ f, id }: OpenNum): Num {
  const num = new Num({ f, id });
  if (f !== null) num.id = null;
  return num;
}

function putStyle(workbook: Workbook, style: CCellStyle): void {
  const source = workbook.fileStyles.styleXfs[style.XfId ?? 0];
  style.xfs = source?.xfs ?? null;
  if (source) {
    style.ApplyBorder = source.open.ApplyBorder !== false;
    style.ApplyFill = source.open.ApplyFill !== false;
    style.ApplyFont = source.open.ApplyFont !== false;
    style.ApplyNumberFormat = source.open.ApplyNumberFormat !== false;
  }
  workbook.CellStyles.CustomStyles.push(style);
}

/** Writes the table. The cells that use the formats were written before. */
export function writeStyles(out: ItemOutput, workbook: Workbook, styles: StylesForWrite): void {
  const { memory } = out;
  const list = <Entry>(
    item: number,
    entryItem: number,
    entries: Iterable<Entry>,
    write: (entry: Entry) => void,
  ): void =>
    writeItem(memory, item, () => {
      for (const entry of entries) writeItem(memory, entryItem, () => write(entry));
    });
  // Copied cells take along what they use.
  const used = workbook.isPassing ? new Set(styles.xfs.map(({ XfId }) => XfId)) : null;
  const named = workbook.CellStyles.CustomStyles.filter(({ XfId }) => !used || used.has(XfId));
  const styleXfs = styleFormats(workbook, styles, named);
  const further = withAddedStyles(out, workbook);
  list(T.Borders, T.Border, styles.borders.list, (border) => borderItems.write(out, border));
  list(T.Fills, T.Fill, styles.fills.list, (fill) => fillItems.write(out, fill));
  list(T.Fonts, T.Font, styles.fonts.list, (font) => fontItems.write(out, font));
  list(T.CellStyleXfs, T.Xfs, styleXfs, (xf) => xfItems.write(out, xf));
  list(T.CellXfs, T.Xfs, styles.xfs, (xf) => xfItems.write(out, xf));
  list(T.CellStyles, T.CellStyle, named, (style) => cellStyleItems.write(out, style));
  const numberOf = (num: Num): number => styles.getNumIdByFormat(num);
  if (workbook.aDxfs.length > 0) list(T.Dxfs, T.Dxf, workbook.aDxfs, (dxf) => writeDxf(out, dxf, numberOf));
  list(T.NumFmts, T.NumFmt, styles.nums, (num) => numItems.write(out, num));
  furtherItems.write(out, further);
}

/** What is kept of the table, with the styles that have come with tables since. These may bring formats along. */
function withAddedStyles(out: ItemOutput, workbook: Workbook): FileStyles {
  const { fileStyles, TableStyles } = workbook;
  if (TableStyles.added.length === 0) return fileStyles;
  const known = keptOf(fileStyles).find(({ item }) => item === T.TableStyles)?.bytes ?? new Uint8Array();
  const bytes = tableStylesWith(known, out, workbook);
  const others = keptOf(fileStyles).filter(({ item }) => item !== T.TableStyles);
  return Object.assign(new FileStyles(), { kept: [...others, { item: T.TableStyles, bytes }] });
}

/** The formats of named styles, each at the place that its style and the cells know it by. */
function styleFormats(
  { fileStyles: { styleXfs } }: Workbook,
  styles: StylesForWrite,
  named: readonly CCellStyle[],
): OpenXf[] {
  const formats = styleXfs.map(({ open, xfs }) => styles.toOpen(xfs, open));
  for (const style of named) {
    const { XfId, xfs, BuiltinId, ApplyBorder, ApplyFill, ApplyFont, ApplyNumberFormat } = style;
    if (XfId === null || !xfs || styleXfs[XfId]?.xfs === xfs) continue;
    while (formats.length < XfId) formats.push(new OpenXf());
    const open = styles.toOpen(g_StyleCache.addXf(xfs), null);
    // A style sets whatever its format doesn't except.
    const ApplyAlignment = BuiltinId === 0 || xfs.align !== null;
    formats[XfId] = Object.assign(open, { ApplyBorder, ApplyFill, ApplyFont, ApplyNumberFormat, ApplyAlignment });
    if (BuiltinId !== 0) open.applyProtection ??= false;
  }
  return formats.length > 0 ? formats : [new OpenXf()];
}
