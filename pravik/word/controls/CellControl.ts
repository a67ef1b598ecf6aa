/*
 * Lets a content control stand around cells or whole rows of a table, where no single object holds
 * its content. It remembers one cell and a `ControlAround`, which the cells or rows inside list
 * among their `controls`; from these two `cell` and `cells` work out the members anew on each
 * access, so that the control follows changes of the table. Text, emptiness, drawings and bounds
 * are gathered over all the cells, while `Content` stands for the first cell alone. Methods for
 * the text are borrowed from the controls around blocks.
 */
import { historyitem_type_CellControl } from '../../common/base/codes/objectTypes.ts';
import { registerObjectClass } from '../../common/base/ids/objectClasses.ts';
import { addMethods, type MethodsIn, pickMethods } from '../../common/base/methods.ts';
import type { CMatrix } from '../../common/graphics/CMatrix.ts';
import type { CDocumentContent } from '../content/CDocumentContent.ts';
import type { LogicDocument } from '../document/documentServices.ts';
import type { CDocumentBounds } from '../document/layout/CDocumentBounds.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import { writtenText } from '../paragraph/textRecords.ts';
import type { CTableCell } from '../table/cell/CTableCell.ts';
import { blockSdtContent } from './blockSdtContent.ts';
import { ControlAround } from './ControlAround.ts';
import { CSdtPr } from './CSdtPr.ts';
import { SurroundingControl, stretch } from './SurroundingControl.ts';

/** What a control does with its text is the same, whatever that stands in. */
const withText = pickMethods(blockSdtContent, [
  'getFirstRun',
  'makeSingleRun',
  'getBlocks',
  'SetInnerText',
  'ClearContentControl',
  'Document_UpdateInterfaceState',
  'putEmptyEquation',
  'private_FillPlaceholderContent',
  'private_ReplacePlaceHolderWithContent',
  'private_ReplaceContentWithPlaceHolder',
]);
/**
 * The list gives both the types below and the methods that are added at the end.
 */
const groups = [withText] as const;

export interface CellControl extends MethodsIn<typeof groups> {}

/**
 * A cell can still point to a row that no longer holds it, so the way is checked from the row to
 * the cell and from the table to the row. Without a row or a table the answer is false.
 */
const isInPlace = ({ Row: row, Index }: CTableCell): boolean =>
  row?.Content[Index]?.Index === Index && row.Table?.Content[row.Index] === row;

/** A control around cells of a table, or around whole rows. The cells hold its text. */
export class CellControl extends SurroundingControl {
  constructor(
    private known: CTableCell,
    around: ControlAround,
    settings: CSdtPr,
  ) {
    super(around, settings);
  }

  protected get objectType(): number {
    return historyitem_type_CellControl;
  }
  protected get knownMember(): CTableCell {
    return this.known;
  }
  protected set knownMember(cell: CTableCell) {
    this.known = cell;
  }

  copyTo(cell: CTableCell, around: ControlAround): CellControl {
    // The copy gets a `ControlAround` from the caller, and its settings come without the id of
    // this control.
    return new CellControl(cell, around, this.Pr.copyWithContent());
  }

  /** The first of the cells. One that was known may be gone. */
  get cell(): CTableCell {
    const { known, around } = this;
    if (!isInPlace(known)) {
      // The control is listed either by the cell itself or by its row, depending on what it was
      // put around.
      const isInside = ({ Row, controls }: CTableCell): boolean =>
        controls.includes(around) || Row?.controls.includes(around) === true;
      // If no cell is found, or the table is gone, the old cell stays. The getter therefore has a
      // result even then, and IsInDocument has to test the place again.
      this.known = known.GetTable()?.allCells().find(isInside) ?? known;
    }
    return this.known;
  }
  /** All of them, in reading order. */
  get cells(): CTableCell[] {
    // Reading `cell` first puts a lost cell right, so the row below is a current one.
    const { cell, around } = this;
    const { Row: row } = cell;
    if (!row) return [cell];
    if (!row.controls.includes(around)) return stretch(row.Content, cell.Index, around);
    // For whole rows the stretch is sought among the rows and then taken apart: two rows of three
    // cells give six cells, row by row.
    return stretch(row.Table.Content, row.Index, around).flatMap(({ Content }) => Content);
  }
  get members(): CTableCell[] {
    return this.cells;
  }
  /** Whether it is that of a cell which knows its `ControlAround`. */
  isAround(cell: CTableCell): boolean {
    return !this.isRemoved && this.known.GetTable() === cell.GetTable();
  }

  get Content(): CDocumentContent {
    return this.cell.Content;
  }
  GetLogicDocument(): LogicDocument | null {
    return this.cell.GetLogicDocument();
  }
  GetFirstParagraph(): Paragraph | null {
    return this.Content.GetFirstParagraph();
  }
  Get_ParentTextTransform(): CMatrix | null {
    return this.Content.GetParent()?.Get_ParentTextTransform?.() ?? null;
  }

  /** Behind the text of a cell stands its end. */
  GetInnerText(): string {
    // Only the end is trimmed, and breaks within the text stay. Cells with 'a\r\n' and 'b\r\n'
    // give 'a\nb' in the end.
    const texts = this.cells.map(({ Content }) => Content.GetText(writtenText).replace(/[\t\r\n]+$/, ''));
    return texts.join('\n');
  }
  IsEmpty(): boolean {
    return this.cells.every(({ Content }) => Content.IsEmpty());
  }
  protected override hasOneText(): boolean {
    return this.cells.length === 1;
  }
  IsInDocument(): boolean {
    const { cell, around } = this;
    const isInside = cell.controls.includes(around) || cell.Row?.controls.includes(around) === true;
    // `cell` may return one that has left the table, so its place is tested here besides the
    // control around it.
    return !this.isRemoved && isInside && isInPlace(cell) && cell.GetTable()?.IsUseInDocument() === true;
  }
  /** Without the cells the table would have a hole. */
  removeWithContent(): void {
    // The texts are cleared while the control still leads to its cells; only then is it taken
    // away.
    for (const { Content } of this.cells) Content.ClearContent(true);
    this.RemoveContentControlWrapper();
  }

  GetAllDrawingObjects(into: ParaDrawing[] = []): ParaDrawing[] {
    for (const { Content } of this.cells) Content.GetAllDrawingObjects(into);
    return into;
  }
  SelectContentControl(): void {
    const { cells } = this;
    if (cells.length > 1) {
      const table = this.cell.GetTable()!;
      // Several cells are selected in the table, from the place of the first to that of the last.
      // A single one has its text selected instead, further down.
      table.selectCells(table.placeOf(cells[0]!), table.placeOf(cells.at(-1)!));
      table.Document_SetThisElementCurrent(true);
      return;
    }
    this.Content.SelectAll();
    this.Content.SetThisElementCurrent(true);
  }
  MoveCursorToContentControl(isBegin = false): void {
    // The beginning is that of the first cell, the end that of the last one.
    const { Content: content } = isBegin ? this.cell : this.cells.at(-1)!;
    content.RemoveSelection();
    if (isBegin) content.MoveCursorToStartPos(false);
    else content.MoveCursorToEndPos(false);
    content.SetThisElementCurrent(true);
  }

  GetAbsolutePage(page: number): number {
    // Pages of the control are counted from the one on which its first cell begins: if that is 4,
    // page 1 of the control is 5.
    return this.Content.GetAbsolutePage(0) + page;
  }
  GetPagesCount(): number {
    const { Content: last } = this.cells.at(-1)!;
    // If the first cell begins on page 3 and the last one ends on page 5, that makes 5 - 3 + 1 = 3
    // pages. The result is never below 1.
    return Math.max(1, last.GetAbsolutePage(last.Pages.length - 1) - this.GetAbsolutePage(0) + 1);
  }
  protected usualBounds(): CDocumentBounds {
    return this.Content.GetContentBounds(0);
  }
  protected boundsOn(page: number): CDocumentBounds[] {
    const wanted = this.GetAbsolutePage(page);
    const { cells } = this;
    return cells.flatMap(({ Content: content }) => {
      // The page is counted anew for each cell. If page 4 is wanted, a cell that begins there has
      // it as its page 0, and one that begins on page 5 gets -1, finds no page and adds no bounds.
      const own = wanted - content.GetAbsolutePage(0);
      const page = content.Pages[own];
      if (!page || content.IsEmptyPage(own)) return [];
      // The edges may be changed below, which must not touch the bounds that the content hands
      // out.
      const bounds = content.GetContentBounds(own).Copy();
      // Around several it follows their edges.
      if (cells.length > 1) Object.assign(bounds, { Left: page.X, Right: page.XLimit });
      return [bounds];
    });
  }
}
addMethods(CellControl, groups);
// The object starts without a cell. `knownMember` has to be set before `cell` is read, since
// isInPlace takes its argument apart and would throw on null.
registerObjectClass(historyitem_type_CellControl, () => new CellControl(null!, new ControlAround([]), new CSdtPr()));
