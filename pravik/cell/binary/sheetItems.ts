/*
 * Reads and writes what a sheet holds besides its cells: properties, views, default sizes, merged
 * ranges, links, protection, kept controls and columns. Most parts are fields that read their item
 * into the Worksheet and write it from there, and sheetItems and commonItems string these fields
 * together. The sheet's name and number and its columns go through functions of their own. Several
 * readers go over the same bytes twice, so they note the start of an item and seek back to it.
 */
import {
  c_oSerWorksheetColTypes as ColItem,
  c_nMaxHyperlinkLength,
  c_oKwePaneState,
  EActivePane,
  EVisibleType,
  c_oSerSheetFormatPrTypes as FormatItem,
  c_oSerHyperlinkTypes as LinkItem,
  OlderSheetKind,
  c_oSer_Pane as PaneItem,
  c_oSerWorksheetPropTypes as PropItem,
  c_oSerSheetProtection as Protection,
  c_oSer_Selection as SelectionItem,
  c_oSer_SheetPr as SheetPrItem,
  c_oSerWorksheetsTypes as T,
  c_oSer_SheetView as ViewItem,
} from '../../common/base/codes/binary/spreadsheetSheet.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import { closeItem, items, properties } from '../../common/base/memory/itemFraming.ts';
import { keepItem, keptOf } from '../../common/base/records/keptItems.ts';
import {
  byte,
  converted,
  double,
  flag,
  type ItemField,
  ItemList,
  type ItemOutput,
  inner,
  long,
  part,
  text,
  whole,
} from '../../word/binary/ItemList.ts';
import { CellBase } from '../base/CellBase.ts';
import { gc_nMaxCol } from '../base/limits.ts';
import { Range } from '../base/Range.ts';
import { g_oRangeCache, getSqRefString } from '../base/rangeCache.ts';
import { controlsToSave } from '../controls/SheetControl.ts';
import { CSheetProtection } from '../protection/CSheetProtection.ts';
import { Col } from '../sheet/lines/Col.ts';
import { outlineDepth } from '../sheet/lines/outline.ts';
import { type Row, rowsHiddenFrom } from '../sheet/lines/Row.ts';
import { Hyperlink } from '../sheet/links/Hyperlink.ts';
import { SelectionRange } from '../sheet/ranges/SelectionRange.ts';
import { cellOfName, kwe_CPane, kwe_CSheetPr, kwe_CSheetViewSettings } from '../sheet/SheetViewSettings.ts';
import type { Worksheet } from '../sheet/Worksheet.ts';
import { drawings } from './drawingItems.ts';
import { namedViews } from './namedViewItems.ts';
import { color, mark } from './styleItems.ts';
import { autoFilter, tableParts } from './tableItems.ts';

// What a sheet says of itself besides its cells.

const list = <T extends object>(
  item: number,
  read: ItemField<T>['read'],
  write: (out: ItemOutput, from: T) => void,
): ItemField<T> => ({
  items: [item],
  read,
  // Opens the item before it is known whether there is anything to put in it. If the position has
  // not moved since, the memory goes back to where the item began, so a sheet without merged
  // ranges or links gets no empty item.
  write(out, framing, from) {
    const start = out.memory.GetCurPosition();
    const mark = framing.open(out.memory, item);
    write(out, from);
    if (out.memory.GetCurPosition() === mark) out.memory.Seek(start);
    else closeItem(out.memory, mark);
  },
});

const entry = (memory: CMemory, item: number, write: () => void): void => {
  const mark = items.open(memory, item);
  write();
  closeItem(memory, mark);
};

const sheetPr = whole<Worksheet, kwe_CSheetPr>(
  T.SheetPr,
  'sheetPr',
  new ItemList<kwe_CSheetPr>(items, [
    text(SheetPrItem.CodeName, 'CodeName'),
    flag(SheetPrItem.EnableFormatConditionsCalculation, 'EnableFormatConditionsCalculation'),
    flag(SheetPrItem.FilterMode, 'FilterMode'),
    flag(SheetPrItem.Published, 'Published'),
    flag(SheetPrItem.SyncHorizontal, 'SyncHorizontal'),
    text(SheetPrItem.SyncRef, 'SyncRef'),
    flag(SheetPrItem.SyncVertical, 'SyncVertical'),
    flag(SheetPrItem.TransitionEntry, 'TransitionEntry'),
    flag(SheetPrItem.TransitionEvaluation, 'TransitionEvaluation'),
    color(SheetPrItem.TabColor, 'TabColor'),
    part(
      SheetPrItem.PageSetUpPr,
      (pr) => pr,
      new ItemList<kwe_CSheetPr>(
        items,
        [flag(SheetPrItem.AutoPageBreaks, 'AutoPageBreaks'), flag(SheetPrItem.FitToPage, 'FitToPage')],
        { within: SheetPrItem.PageSetUpPr },
      ),
    ),
    part(
      SheetPrItem.OutlinePr,
      (pr) => pr,
      new ItemList<kwe_CSheetPr>(
        items,
        [
          flag(SheetPrItem.ApplyStyles, 'ApplyStyles'),
          flag(SheetPrItem.ShowOutlineSymbols, 'ShowOutlineSymbols'),
          flag(SheetPrItem.SummaryBelow, 'SummaryBelow'),
          flag(SheetPrItem.SummaryRight, 'SummaryRight'),
        ],
        { within: SheetPrItem.OutlinePr },
      ),
    ),
  ]),
  () => new kwe_CSheetPr(),
);

/** Numbers that are written only where they are not 0. */
const level = converted<number>({ wire: 'long', read: (value) => value, write: (value) => value || undefined });
const kind = converted<number>({ wire: 'byte', read: (value) => value, write: (value) => value || undefined });

const cellName = converted<CellBase>({
  wire: 'text',
  read: (name: string) => cellOfName(name) ?? undefined,
  write: (cell) => cell.getName(),
});

const paneItems = new ItemList<kwe_CPane>(items, [
  text(PaneItem.State, 'state'),
  text(PaneItem.TopLeftCell, 'topLeftCell'),
  double(PaneItem.XSplit, 'xSplit'),
  double(PaneItem.YSplit, 'ySplit'),
]);

/**
 * Puts out a pane in one of two ways. One that is not frozen goes back with the fields that were
 * read. For a frozen one everything is worked out from the frozen cell, so its stored state and
 * splits are not used, and only topLeftCell still counts.
 */
function writePane(out: ItemOutput, pane: kwe_CPane, corner: CellBase | null): void {
  const { memory } = out;
  const frozen = pane.topLeftFrozenCell;
  if (!frozen) {
    paneItems.write(out, pane);
    return;
  }
  const [cols, rows] = [frozen.getCol0(), frozen.getRow0()];
  // Frozen rows alone leave the part below as the active one, frozen columns alone the part to the
  // right, and both together the corner at the bottom right. With neither, no active pane is
  // written.
  const active = rows === 0 ? EActivePane.topRight : cols === 0 ? EActivePane.bottomLeft : EActivePane.bottomRight;
  if (cols > 0 || rows > 0) items.byte(memory, PaneItem.ActivePane, active);
  items.text(memory, PaneItem.State, c_oKwePaneState.Frozen);
  const seen = cellOfName(pane.topLeftCell ?? '');
  // The scrolling part cannot start before the frozen edge, so the larger of the two counts. With
  // 2 columns and 3 rows frozen, a stored A1 becomes C4, while a stored F9 stays.
  const first = new CellBase(Math.max(rows, seen?.row ?? 0), Math.max(cols, seen?.col ?? 0));
  items.text(memory, PaneItem.TopLeftCell, first.getName());
  // Files count them from the first cell on that the sheet shows.
  const countFrom = (before = 0, end: number): number => (before < end ? end - before : end);
  // If the view starts at column index 2 and the frozen edge is at 5, the file gets 3. Without a
  // corner the count is 5, and so it is where the corner lies at or beyond the edge.
  if (cols > 0) items.double(memory, PaneItem.XSplit, countFrom(corner?.col, cols));
  if (rows > 0) items.double(memory, PaneItem.YSplit, countFrom(corner?.row, rows));
}

const selectionItems = new ItemList<SelectionRange>(
  items,
  [
    cellName(SelectionItem.ActiveCell, 'activeCell'),
    level(SelectionItem.ActiveCellId, 'activeCellId'),
    {
      items: [SelectionItem.Sqref],
      read({ stream }, into, _item, length) {
        const ranges = g_oRangeCache.getRangesFromSqRef(stream.GetString2LE(length));
        if (ranges.length > 0) into.ranges = ranges;
      },
      write: ({ memory }, framing, { ranges }) => framing.text(memory, SelectionItem.Sqref, getSqRefString(ranges)),
    },
  ],
  { elsewhere: [SelectionItem.Pane] },
);

const viewItems = new ItemList<kwe_CSheetViewSettings>(
  items,
  [
    flag(ViewItem.ShowGridLines, 'showGridLines'),
    flag(ViewItem.ShowRowColHeaders, 'showRowColHeaders'),
    flag(ViewItem.ShowZeros, 'showZeros'),
    flag(ViewItem.ShowFormulas, 'showFormulas'),
    flag(ViewItem.RightToLeft, 'rightToLeft'),
    flag(ViewItem.TabSelected, 'tabSelected'),
    long(ViewItem.ZoomScale, 'zoomScale'),
    kind(ViewItem.View, 'view'),
    cellName(ViewItem.TopLeftCell, 'topLeftCell'),
    {
      items: [ViewItem.Pane],
      read(input, into, _item, length) {
        into.pane = paneItems.read(input, length, new kwe_CPane());
      },
      write(out, _framing, { pane, topLeftCell }) {
        if (pane) entry(out.memory, ViewItem.Pane, () => writePane(out, pane, topLeftCell));
      },
    },
  ],
  { elsewhere: [ViewItem.Selection] },
);

/**
 * The first view alone counts: others belong to further windows, and stay as they are. Each of its panes has a selection: the
 * last one is that of the pane which scrolls.
 */
const sheetViews = list<Worksheet>(
  T.SheetViews,
  (input, ws, _item, length) => {
    const { stream } = input;
    items.read(stream, length, (item, size) => {
      if (item !== T.SheetView) return;
      const start = stream.cur;
      if (ws.sheetViews.length > 0) {
        ws.furtherViews.push(stream.data.slice(start, start + size));
        return;
      }
      const view = viewItems.read(input, size, new kwe_CSheetViewSettings());
      // The pane needs the view's corner, which may come after the pane in the file, so init waits
      // until the whole view is read.
      view.pane?.init(view.topLeftCell);
      ws.sheetViews.push(view);
      // A second pass over the same bytes picks out the selections, which viewItems passes over.
      // They belong to the sheet and not to the view object.
      stream.Seek2(start);
      items.read(stream, size, (viewItem, viewSize) => {
        if (viewItem === ViewItem.Selection)
          ws.selectionRange = selectionItems.read(input, viewSize, new SelectionRange(ws));
      });
    });
    const { selectionRange } = ws;
    // The active range must be one that exists. With 2 ranges and an id of 5, it falls back to 0.
    if (!selectionRange.ranges[selectionRange.activeCellId]) selectionRange.activeCellId = 0;
    selectionRange.isOfFile = true;
  },
  (out, ws) => {
    const { memory } = out;
    // The sheet's own view goes first and the copied ones after it, since the reader takes the
    // first as the one to parse.
    entry(memory, T.SheetView, () => {
      const view = ws.getSheetView();
      viewItems.write(out, view);
      entry(memory, ViewItem.Selection, () => {
        const frozen = view.pane?.topLeftFrozenCell;
        if (frozen) items.byte(memory, SelectionItem.Pane, activePaneOf(frozen.getCol0(), frozen.getRow0()));
        selectionItems.write(out, ws.selectionRange);
      });
    });
    for (const bytes of ws.furtherViews) items.bytes(memory, T.SheetView, bytes);
  },
);

/**
 * Has to choose as writePane does, so that the selection belongs to the pane named as active
 * there. Frozen at C1 gives topRight, at A4 bottomLeft and at C4 bottomRight.
 */
const activePaneOf = (cols: number, rows: number): number =>
  rows === 0 ? EActivePane.topRight : cols === 0 ? EActivePane.bottomLeft : EActivePane.bottomRight;

const usualRow = (ws: Worksheet): Row | null => ws.oSheetFormatPr.oAllRow;
const sheetFormatPr = list<Worksheet>(
  T.SheetFormatPr,
  ({ stream }, ws, _item, length) => {
    const format = ws.oSheetFormatPr;
    // The row settings go to the row that stands for all rows, and just when their item is there.
    // The bools are read within the conditions: a false CustomHeight moves on to the test for
    // ZeroHeight, which does not match, so nothing more is read.
    const take = (item: number): void => {
      // A width of 0 is taken as none, and the writer then leaves it out.
      if (item === FormatItem.BaseColWidth) format.nBaseColWidth = stream.GetLong() || null;
      else if (item === FormatItem.DefaultColWidth) format.dDefaultColWidth = stream.GetDoubleLE();
      else if (item === FormatItem.OutlineLevelCol) format.nOutlineLevelCol = stream.GetLong();
      else if (item === FormatItem.DefaultRowHeight) ws.getAllRow().setHeight(stream.GetDoubleLE());
      else if (item === FormatItem.OutlineLevelRow) ws.getAllRow().setOutlineLevel(stream.GetLong(), false, true);
      else if (item === FormatItem.CustomHeight && stream.GetBool()) ws.getAllRow().setCustomHeight(true);
      else if (item === FormatItem.ZeroHeight && stream.GetBool()) ws.getAllRow().setHidden(true);
    };
    // Whatever comes to the second callback is kept as bytes with the format, and the writer puts
    // those back before its own values.
    properties.read(stream, length, take, (item, size) =>
      keepItem(format, item, stream.data.slice(stream.cur, stream.cur + size)),
    );
  },
  ({ memory }, ws) => {
    for (const { item, bytes } of keptOf(ws.oSheetFormatPr)) properties.bytes(memory, item, bytes);
    const { nBaseColWidth, dDefaultColWidth, nOutlineLevelCol } = ws.oSheetFormatPr;
    if (nBaseColWidth !== null) properties.long(memory, FormatItem.BaseColWidth, nBaseColWidth);
    if (dDefaultColWidth !== null) properties.double(memory, FormatItem.DefaultColWidth, dDefaultColWidth);
    // The deeper one counts, as columns may have been grouped since the file was read: a stored 1
    // with groups down to 3 gives 3.
    const colDepth = Math.max(nOutlineLevelCol, outlineDepth(ws, false));
    if (colDepth > 0) properties.long(memory, FormatItem.OutlineLevelCol, colDepth);
    const row = usualRow(ws);
    const rowDepth = Math.max(row?.getOutlineLevel() ?? 0, outlineDepth(ws, true));
    if (rowDepth > 0) properties.long(memory, FormatItem.OutlineLevelRow, rowDepth);
    if (row?.getHidden() || rowsHiddenFrom(ws) !== null) properties.byte(memory, FormatItem.ZeroHeight, 1);
    // The outline depth and ZeroHeight stand above this line because they can be needed without a
    // row for all rows. Height and CustomHeight come from that row alone.
    if (!row) return;
    if (row.h) properties.double(memory, FormatItem.DefaultRowHeight, row.h);
    if (row.getCustomHeight()) properties.byte(memory, FormatItem.CustomHeight, 1);
  },
);

const mergeCells = list<Worksheet>(
  T.MergeCells,
  ({ stream }, ws, _item, length) => {
    const names: string[] = [];
    items.read(stream, length, (_merge, size) => names.push(stream.GetString2LE(size)));
    ws.mergeManager.initData = names;
  },
  ({ memory }, ws) => {
    const { initData } = ws.mergeManager;
    // Names still waiting in initData go back just as they came, even an empty list. Otherwise the
    // manager's ranges are named, after overlapping ones are dropped.
    const names = initData ?? getDisjointMerged(ws.mergeManager.getAll().map(({ bbox }) => bbox));
    for (const name of names) items.text(memory, T.MergeCell, name);
  },
);

/** The names of merged ranges, without those that overlap an earlier one: a file with such is damaged. */
function getDisjointMerged(ranges: readonly Range[]): string[] {
  // Single cells are no merge and drop out first. The sweep below counts on ranges coming in order
  // of their first row.
  const sorted = ranges.filter((range) => !range.isOneCell()).toSorted(Range.compareByLeftTop);
  const kept: Range[] = [];
  let open: Range[] = [];
  for (const range of sorted) {
    // A range that ends above this one cannot meet it or a later one, so it need not be compared
    // again. Of A1:B3, B2:C4 and A5:B6, the second is dropped for the first, and by the third the
    // first is already gone from the list.
    open = open.filter(({ r2 }) => r2 >= range.r1);
    if (open.some((other) => other.isIntersect(range))) continue;
    open.push(range);
    kept.push(range);
  }
  return kept.map((range) => range.getName());
}

const linkItems = new ItemList<Hyperlink>(
  items,
  [
    {
      items: [LinkItem.Hyperlink],
      read: ({ stream }, into, _item, length) => {
        into.Hyperlink = stream.GetString2LE(length);
      },
      write({ memory }, framing, { Hyperlink: address }) {
        // Addresses are cut at the longest that is allowed. A link with none, such as one with
        // just a Location, gets no item, but an empty address does.
        if (address !== null) framing.text(memory, LinkItem.Hyperlink, address.slice(0, c_nMaxHyperlinkLength));
      },
    },
    text(LinkItem.Location, 'Location'),
    text(LinkItem.Tooltip, 'Tooltip'),
  ],
  { elsewhere: [LinkItem.Ref] },
);

const hyperlinks = list<Worksheet>(
  T.Hyperlinks,
  (input, ws, _item, length) => {
    const { stream } = input;
    items.read(stream, length, (_link, size) => {
      // The range is not a part of the Hyperlink object, so a first pass finds Ref and a second
      // one reads the rest.
      const start = stream.cur;
      let range: Range | null = null;
      items.read(stream, size, (item, itemSize) => {
        if (item === LinkItem.Ref) range = g_oRangeCache.getKweRange(stream.GetString2LE(itemSize));
      });
      stream.Seek2(start);
      const link = linkItems.read(input, size, new Hyperlink());
      if (range) ws.hyperlinkManager.add(range, link);
    });
  },
  (out, ws) => {
    // Somebody who has taken a step back has them in another order.
    const links = ws.hyperlinkManager.getAll().sort((one, other) => Range.compareByLeftTop(one.bbox, other.bbox));
    for (const { bbox, data } of links) {
      entry(out.memory, T.Hyperlink, () => {
        items.text(out.memory, LinkItem.Ref, bbox.getName());
        linkItems.write(out, data);
      });
    }
  },
);

const protectionItems = new ItemList<CSheetProtection>(properties, [
  byte(Protection.AlgorithmName, 'algorithmName'),
  long(Protection.SpinCount, 'spinCount'),
  text(Protection.HashValue, 'hashValue'),
  text(Protection.SaltValue, 'saltValue'),
  text(Protection.Password, 'password'),
  flag(Protection.Sheet, 'sheet'),
  flag(Protection.FormatCells, 'formatCells'),
  flag(Protection.FormatColumns, 'formatColumns'),
  flag(Protection.FormatRows, 'formatRows'),
  flag(Protection.InsertColumns, 'insertColumns'),
  flag(Protection.InsertRows, 'insertRows'),
  flag(Protection.InsertHyperlinks, 'insertHyperlinks'),
  flag(Protection.DeleteColumns, 'deleteColumns'),
  flag(Protection.DeleteRows, 'deleteRows'),
  flag(Protection.Sort, 'sort'),
  flag(Protection.AutoFilter, 'autoFilter'),
  flag(Protection.PivotTables, 'pivotTables'),
  flag(Protection.Objects, 'objects'),
]);

/** What other code reads and writes: the sheet's name, its columns with their formats, its cells. */
const elsewhere = [T.WorksheetProp, T.Cols, T.SheetData];

/**
 * sheetItems splits this list by position to put the views after the first two fields. Anything
 * added before those two, or between them, changes where the views go.
 */
const common = [
  sheetPr,
  sheetFormatPr,
  inner<Worksheet, CSheetProtection>(
    T.SheetProtection,
    'sheetProtection',
    protectionItems,
    () => new CSheetProtection(),
  ),
  autoFilter(T.AutoFilter),
  mergeCells,
  hyperlinks,
  tableParts(T.TableParts),
  drawings,
  namedViews(T.NamedViews),
];
/** What of these is the same for all who work in the sheet, wherever they are. */
export const commonItems = new ItemList<Worksheet>(items, common);

const controls: ItemField<Worksheet> = {
  items: [T.Controls],
  read({ stream }, ws, item, length) {
    keepItem(ws, item, stream.data.slice(stream.cur, stream.cur + length));
  },
  write({ memory }, framing, ws) {
    for (const list of controlsToSave(ws)) framing.bytes(memory, T.Controls, list);
  },
};

export const sheetItems = new ItemList<Worksheet>(
  items,
  [...common.slice(0, 2), sheetViews, ...common.slice(2), controls],
  { elsewhere },
);

/** Answers the number that the file has for the sheet. */
export function readSheetProp(
  { stream }: Parameters<ItemField<Worksheet>['read']>[0],
  ws: Worksheet,
  length: number,
): number {
  let id = 0;
  properties.read(stream, length, (item, size) => {
    if (item === PropItem.Name) ws.sName = stream.GetString2LE(size);
    else if (item === PropItem.SheetId) id = stream.GetLong();
    else if (item === PropItem.IsChart) ws.isChart = stream.GetBool();
    else if (item === PropItem.OlderKind) ws.olderKind = stream.GetUChar();
    else if (item === PropItem.State) {
      const state = stream.GetUChar();
      if (state === EVisibleType.visibleVisible) ws.bHidden = false;
      else if (state === EVisibleType.visibleHidden || state === EVisibleType.visibleVeryHidden) ws.bHidden = true;
      // A state other than the three leaves bHidden as it was, but isVeryHidden is set anew for
      // any state.
      ws.isVeryHidden = state === EVisibleType.visibleVeryHidden;
    }
  });
  return id;
}

export function writeSheetProp({ memory }: ItemOutput, ws: Worksheet): void {
  entry(memory, T.WorksheetProp, () => {
    properties.text(memory, PropItem.Name, ws.getName());
    properties.long(memory, PropItem.SheetId, ws.fileId);
    // Two grades of hidden share bHidden, and isVeryHidden tells them apart. With bHidden null no
    // state is written at all.
    const hidden = ws.isVeryHidden ? EVisibleType.visibleVeryHidden : EVisibleType.visibleHidden;
    if (ws.isChart) properties.byte(memory, PropItem.IsChart, 1);
    // One for a dialog has no room for cells.
    const isKept = ws.olderKind !== OlderSheetKind.dialog || ws.cellsByColRowsCount === 0;
    if (ws.olderKind !== null && isKept) properties.byte(memory, PropItem.OlderKind, ws.olderKind);
    if (ws.bHidden !== null) properties.byte(memory, PropItem.State, ws.bHidden ? hidden : EVisibleType.visibleVisible);
  });
}

/** A run of equal columns, counted from 1 on. */
interface ColumnRun {
  /**
   * Both ends belong to the run, so Min 2 and Max 4 stand for places 1 to 3 in aCols.
   */
  Min: number;
  Max: number;
  col: Col;
}

/**
 * Min, Max and Style are left to readCols and writeCols, as the ends are no part of a Col and the
 * style needs a lookup.
 */
const colItems = new ItemList<Col>(
  properties,
  [
    flag(ColItem.BestFit, 'BestFit'),
    mark(ColItem.Hidden, 'hd'),
    double(ColItem.Width, 'width'),
    flag(ColItem.CustomWidth, 'CustomWidth'),
    level(ColItem.OutLevel, 'outlineLevel'),
    mark(ColItem.Collapsed, 'collapsed'),
  ],
  { elsewhere: [ColItem.Min, ColItem.Max, ColItem.Style] },
);

export function readCols(
  input: Parameters<ItemField<Worksheet>['read']>[0],
  ws: Worksheet,
  length: number,
  styleOf: (place: number) => Col['xfs'],
): void {
  const { stream } = input;
  const runs: ColumnRun[] = [];
  items.read(stream, length, (_col, size) => {
    // This Col is only a pattern: its index of 0 says nothing, and prepareAfterReadCols clones it
    // to the real places.
    const run: ColumnRun = { Min: 0, Max: 0, col: new Col(ws, 0) };
    const start = stream.cur;
    colItems.read(input, size, run.col);
    stream.Seek2(start);
    properties.read(stream, size, (item) => {
      if (item === ColItem.Min) run.Min = stream.GetLong();
      else if (item === ColItem.Max) run.Max = stream.GetLong();
      else if (item === ColItem.Style) run.col.setStyleInternal(styleOf(stream.GetLong()));
    });
    run.col.fixOnOpening();
    runs.push(run);
  });
  prepareAfterReadCols(ws, runs);
}

/** A run up to the last column says how all columns look that have no record. */
function prepareAfterReadCols(ws: Worksheet, runs: readonly ColumnRun[]): void {
  const last = runs[runs.length - 1];
  if (last?.Max === gc_nMaxCol) last.col.cloneTo(ws.getAllCol());
  // Each column gets a Col of its own, so that changing one later does not change its neighbours
  // in the run. With null it stays an ordinary one.
  const put = (index: number, col: Col | null): void => {
    const own = new Col(ws, index);
    col?.cloneTo(own);
    ws.initColumn(own);
    ws.aCols[index] = own;
  };
  // Counts the columns already passed. With runs 1 to 2 and 5 to the last column, columns 3 and 4
  // get ordinary entries at places 2 and 3; otherwise they would take the look of the last run.
  let end = 0;
  for (const { Min, Max, col } of runs) {
    if (Min < 1 || Max < Min || Max > gc_nMaxCol) continue;
    // Columns that no run has are ordinary ones, whatever the last run says.
    if (ws.oAllCol) for (; end < Min - 1; end++) put(end, null);
    end = Math.max(end, Max);
    // Columns equal to the common one need no entry, as writeCols falls back to oAllCol for them.
    if (ws.oAllCol && col.isEqual(ws.oAllCol)) continue;
    for (let index = Min - 1; index < Max; index++) put(index, col);
    if (col.isUpdateScroll() && Max >= ws.nColsCount) ws.setColsCount(Max);
  }
  // A list with gaps is slow.
  for (let index = 0; index < ws.aCols.length; index++) ws.aCols[index] ??= undefined;
  if (ws.oAllCol) ws.initColumn(ws.oAllCol);
}

export function writeCols(out: ItemOutput, ws: Worksheet, placeOf: (xfs: NonNullable<Col['xfs']>) => number): void {
  const { memory } = out;
  const runs: ColumnRun[] = [];
  // Joins a column to the run before it if they touch and are equal: three equal columns give a
  // single run from 1 to 3.
  const add = (Min: number, Max: number, col: Col): void => {
    const last = runs[runs.length - 1];
    if (last && last.Max === Min - 1 && last.col.isEqual(col)) last.Max = Max;
    else runs.push({ Min, Max, col });
  };
  const { aCols, oAllCol } = ws;
  for (let index = 0; index < aCols.length; index++) {
    // A place without a column takes the common one. Without that too it is skipped, and the gap
    // ends the run.
    const col = aCols[index] ?? oAllCol;
    if (col) add(index + 1, index + 1, col);
  }
  // Covers everything after the list up to the last column. prepareAfterReadCols knows the common
  // look again by a run that ends there.
  if (oAllCol && aCols.length < gc_nMaxCol) add(aCols.length + 1, gc_nMaxCol, oAllCol);
  // Filtering waits until the runs are joined. Runs with nothing worth writing are left out, and
  // if none stay there is no Cols item.
  const shown = runs.filter(({ col }) => col.isUpdateScroll() || col.BestFit || col.CustomWidth || col.collapsed);
  if (shown.length === 0) return;
  entry(memory, T.Cols, () => {
    for (const { Min, Max, col } of shown) {
      entry(memory, T.Col, () => {
        properties.long(memory, ColItem.Min, Min);
        properties.long(memory, ColItem.Max, Max);
        if (col.xfs) properties.long(memory, ColItem.Style, placeOf(col.xfs));
        colItems.write(out, col);
      });
    }
  });
}
