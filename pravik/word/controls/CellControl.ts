import { historyitem_SdtPr_RemovedFromCells } from '../../common/base/codes/historyItems.ts';
import { g_oIdCounter, g_oTableId, History } from '../../common/base/globals.ts';
import { addMethods, type MethodsIn, pickMethods } from '../../common/base/methods.ts';
import { bool } from '../../common/base/records/kinds.ts';
import type { CMatrix } from '../../common/graphics/CMatrix.ts';
import { propertyChange } from '../../common/history/changes/CChangesBaseProperty.ts';
import type { CDocumentContent } from '../content/CDocumentContent.ts';
import type { CDocumentBounds } from '../document/CDocumentBounds.ts';
import type { LogicDocument } from '../document/documentServices.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import { formKinds } from '../forms/formKinds.ts';
import { formValues } from '../forms/formValues.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CTableCell } from '../table/CTableCell.ts';
import { blockSdtContent } from './blockSdtContent.ts';
import type { ContentControl } from './ContentControl.ts';
import type { ControlAround, Surrounded } from './ControlAround.ts';
import { CSdtBase } from './CSdtBase.ts';
import type { CSdtPr } from './CSdtPr.ts';
import type { ControlRect } from './inlineSdtPlaces.ts';
import { sdtKinds } from './sdtKinds.ts';
import { sdtSettings } from './sdtSettings.ts';
import { storedValues } from './storedValues.ts';

/** What a control does with its text is the same, whatever that stands in. */
const withText = pickMethods(blockSdtContent, [
  'getFirstRun',
  'makeSingleRun',
  'SetInnerText',
  'ClearContentControl',
  'GetContentControlPr',
  'Document_UpdateInterfaceState',
  'putEmptyEquation',
  'private_FillPlaceholderContent',
  'private_ReplacePlaceHolderWithContent',
  'private_ReplaceContentWithPlaceHolder',
]);
const groups = [sdtSettings, sdtKinds, formKinds, formValues, storedValues, CSdtBase, withText] as const;

export interface CellControl extends MethodsIn<typeof groups> {}

/** The neighbours of a member of a list that a control stands around, with it. */
function stretch<Member extends Surrounded>(list: readonly Member[], at: number, control: ControlAround): Member[] {
  const isInside = (member: Member | undefined): boolean => member?.controls.includes(control) === true;
  let [start, end] = [at, at + 1];
  while (isInside(list[start - 1])) start--;
  while (isInside(list[end])) end++;
  return list.slice(start, end);
}

const isInPlace = ({ Row: row, Index }: CTableCell): boolean =>
  row?.Content[Index]?.Index === Index && row.Table?.Content[row.Index] === row;

/**
 * A control around cells of a table, or around whole rows. The cells hold its text; what stands here answers for them as
 * other controls do.
 */
export class CellControl implements ContentControl {
  readonly Id = g_oIdCounter.Get_NewId();
  SkipSpecialLock = 0;
  Current = false;
  runningEdits = 0;
  /** The cells stand there without it. */
  isRemoved = false;

  constructor(
    private known: CTableCell,
    private readonly around: ControlAround,
    public Pr: CSdtPr,
  ) {
    g_oTableId.Add(this, this.Id);
  }

  copyTo(cell: CTableCell, around: ControlAround): CellControl {
    const settings = this.Pr.Copy();
    settings.Id = undefined;
    return new CellControl(cell, around, settings);
  }

  /** The first of the cells. One that was known may be gone. */
  get cell(): CTableCell {
    const { known, around } = this;
    if (!isInPlace(known)) {
      const isInside = ({ Row, controls }: CTableCell): boolean =>
        controls.includes(around) || Row?.controls.includes(around) === true;
      this.known = known.GetTable()?.allCells().find(isInside) ?? known;
    }
    return this.known;
  }
  /** All of them, in reading order. */
  get cells(): CTableCell[] {
    const { cell, around } = this;
    const { Row: row } = cell;
    if (!row) return [cell];
    if (!row.controls.includes(around)) return stretch(row.Content, cell.Index, around);
    return stretch(row.Table.Content, row.Index, around).flatMap(({ Content }) => Content);
  }
  /** Whether it is that of a cell which knows its `ControlAround`. */
  isAround(cell: CTableCell): boolean {
    return !this.isRemoved && this.known.GetTable() === cell.GetTable();
  }

  Get_Id(): string {
    return this.Id;
  }
  get Content(): CDocumentContent {
    return this.cell.Content;
  }
  get LogicDocument(): LogicDocument | null {
    return this.cell.GetLogicDocument();
  }
  GetLogicDocument(): LogicDocument | null {
    return this.LogicDocument;
  }
  GetFirstParagraph(): Paragraph | null {
    return this.Content.GetFirstParagraph();
  }
  Get_ParentTextTransform(): CMatrix | null {
    return this.Content.GetParent()?.Get_ParentTextTransform?.() ?? null;
  }

  IsBlockLevel(): boolean {
    return true;
  }
  IsForm(): boolean {
    return this.Pr.FormPr !== undefined;
  }
  /** Behind the text of a cell stands its end. */
  GetInnerText(): string {
    const texts = this.cells.map(({ Content }) =>
      Content.GetText({ ParaSeparator: '\n', NewLineSeparator: '\n' }).replace(/[\t\r\n]+$/, ''),
    );
    return texts.join('\n');
  }
  IsEmpty(): boolean {
    return this.cells.every(({ Content }) => Content.IsEmpty());
  }
  IsInDocument(): boolean {
    const { cell, around } = this;
    const isInside = cell.controls.includes(around) || cell.Row?.controls.includes(around) === true;
    return !this.isRemoved && isInside && isInPlace(cell) && cell.GetTable()?.IsUseInDocument() === true;
  }
  RemoveContentControlWrapper(): void {
    const change = new CChangesRemovedFromCells(this, this.isRemoved, true);
    History.Add(change);
    change.Redo();
  }
  /** Without the cells the table would have a hole. */
  removeWithContent(): void {
    for (const { Content } of this.cells) Content.ClearContent(true);
    this.RemoveContentControlWrapper();
  }

  GetAllDrawingObjects(into: ParaDrawing[] = []): ParaDrawing[] {
    for (const { Content } of this.cells) Content.GetAllDrawingObjects(into);
    return into;
  }
  /** The file is to say what is set now. */
  OnChangePr(): void {
    this.around.changed = this.Pr;
  }
  SelectContentControl(): void {
    const { cells } = this;
    if (cells.length > 1) {
      const table = this.cell.GetTable()!;
      table.selectCells(table.placeOf(cells[0]!), table.placeOf(cells.at(-1)!));
      table.Document_SetThisElementCurrent(true);
      return;
    }
    this.Content.SelectAll();
    this.Content.SetThisElementCurrent(true);
  }
  MoveCursorToContentControl(isBegin = false): void {
    const { Content: content } = isBegin ? this.cell : this.cells.at(-1)!;
    content.RemoveSelection();
    if (isBegin) content.MoveCursorToStartPos(false);
    else content.MoveCursorToEndPos(false);
    content.SetThisElementCurrent(true);
  }

  // Where it lies: the whole cells answer

  GetBoundingRect(): ControlRect {
    const { Left, Top, Right, Bottom } = this.GetContentBounds(0);
    const Transform = this.Get_ParentTextTransform();
    return { X: Left, Y: Top, W: Right - Left, H: Bottom - Top, Page: this.GetAbsolutePage(0), Transform };
  }
  GetAbsolutePage(page: number): number {
    return this.Content.GetAbsolutePage(0) + page;
  }
  GetPagesCount(): number {
    const { Content: last } = this.cells.at(-1)!;
    return Math.max(1, last.GetAbsolutePage(last.Pages.length - 1) - this.GetAbsolutePage(0) + 1);
  }
  IsEmptyPage(page: number): boolean {
    return this.boundsOn(page).length === 0;
  }
  GetContentBounds(page: number): CDocumentBounds {
    const [first, ...others] = this.boundsOn(page);
    const bounds = first?.Copy() ?? this.Content.GetContentBounds(0);
    for (const box of others) bounds.Add(box);
    return bounds;
  }
  private boundsOn(page: number): CDocumentBounds[] {
    const wanted = this.GetAbsolutePage(page);
    const { cells } = this;
    return cells.flatMap(({ Content: content }) => {
      const own = wanted - content.GetAbsolutePage(0);
      const page = content.Pages[own];
      if (!page || content.IsEmptyPage(own)) return [];
      const bounds = content.GetContentBounds(own).Copy();
      // Around several it follows their edges.
      if (cells.length > 1) Object.assign(bounds, { Left: page.X, Right: page.XLimit });
      return [bounds];
    });
  }
  /** Whoever asks has found a cell under the point already. */
  CheckHitInContentControlByXY(): boolean {
    return true;
  }
}
addMethods(CellControl, groups);

export const CChangesRemovedFromCells = propertyChange(
  historyitem_SdtPr_RemovedFromCells,
  bool,
  (control: CellControl, isRemoved) => {
    control.isRemoved = isRemoved === true;
  },
  { noLayout: true },
);
