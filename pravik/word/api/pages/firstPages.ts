import { tblwidth_Auto, tblwidth_Mm, tblwidth_Pct } from '../../../common/base/codes/textFormatting.ts';
import { ExecuteNoHistory } from '../../../common/history/ExecuteNoHistory.ts';
import type { BinaryFileReader } from '../../binary/BinaryFileReader.ts';
import { completeGrid, joinRows } from '../../binary/textTables.ts';
import type { CDocument } from '../../document/CDocument.ts';
import type { CDocumentContentElementBase } from '../../document/CDocumentContentElementBase.ts';
import { CDocumentRecalculateState } from '../../document/layout/CDocumentRecalculateState.ts';
import type { DocumentPage } from '../../document/layout/DocumentPage.ts';
import type { CTable } from '../../table/CTable.ts';

/** At most so many pages are shown before the rest of a long text is read. */
const mostPagesAhead = 2;
/** Lines of text that are read before each try to fill them. A try that fails costs as much as one that does not. */
const linesOfTries = [140, 300];
/** Characters. */
const lineLength = 100;
/** Bytes. Shorter texts are read in less time than it takes to show their start. */
const longText = 100_000;
/** The same for what is left when the start is there. */
const longRest = 50_000;

/** About as many lines as something takes at least. */
function linesOf(block: CDocumentContentElementBase): number {
  if (block.IsTable()) return (block as CTable).Content.length;
  return block.GetAllParagraphs({ All: true }).reduce((lines, { Content: items }) => {
    const length = items.reduce((sum, item) => sum + (item.IsRun() ? item.GetElementsCount() : 0), 0);
    return lines + 1 + Math.floor(length / lineLength);
  }, 0);
}

/** More lines than a page has, most times. */
const linesOfPage = 70;

/** The blocks that the first page begins with, up to its end. */
export function* blocksOfFirstPage(
  blocks: readonly CDocumentContentElementBase[],
): Generator<CDocumentContentElementBase> {
  let lines = 0;
  for (const block of blocks) {
    if (lines >= linesOfPage) return;
    lines += linesOf(block);
    yield block;
  }
}

/** Takes steps until enough is done. What is left of them can still be taken. */
export function* stepsUntil(steps: Iterator<unknown>, isEnough: () => boolean): Generator<void> {
  while (!isEnough() && !steps.next().done) yield;
}

/** Takes the steps to the first pages of a long text, until `show` has had enough of it to show them. */
export async function readFirstPages(
  reader: BinaryFileReader,
  steps: Iterator<unknown>,
  size: number,
  take: (steps: Iterable<unknown>) => Promise<unknown>,
  show: () => Promise<boolean>,
): Promise<void> {
  if (size < longText) return;
  let [counted, lines] = [0, 0];
  const isThere = (wanted: number): boolean => {
    for (; counted < reader.blocks.length; counted++) lines += linesOf(reader.blocks[counted]!);
    return lines + (reader.openTable?.table.Content.length ?? 0) >= wanted;
  };
  for (const wanted of linesOfTries) {
    await take(stepsUntil(steps, () => isThere(wanted)));
    if (!isThere(wanted) || reader.unread * size < longRest || (await show())) return;
  }
}

const widthTypes: readonly number[] = [tblwidth_Mm, tblwidth_Pct];

/** Whether more rows leave the columns of a table as they are: they are fixed, or its cells say how wide they want to be. */
function hasKnownColumns(table: CTable): boolean {
  const { Content: rows } = table;
  const areFixed = table.hasFixedColumns();
  return (
    rows.length > 0 &&
    rows.every(({ Content: cells }) =>
      cells.every(
        ({ Pr }) => Pr.HMerge === undefined && (areFixed || widthTypes.includes(Pr.TableCellW?.Type ?? tblwidth_Auto)),
      ),
    )
  );
}

/** Lends a document the blocks that have been read, with the rows of a table that is still open. Call the answer to end it. */
export function lendBlocks({ Document: document, blocks, openTable: open }: BinaryFileReader): () => void {
  const { Content: own } = document;
  if (!open || !hasKnownColumns(open.table)) {
    document.PutContent([...blocks]);
    return () => document.PutContent(own);
  }
  const { table, grid } = open;
  const { TableGrid } = table;
  table.TableGrid = completeGrid(table, grid);
  joinRows(table);
  document.PutContent([...blocks, table]);
  return () => {
    document.PutContent(own);
    // It is laid out with all of its rows as if it never had been. The last one can look different from all others.
    Object.assign(table, {
      TableGrid,
      TableGridCalc: [],
      CellNeeds: null,
      RowsInfo: [],
      TableRowsBottom: [],
      Pages: [],
    });
    table.Recalc_CompiledPr2();
    table.RecalcInfo.Reset(true);
    for (const row of table.Content) for (const cell of row.Content) cell.Recalc_CompiledPr();
  };
}

/** Else the first page does not tell how large most of them are, which the zoom follows. */
function hasPagesOfOneSize({ SectionsInfo }: CDocument): boolean {
  const sizes = SectionsInfo.Elements.map(({ SectPr }) => `${SectPr.GetPageWidth()} ${SectPr.GetPageHeight()}`);
  return new Set(sizes).size === 1;
}

/**
 * Lays out the first pages that are seen with the blocks that are there, and paints them. The document has nothing of that
 * afterwards. False when the blocks do not fill the pages.
 */
export function layFirstPages(
  document: CDocument,
  fillsView: (pages: readonly DocumentPage[]) => boolean,
  paint: () => void,
): boolean {
  const run = (): boolean => {
    document.SectionsInfo.SetNeedUpdate();
    let shown: DocumentPage[] = [];
    document.RecalculateAllAtOnce(true, (laid) => {
      // Only the layout of the next page shows where one ends: nobody sees that where it lies below the view.
      shown = document.Pages.slice(0, Math.min(laid, mostPagesAhead));
      const isFirstUsual = laid > 1 || hasPagesOfOneSize(document);
      return laid > mostPagesAhead || (isFirstUsual && fillsView(shown));
    });
    const isFull = document.FullRecalc.Continue;
    document.FullRecalc.Continue = false;
    if (isFull) {
      // There is more of it: nobody is to take it for a short one.
      while (shown.length < mostPagesAhead) shown.push(shown[0]!);
      document.Pages = shown;
      paint();
    }
    document.Pages = [];
    Object.assign(document.FullRecalc, new CDocumentRecalculateState());
    // What comes behind them may change how they look.
    for (const paragraph of document.GetAllParagraphs({ All: true })) {
      paragraph.Recalc_CompiledPr();
      paragraph.Recalc_RunsCompiledPr();
    }
    return isFull;
  };
  return ExecuteNoHistory(run, null, [], true);
}
