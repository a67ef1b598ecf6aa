/*
 * Records in a pivot table the formatting that history items have applied to its report.
 * keepFormats collects the changed parts of each cell, moves uniform number formats to the data
 * fields, groups the remaining cells by resulting format and has areasOf describe each group. The
 * areas are then merged into the table's formats list, with differential formats kept in the
 * workbook. Cells travel between these steps as one number, counted row by row from the top left
 * of the report, so each step must use the same width. All edits go to a copy of the table, which
 * is returned in a new record.
 */
import { EUnderline } from '../../../common/base/codes/cellFormatting.ts';
import * as changed from '../../../common/base/codes/spreadsheetHistoryItems.ts';
import type { XmlNode } from '../../../common/customxml/XmlTree.ts';
import type { Range } from '../../base/Range.ts';
import type { PivotRecord } from '../../binary/pivotItems.ts';
import { cellsOf, type SpreadsheetHistoryItem } from '../../history/SpreadsheetHistory.ts';
import type { Worksheet } from '../../sheet/Worksheet.ts';
import { Align } from '../../styles/Align.ts';
import { CellXfs } from '../../styles/CellXfs.ts';
import { g_oDefaultFormat } from '../../styles/defaultFormat.ts';
import { Font } from '../../styles/Font.ts';
import { g_StyleCache } from '../../styles/StyleCache.ts';
import { type CT_pivotTableDefinition, dataPlace } from '../CT_pivotTableDefinition.ts';
import { childOf, childrenOf, makeNode, placeList } from '../records.ts';
import { areasOf } from './formatAreas.ts';

// What somebody formats in a report belongs to what stands there: it is noted with the pivot table, for when that is refreshed,
// here or elsewhere.

type Part = 'fn' | 'fs' | 'c' | 'b' | 'i' | 'u' | 's' | 'va' | keyof typeof alignParts | 'fill' | 'border' | 'num';
const alignParts = { ver: 1, hor: 1, readingOrder: 1, shrink: 1, wrap: 1, angle: 1, indent: 1 } as const;
const fontParts = ['fn', 'fs', 'c', 'b', 'i', 'u', 's', 'va'] as const;
/**
 * The parts that count as set when a change applies a whole style.
 */
const allParts: readonly Part[] = [...fontParts, 'ver', 'hor', 'wrap', 'angle', 'indent', 'fill', 'border', 'num'];

/** What of a cell's format each kind of change is about. */
export const partsOf: Readonly<Record<number, readonly Part[]>> = {
  [changed.historyitem_Cell_Fontname]: ['fn'],
  [changed.historyitem_Cell_Fontsize]: ['fs'],
  [changed.historyitem_Cell_Fontcolor]: ['c'],
  [changed.historyitem_Cell_Bold]: ['b'],
  [changed.historyitem_Cell_Italic]: ['i'],
  [changed.historyitem_Cell_Underline]: ['u'],
  [changed.historyitem_Cell_Strikeout]: ['s'],
  [changed.historyitem_Cell_FontAlign]: ['va'],
  [changed.historyitem_Cell_SetFont]: fontParts,
  [changed.historyitem_Cell_AlignVertical]: ['ver'],
  [changed.historyitem_Cell_AlignHorizontal]: ['hor'],
  [changed.historyitem_Cell_ReadingOrder]: ['readingOrder'],
  [changed.historyitem_Cell_ShrinkToFit]: ['shrink'],
  [changed.historyitem_Cell_Wrap]: ['wrap'],
  [changed.historyitem_Cell_Angle]: ['angle'],
  [changed.historyitem_Cell_Indent]: ['indent'],
  [changed.historyitem_Cell_Fill]: ['fill'],
  [changed.historyitem_Cell_Border]: ['border'],
  [changed.historyitem_Cell_Num]: ['num'],
  [changed.historyitem_Cell_Style]: allParts,
  [changed.historyitem_Cell_SetStyle]: allParts,
};

/** The number format that all values of a data field have; null where there are several. */
function formatOfValues(ws: Worksheet, { table }: PivotRecord, data: number): string | null {
  const { range, location, rowItems, colItems, rowFields } = table;
  // Values on rows make the row lines tell the data field; otherwise the column lines do.
  const isOnRows = rowFields.includes(dataPlace);
  let code: string | null = null;
  for (const [row, item] of rowItems.entries())
    for (const [col, other] of colItems.entries()) {
      if ((isOnRows ? item.i : other.i) !== data) continue;
      let own: string | null = null;
      // Cells without text are ignored, so gaps in the report do not spoil an otherwise uniform
      // format. If no cell has text, the answer is null as well.
      ws._getCellNoEmpty(range!.r1 + location.firstDataRow + row, range!.c1 + location.firstDataCol + col, (cell) => {
        if (cell && !cell.isNullText()) own = cell.getNumFormatStr();
      });
      if (own === null || own === code) continue;
      // A second, different code settles it, so the remaining cells need not be read.
      if (code !== null) return null;
      code = own;
    }
  return code;
}

/** Of the format of a cell, the parts that somebody has just set. */
function formatOf(xfs: CellXfs, parts: ReadonlySet<Part>): CellXfs {
  const format = new CellXfs();
  const font = xfs.font ?? g_oDefaultFormat.Font;
  const own = new Font();
  // Switched-off properties are written out: bold becomes false rather than absent, and no
  // underline becomes underlineNone. Otherwise removing bold could not be told from never having
  // touched it.
  for (const part of parts)
    if (part === 'fn') Object.assign(own, { fn: font.fn, scheme: font.scheme });
    else if (part === 'b' || part === 'i' || part === 's') own[part] = font[part] === true;
    else if (part === 'u') own.u = font.u ?? EUnderline.underlineNone;
    else if (part === 'fs' || part === 'c' || part === 'va') Object.assign(own, { [part]: font[part] });
    else if (part === 'fill') format.fill = xfs.fill?.notEmpty() ? xfs.fill : null;
    else if (part === 'border') format.border = xfs.border;
    else if (part === 'num') format.num = xfs.num;
    else {
      format.align ??= new Align();
      Object.assign(format.align, { [part]: xfs.align?.[part] ?? null });
    }
  // The font is attached only when one of its parts was set; a change of fill alone leaves it out.
  if (fontParts.some((part) => parts.has(part))) format.font = own;
  return g_StyleCache.addXf(format);
}

/** Cells that got the same format in a step. */
interface Formatted {
  readonly format: CellXfs | null;
  readonly cells: (readonly [down: number, across: number])[];
}

/** The cells of a report that a step has given a format: what of it, by the number of the cell. */
function changedParts(
  ws: Worksheet,
  { r1, c1, r2, c2 }: Range,
  changes: readonly SpreadsheetHistoryItem[],
): Map<number, Set<Part>> {
  const id = ws.getId();
  const parts = new Map<number, Set<Part>>();
  const width = c2 - c1 + 1;
  for (const change of changes) {
    const own = change.SheetId === id ? partsOf[change.Type] : undefined;
    const cells = own ? cellsOf(change) : null;
    if (!own || !cells) continue;
    // Only the overlap of the change and the report counts; where they do not meet, the loops do
    // not run.
    for (let row = Math.max(r1, cells.r1); row <= Math.min(r2, cells.r2); row++)
      for (let col = Math.max(c1, cells.c1); col <= Math.min(c2, cells.c2); col++) {
        // In a report four columns wide, the cell two rows down and one across is 2 * 4 + 1 = 9.
        // Reading it back gives floor(9 / 4) = 2 and 9 % 4 = 1.
        const place = (row - r1) * width + col - c1;
        // Several changes in one step add up for a cell. Each cell gets a set of its own, because
        // keepNumberFormats later deletes from single sets and the lists in partsOf are shared.
        const known = parts.get(place);
        if (known) for (const part of own) known.add(part);
        else parts.set(place, new Set(own));
      }
  }
  return parts;
}

/**
 * Groups the changed cells by the format object they end up with, so that areasOf can describe
 * many cells at once.
 */
function formattedCells(
  ws: Worksheet,
  { r1, c1, c2 }: Range,
  parts: ReadonlyMap<number, ReadonlySet<Part>>,
): Formatted[] {
  const width = c2 - c1 + 1;
  const found = new Map<CellXfs | null, Formatted>();
  const made = new Map<string, CellXfs>();
  for (const [place, own] of parts) {
    const [down, across] = [Math.floor(place / width), place % width];
    // Stays null for a cell that has no format of its own; keepFormats takes that as a sign to
    // drop what was noted.
    let format: CellXfs | null = null;
    ws._getCellNoEmpty(r1 + down, c1 + across, (cell) => {
      if (!cell?.xfs) return;
      // Cells with the same format and the same changed parts share one result, so formatOf runs
      // once for them. The parts are joined in the order they were added; another order merely
      // leads to another call.
      const key = `${cell.xfs.getIndexNumber()} ${[...own].join()}`;
      format = made.get(key) ?? formatOf(cell.xfs, own);
      made.set(key, format);
    });
    const known = found.get(format) ?? { format, cells: [] };
    found.set(format, known);
    known.cells.push([down, across]);
  }
  return [...found.values()];
}

/** A number format that all values of a field have is the field's own: other programs ask there. */
function keepNumberFormats(
  ws: Worksheet,
  pivot: PivotRecord,
  table: CT_pivotTableDefinition,
  parts: Map<number, Set<Part>>,
): void {
  const { range, location, rowItems, colItems, rowFields, dataFields } = table;
  // Works on the copied table but reads the cells through the pivot record. For each data field it
  // tells whether its values agree on one number format, and stores that number where it differs;
  // a missing numFmtId counts as 0.
  const isOfField = dataFields.map((field, data) => {
    const code = formatOfValues(ws, pivot, data);
    const id = code === null ? null : ws.workbook.fileStyles.numberOf(code);
    if (id !== null && id !== (field.numFmtId ?? 0)) field.numFmtId = id;
    return id !== null;
  });
  for (const [place, own] of parts) {
    const [row, col] = [Math.floor(place / range!.getWidth()), place % range!.getWidth()];
    // Label and header cells lie before the first data row or column, so their index is negative
    // and finds no line. They keep their number format as an ordinary part.
    const [line, other] = [rowItems[row - location.firstDataRow], colItems[col - location.firstDataCol]];
    if (line && other && isOfField[rowFields.includes(dataPlace) ? line.i : other.i]) own.delete('num');
    // A cell whose only change was the number format is now covered by its field and needs no
    // area. Deleting the current entry while going through a Map is allowed.
    if (own.size === 0) parts.delete(place);
  }
}

/** The pivot table with what a step has formatted in its report; the same one where that is nothing. */
export function keepFormats(
  ws: Worksheet,
  pivot: PivotRecord,
  changes: readonly SpreadsheetHistoryItem[],
): PivotRecord {
  const { range } = pivot.table;
  if (!range) return pivot;
  const parts = changedParts(ws, range, changes);
  if (parts.size === 0) return pivot;
  const { workbook } = ws;
  const table = pivot.copy();
  // Must come before formattedCells, which would otherwise still see the number formats that the
  // fields have taken over. It is skipped when no number format changed, as it goes through all
  // values of the report.
  if ([...parts.values()].some((own) => own.has('num'))) keepNumberFormats(ws, pivot, table, parts);
  // Existing entries by the text of their area. A new area replaces an old one only if both are
  // written exactly alike; overlapping areas stay side by side and their order matters.
  const known = new Map<string, XmlNode>();
  for (const one of childrenOf(childOf(table.root, 'formats'), 'format'))
    known.set(childOf(one, 'pivotArea')?.toString() ?? '', one);
  for (const { format, cells } of formattedCells(ws, range, parts))
    for (const area of areasOf(table, cells)) {
      const key = area.toString();
      // Read before the entry is deleted. An area not yet noted leads to index -1, which finds
      // nothing, so the new format is used alone.
      const before = workbook.aDxfs[Number(known.get(key)?.getAttribute('dxfId') ?? -1)];
      // The last ones decide.
      known.delete(key);
      // Cells left without a format remove the entry for this very area and add none.
      if (!format) continue;
      // Setting italic on an area already noted as bold thus keeps both in one entry. As the old
      // key was deleted, the entry moves to the end of the list.
      const joined = before ? g_StyleCache.addXf(format.merge(before).withSameParts()) : format;
      known.set(key, makeNode('format', { dxfId: workbook.placeOfDxf(joined) }, [area]));
    }
  placeList(table.root, 'formats', [...known.values()], table.order);
  return pivot.with(table);
}
