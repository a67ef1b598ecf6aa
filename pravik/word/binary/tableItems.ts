/*
 * Describes, as lists of item fields, how the formatting of tables, rows and cells is read from
 * the binary file and written to it. The field arrays are shared: each serves the current
 * formatting and, within formattingBefore, the formatting that stood before a tracked change, so a
 * field added to an array counts for both. Widths take a detour, because their unit is known only
 * when the whole width item is read; settle then converts them. Widths that a record can hold only
 * as millimetres are kept as raw bytes when they come in another unit.
 */
import { c_oSerRevision } from '../../common/base/codes/binary/documentBinary.ts';
import {
  c_oSerProp_cellPrType as Cell,
  c_oSerMarginsType,
  c_oSerWidthType,
  c_oSerProp_rowPrType as Row,
  c_oSerProp_tblPrType as T,
} from '../../common/base/codes/binary/documentProperties.ts';
import { linerule_AtLeast, tblwidth_Auto, tblwidth_Mm, tblwidth_Pct } from '../../common/base/codes/textFormatting.ts';
import { closeItem, items, properties } from '../../common/base/memory/itemFraming.ts';
import { keepItem, keptOf } from '../../common/base/records/keptItems.ts';
import { g_dKoef_twips_to_mm } from '../../common/base/units.ts';
import { CDocumentShd } from '../../common/formatting/CDocumentShd.ts';
import type { CTableCellBorders, CTableCellPr } from '../../common/formatting/table/CTableCellPr.ts';
import { CTableMargins } from '../../common/formatting/table/CTableMargins.ts';
import { CTableMeasurement } from '../../common/formatting/table/CTableMeasurement.ts';
import { CTableOwnPr } from '../../common/formatting/table/CTableOwnPr.ts';
import type { CTableBorders, CTablePr } from '../../common/formatting/table/CTablePr.ts';
import { CTableRowHeight } from '../../common/formatting/table/CTableRowHeight.ts';
import type { CTableRowPr } from '../../common/formatting/table/CTableRowPr.ts';
import { alignment } from './alignmentItem.ts';
import { borders, shadingItems } from './colorItems.ts';
import {
  byte,
  columnCount,
  double,
  flag,
  type ItemField,
  ItemList,
  inner,
  long,
  part,
  readOnly,
  text,
  twips,
} from './ItemList.ts';
import { formattingBefore } from './reviewItems.ts';
import { lookOf, lookWord, readPlace, writePlace } from './tablePlaceItems.ts';

/**
 * A share of the width is stored in fiftieths of a percent: 2500 in the file is 50 percent.
 */
const fiftieths = 50;

/** A width in the unit of its kind, which may stand behind it. */
const widthItems = new ItemList<CTableMeasurement>(properties, [
  {
    items: [c_oSerWidthType.Type, c_oSerWidthType.W, c_oSerWidthType.WDocx],
    // Both number items land in W, still in the unit of the file. Nothing is converted here,
    // because the type may not have been read yet; the callers do it through settle.
    read({ stream }, into, item) {
      if (item === c_oSerWidthType.Type) into.Type = stream.GetUChar();
      else if (item === c_oSerWidthType.W) into.W = stream.GetDoubleLE();
      else into.W = stream.GetLong();
    },
    // Only the whole-number form is written, while reading also takes the floating-point item W.
    write({ memory }, framing, from) {
      framing.byte(memory, c_oSerWidthType.Type, from.Type);
      framing.long(memory, c_oSerWidthType.WDocx, from.GetValueByType());
    },
  },
]);

/**
 * Turns a width just read from the file's unit into the record's, in place. It must run once for
 * each width read, since a second run would convert again. With the type tblwidth_Mm, 1440 twips
 * become 25.4; with tblwidth_Pct, 5000 becomes 100. Other types keep their number.
 */
function settle(width: CTableMeasurement): CTableMeasurement {
  if (width.Type === tblwidth_Mm) width.W *= g_dKoef_twips_to_mm;
  else if (width.Type === tblwidth_Pct) width.W /= fiftieths;
  return width;
}

/**
 * The keys of T whose value, apart from null and undefined, is a Value. The brackets keep a union
 * from being tested member by member, and -? keeps undefined out of the resulting keys.
 */
type Names<T, Value> = { [K in keyof T]-?: [NonNullable<T[K]>] extends [Value] ? K : never }[keyof T];

/**
 * A field for a width held as a CTableMeasurement. It starts as automatic with 0, which stays if
 * the item names no type or number. Writing is taken over unchanged from inner.
 */
const width = <T>(item: number, name: Names<T, CTableMeasurement>): ItemField<T> => {
  const field = inner<T, CTableMeasurement>(item, name, widthItems, () => new CTableMeasurement(tblwidth_Auto, 0));
  return {
    ...field,
    read(input, into, type, length) {
      // The inner read has to come first: it puts the measurement into the record that settle then
      // converts.
      field.read(input, into, type, length);
      settle(into[name] as CTableMeasurement);
    },
  };
};

/** A width that the record keeps as plain millimetres. */
const plainWidth = <T extends object>(
  item: number,
  get: (from: T) => number | null | undefined,
  set: (into: T, value: number) => void,
): ItemField<T> => ({
  items: [item],
  read(input, into, _item, length) {
    const { stream } = input;
    // Copied before widthItems.read moves the stream on, in case the item has to be kept as it is.
    const bytes = stream.data.slice(stream.cur, stream.cur + length);
    const { Type, W } = settle(widthItems.read(input, length, new CTableMeasurement(tblwidth_Auto, 0)));
    // A width of any other type, including one that names no type and so stays automatic, does not
    // reach the record's field. Its bytes are kept for writing instead.
    if (Type === tblwidth_Mm) set(into, W);
    else keepItem(into, item, bytes);
  },
  write(out, framing, from) {
    // A value in the record wins over kept bytes, so a width set after reading replaces what the
    // file had. With neither of them, no item is written.
    const value = get(from);
    if (value === undefined || value === null) {
      // A share of the width, which nobody here reckons with.
      const kept = keptOf(from).find((one) => one.item === item);
      if (kept) framing.bytes(out.memory, item, kept.bytes);
      return;
    }
    const mark = framing.open(out.memory, item);
    widthItems.write(out, new CTableMeasurement(tblwidth_Mm, value));
    closeItem(out.memory, mark);
  },
});

/**
 * Each side is a complete width with its own type. The list serves both the cell margins of a
 * table and those of a single cell.
 */
const margins = new ItemList<CTableMargins>(items, [
  width<CTableMargins>(c_oSerMarginsType.left, 'Left'),
  width<CTableMargins>(c_oSerMarginsType.top, 'Top'),
  width<CTableMargins>(c_oSerMarginsType.right, 'Right'),
  width<CTableMargins>(c_oSerMarginsType.bottom, 'Bottom'),
]);

/**
 * The fields that a table and a row's replacement for the table's formatting have in common. They
 * also go into tableBefore, between the items that only a table has.
 */
const tableFormatting: readonly ItemField<CTablePr>[] = [
  long<CTablePr>(T.RowBandSize, 'TableStyleRowBandSize'),
  long<CTablePr>(T.ColBandSize, 'TableStyleColBandSize'),
  width<CTablePr>(T.TableW, 'TableW'),
  alignment<CTablePr>('byte', T.Jc, 'Jc'),
  // A gap stands on both sides of every line between cells.
  plainWidth<CTablePr>(
    T.TableCellSpacing,
    ({ TableCellSpacing }) => (TableCellSpacing ? TableCellSpacing / 2 : TableCellSpacing),
    (into, value) => {
      // The file holds the gap on one side and the record the whole gap: 72 twips are read as 1.27
      // mm and stored as 2.54. The getter above halves it again, passing 0, null and undefined
      // through as they are.
      into.TableCellSpacing = value * 2;
    },
  ),
  plainWidth<CTablePr>(
    T.TableInd,
    ({ TableInd }) => TableInd,
    (into, value) => {
      into.TableInd = value;
    },
  ),
  part<CTablePr, CTableBorders>(
    T.TableBorders,
    ({ TableBorders }) => TableBorders,
    borders<CTableBorders>('Top', 'Left', 'Bottom', 'Right', 'InsideH', 'InsideV'),
  ),
  inner<CTablePr, CDocumentShd>(T.Shd, 'Shd', shadingItems, () => new CDocumentShd()),
  byte<CTablePr>(T.Layout, 'TableLayout'),
  flag<CTablePr>(T.BidiVisual, 'BidiVisual'),
  part<CTablePr, CTableMargins>(T.CellMar, ({ TableCellMar }) => TableCellMar, margins),
  text<CTablePr>(T.tblCaption, 'TableCaption'),
  text<CTablePr>(T.tblDescription, 'TableDescription'),
];

/**
 * Creates Own at the first item that needs it, so formatting without a style, place or look stays
 * without Own and the writers below skip those items.
 */
const ownPr = (pr: CTablePr): CTableOwnPr => (pr.Own ??= new CTableOwnPr());

/** What the table itself was before a tracked change of its formatting. */
const tableBefore: readonly ItemField<CTablePr>[] = [
  {
    items: [T.Style],
    // The file's id is exchanged for the document's through result.styleId; writing goes back
    // through params.fileStyleId.
    read({ stream, result }, into, _item, length) {
      ownPr(into).Style = result.styleId(stream.GetString2LE(length));
    },
    write({ memory, params }, framing, { Own }) {
      if (Own?.Style) framing.text(memory, T.Style, params.fileStyleId(Own.Style));
    },
  },
  {
    items: [T.tblpPr2],
    // What Own already holds, such as a style read earlier, is passed along with the new place.
    read: (input, into, _item, length) => void ownPr(into).Set_FromObject({ ...into.Own, ...readPlace(input, length) }),
    // The place is written only when its three parts are there. writePlace opens the T.tblpPr2
    // item itself, so the framing is not used.
    write(out, _framing, { Own: { PositionH, PositionV, Distance } = {} }) {
      if (PositionH && PositionV && Distance) writePlace(out, { PositionH, PositionV, Distance });
    },
  },
  ...tableFormatting,
  {
    items: [T.Look],
    read({ stream }, into) {
      ownPr(into).Look = lookOf(stream.GetLong());
    },
    write({ memory }, framing, { Own }) {
      if (Own?.Look) framing.long(memory, T.Look, lookWord(Own.Look));
    },
  },
];

/** The formatting of a table. */
export const tableItems = new ItemList<CTablePr>(
  items,
  [
    ...tableFormatting,
    formattingBefore(T.tblPrChange, c_oSerRevision.tblPr, new ItemList<CTablePr>(items, tableBefore)),
  ],
  { elsewhere: [T.Style, T.Look, T.tblpPr, T.tblpPr2] },
);

/** What a row has in the place of the table's formatting. */
export const rowTableItems = new ItemList<CTablePr>(items, [
  ...tableFormatting,
  formattingBefore(T.tblPrChange, c_oSerRevision.tblPr, new ItemList<CTablePr>(items, tableFormatting)),
]);

/**
 * Columns left free before or after a row: a count and a width inside one item. Unlike other
 * nested items they have no record of their own.
 */
const gap = (
  item: number,
  count: number,
  size: number,
  countName: 'GridBefore' | 'GridAfter',
  sizeName: 'WBefore' | 'WAfter',
): ItemField<CTableRowPr> => {
  const list = new ItemList<CTableRowPr>(
    properties,
    [columnCount<CTableRowPr>(count, countName), width<CTableRowPr>(size, sizeName)],
    { within: item },
  );
  // The row is handed on as its own part, so the nested list reads and writes GridBefore or
  // GridAfter and its width directly on the row.
  return part<CTableRowPr, CTableRowPr>(item, (row) => row, list);
};

/**
 * Used by rowItems for the row as it is and as it was before a change. The height can be read from
 * twips or from a floating-point number, but is written in twips alone; without a rule in the file
 * it counts as a least height.
 */
const rowFormatting: readonly ItemField<CTableRowPr>[] = [
  gap(Row.Before, Row.GridBefore, Row.WBefore, 'GridBefore', 'WBefore'),
  gap(Row.After, Row.GridAfter, Row.WAfter, 'GridAfter', 'WAfter'),
  flag<CTableRowPr>(Row.CantSplit, 'CantSplit'),
  inner<CTableRowPr, CTableRowHeight>(
    Row.Height,
    'Height',
    new ItemList<CTableRowHeight>(properties, [
      twips<CTableRowHeight>(Row.Height_ValueTwips, 'Value'),
      readOnly(double<CTableRowHeight>(Row.Height_Value, 'Value')),
      byte<CTableRowHeight>(Row.Height_Rule, 'HRule'),
    ]),
    () => new CTableRowHeight(0, linerule_AtLeast),
  ),
  flag<CTableRowPr>(Row.TableHeader, 'TableHeader'),
  plainWidth<CTableRowPr>(
    Row.TableCellSpacing,
    ({ TableCellSpacing }) => (TableCellSpacing ? TableCellSpacing / 2 : TableCellSpacing),
    (into, value) => {
      // Doubled for the same reason as the spacing of a table: the file has one side of the gap.
      into.TableCellSpacing = value * 2;
    },
  ),
  alignment<CTableRowPr>('byte', Row.Jc, 'Jc'),
];

/** What was done to a row stands in its formatting. */
export const rowReviews = { Ins: Row.Ins, Del: Row.Del };

/** The formatting of a row. */
export const rowItems = new ItemList<CTableRowPr>(
  properties,
  [
    ...rowFormatting,
    formattingBefore(Row.trPrChange, c_oSerRevision.trPr, new ItemList<CTableRowPr>(properties, rowFormatting)),
  ],
  { elsewhere: Object.values(rowReviews) },
);

/**
 * Shared by cellItems for the present formatting of a cell and for the one before a tracked
 * change.
 */
const cellFormatting: readonly ItemField<CTableCellPr>[] = [
  width<CTableCellPr>(Cell.TableCellW, 'TableCellW'),
  columnCount<CTableCellPr>(Cell.GridSpan, 'GridSpan'),
  byte<CTableCellPr>(Cell.HMerge, 'HMerge'),
  byte<CTableCellPr>(Cell.VMerge, 'VMerge'),
  part<CTableCellPr, CTableCellBorders>(
    Cell.CellBorders,
    ({ TableCellBorders }) => TableCellBorders,
    borders<CTableCellBorders>('Top', 'Left', 'Bottom', 'Right', 'FallingDiagonal', 'RisingDiagonal'),
  ),
  inner<CTableCellPr, CDocumentShd>(Cell.Shd, 'Shd', shadingItems, () => new CDocumentShd()),
  flag<CTableCellPr>(Cell.NoWrap, 'NoWrap'),
  inner<CTableCellPr, CTableMargins>(Cell.CellMar, 'TableCellMar', margins, () => new CTableMargins()),
  byte<CTableCellPr>(Cell.TextDirection, 'TextDirection'),
  byte<CTableCellPr>(Cell.VAlign, 'VAlign'),
];

/** The formatting of a cell. */
export const cellItems = new ItemList<CTableCellPr>(properties, [
  ...cellFormatting,
  formattingBefore(Cell.tcPrChange, c_oSerRevision.tcPr, new ItemList<CTableCellPr>(properties, cellFormatting)),
]);
