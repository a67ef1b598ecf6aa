import { g_oIdCounter, g_oTableId } from '../../common/base/globals.ts';
import { addMethods, type MethodsIn, pickMethods } from '../../common/base/methods.ts';
import type { CMatrix } from '../../common/graphics/CMatrix.ts';
import type { CDocumentContent } from '../content/CDocumentContent.ts';
import type { LogicDocument } from '../document/documentServices.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import { formKinds } from '../forms/formKinds.ts';
import { formValues } from '../forms/formValues.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CTableCell } from '../table/CTableCell.ts';
import { blockSdtContent } from './blockSdtContent.ts';
import type { ContentControl } from './ContentControl.ts';
import type { ControlAround } from './ControlAround.ts';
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
/** Without the cell there is no place for its text: such a control is never deleted alone. */
const { CanBeDeleted: _, ...settings } = sdtSettings;
const groups = [settings, sdtKinds, formKinds, formValues, storedValues, CSdtBase, withText] as const;

export interface CellControl extends MethodsIn<typeof groups> {}

/**
 * A control around a cell of a table. The cell holds its text; what stands here answers for it as other controls do. It
 * stays as long as the cell does.
 */
export class CellControl implements ContentControl {
  readonly Id = g_oIdCounter.Get_NewId();
  SkipSpecialLock = 0;
  Current = false;
  runningEdits = 0;

  constructor(
    readonly cell: CTableCell,
    private readonly around: ControlAround,
    public Pr: CSdtPr,
  ) {
    g_oTableId.Add(this, this.Id);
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
    return this.Content.GetText({ ParaSeparator: '\n' }).replace(/[\t\r\n]+$/, '');
  }
  IsEmpty(): boolean {
    return this.Content.IsEmpty();
  }
  IsInDocument(): boolean {
    const { cell } = this;
    return (
      cell.control === this && cell.Row?.Content[cell.Index] === cell && cell.GetTable()?.IsUseInDocument() === true
    );
  }
  CanBeDeleted(): boolean {
    return false;
  }
  RemoveContentControlWrapper(): void {}
  removeWithContent(): void {}

  GetAllDrawingObjects(into: ParaDrawing[] = []): ParaDrawing[] {
    return this.Content.GetAllDrawingObjects(into);
  }
  /** The file is to say what is set now. */
  OnChangePr(): void {
    this.around.changed = this.Pr;
  }
  SelectContentControl(): void {
    this.Content.SelectAll();
    this.Content.SetThisElementCurrent(true);
  }
  MoveCursorToContentControl(isBegin = false): void {
    this.Content.RemoveSelection();
    if (isBegin) this.Content.MoveCursorToStartPos(false);
    else this.Content.MoveCursorToEndPos(false);
    this.Content.SetThisElementCurrent(true);
  }

  // The whole cell answers

  GetBoundingRect(): ControlRect {
    const { Left, Top, Right, Bottom } = this.Content.GetContentBounds(0);
    const Transform = this.Get_ParentTextTransform();
    return { X: Left, Y: Top, W: Right - Left, H: Bottom - Top, Page: this.Content.GetAbsolutePage(0), Transform };
  }
  GetAbsolutePage(page: number): number {
    return this.Content.GetAbsolutePage(page);
  }
  GetPagesCount(): number {
    return this.Content.Pages.length;
  }
  IsEmptyPage(page: number): boolean {
    return this.Content.IsEmptyPage(page);
  }
  GetContentBounds(page: number): ReturnType<CDocumentContent['GetContentBounds']> {
    return this.Content.GetContentBounds(page);
  }
  /** Whoever asks has found the cell under the point already. */
  CheckHitInContentControlByXY(): boolean {
    return true;
  }
}
addMethods(CellControl, groups);
