import { c_oKweMouseMoveDataTypes, c_oKweMouseMoveLockedObjectType } from '../../common/base/codes/editorNotices.ts';
import { para_Math } from '../../common/base/codes/paraItems.ts';
import { editor, History } from '../../common/base/globals.ts';
import { methodsOf } from '../../common/base/methods.ts';
import { KweWord } from '../../common/base/namespaces.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { CLock } from '../../common/history/coediting/CLock.ts';
import type { CInlineLevelSdt } from '../controls/CInlineLevelSdt.ts';
import type { ContentControl } from '../controls/ContentControl.ts';
import type { CParagraphContentPos } from '../paragraph/caret/CParagraphContentPos.ts';
import { Paragraph } from '../paragraph/Paragraph.ts';
import { ParaRun } from '../run/ParaRun.ts';
import type { CParagraphLayout } from './CParagraphLayout.ts';
import type { ParaDrawing } from './ParaDrawing.ts';

/** A place in the text that the mouse points at. */
export interface NearPos {
  Paragraph: Paragraph & { Check_NearestPos?(position: NearPos): void };
  ContentPos: CParagraphContentPos;
}

/** The document, as the placing of drawings works on it. */
interface PlacingDocument {
  readonly FullRecalc?: { readonly Id: unknown; readonly PageIndex: number };
  Recalculate?(): void;
  RemoveSelection?(): void;
  GetContentPosition?(isSelection: boolean, isStart?: boolean): readonly object[];
  SetSelectionByContentPositions?(start: readonly object[], end: readonly object[]): void;
  Select_DrawingObject?(id: string): void;
}

interface SelectedContent {
  Add(element: object): void;
  EndCollect(document: object | null): void;
  SetMoveDrawing(isMove: boolean): void;
  Insert(position: NearPos, isSelect: boolean): void;
}

/** What the namespace offers of classes that lie above. */
interface UpperClasses {
  CInlineLevelSdt: new () => CInlineLevelSdt;
  CSelectedContent: new () => SelectedContent;
  CSelectedElement: new (element: object, isWhole: boolean) => object;
}

interface MouseHost {
  sync_MouseMoveCallback?(data: object): void;
}

interface CursorView {
  SetCursorType?(type: string, data: object): void;
  ConvertCoordsToCursorWR?(x: number, y: number, page: number): { X: number; Y: number };
}

/** Equations hold no drawings: one that is put there stands behind the equation. */
function placeForDrawing({ Paragraph: paragraph, ContentPos }: NearPos): CParagraphContentPos {
  const equation = paragraph.GetClassesByPos(ContentPos).find(({ Type }) => Type === para_Math);
  const parent = equation?.GetParent();
  if (!equation || !parent) return ContentPos;
  const index = equation.GetPosInParent() + 1;
  if (!parent.Content[index]?.IsRun()) parent.AddToContent(index, new ParaRun(paragraph));
  const run = parent.Content[index]!;
  const place = paragraph.Get_PosByElement(run)!;
  run.Get_StartPos(place, place.Depth);
  return place;
}

/** Puts drawings where the user wants them. */
export const drawingPlacement = methodsOf<ParaDrawing>()({
  /** Writes the rules that leave the drawing at a point of a page. A rule that may not change keeps its alignment. */
  private_SetXYByLayout(
    x: number,
    y: number,
    page: number,
    layout: CParagraphLayout,
    isChangingX: boolean,
    isChangingY: boolean,
  ): void {
    const { limits } = this.pageOf(this.Parent, 0);
    this.PageNum = page;
    this.preparePosition(layout, limits);
    const { Internal_Position: position, PositionH, PositionV } = this;
    position.CalcX = x;
    position.CalcY = y;
    const isInTable = this.isTableCellChild() === true && this.IsLayoutInCell();
    if (isChangingX)
      this.Set_PositionH(PositionH.RelativeFrom, false, position.Calculate_X_Value(PositionH.RelativeFrom));
    if (isChangingY)
      this.Set_PositionV(PositionV.RelativeFrom, false, position.Calculate_Y_Value(PositionV.RelativeFrom, isInTable));
    this.placeByRules(limits);
  },

  /** Lays the document out with the drawing where it is; the history does not notice. */
  recalculateAround(): void {
    const document = this.LogicDocument as PlacingDocument | null;
    if (!document?.Recalculate) return;
    const history = History as { GetRecalculateIndex?(): number; SetRecalculateIndex?(index: number): void };
    const index = history.GetRecalculateIndex?.();
    this.SetSkipOnRecalculate(true);
    try {
      document.Recalculate();
    } finally {
      this.SetSkipOnRecalculate(false);
      if (index !== undefined) history.SetRecalculateIndex?.(index);
    }
  },

  Set_XY(x: number, y: number, paragraph: Paragraph | null, page: number, isResetAlign = false): void {
    const place = paragraph?.Get_DrawingObjectContentPos(this.Id);
    if (!paragraph || !place) return;
    const before = this.PageNum;
    let layout = paragraph.Get_Layout(place, this);
    if (!layout) return;
    const flags = [isResetAlign || !this.PositionH.Align, isResetAlign || !this.PositionV.Align] as const;
    this.private_SetXYByLayout(x, y, page, layout, ...flags);
    this.recalculateAround();
    const running = (this.LogicDocument as PlacingDocument | null)?.FullRecalc;
    const isLaidOut = running?.Id == null || (page < running.PageIndex && before < running.PageIndex);
    if (isLaidOut) layout = paragraph.Get_Layout(place, this) ?? layout;
    this.private_SetXYByLayout(x, y, page, layout, ...flags);
    if (this.IsShape() || this.IsPicture())
      editor?.addMacroStepData?.('SetDrawingPos', { x: this.X, y: this.Y, name: this.GraphicObj!.getObjectName() });
  },

  Set_XYForAdd(x: number, y: number, near: NearPos | null, page: number): void {
    if (!near) return;
    const { Parent } = this;
    this.Parent = near.Paragraph;
    const put = (): void => {
      const layout = near.Paragraph.Get_Layout(near.ContentPos, this);
      if (layout) this.private_SetXYByLayout(x, y, page, layout, true, true);
    };
    put();
    this.recalculateAround();
    put();
    this.Parent = Parent;
  },

  /** The mouse has brought an inline drawing to another place of the text: a copy takes its place there. */
  OnEnd_MoveInline(near: NearPos): void {
    if (!this.Get_ParentParagraph()) return;
    near.Paragraph.Check_NearestPos?.(near);
    const control = this.run?.GetParentContentControls().findLast((one) => one.IsPicture()) ?? null;
    const target = near.Paragraph.GetClassesByPos(near.ContentPos).findLast((item) => item.IsRun()) as
      | ParaRun
      | undefined;
    if (!target || (control && target === this.run) || target.GetParentContentControls().some((one) => one.IsForm())) {
      near.Paragraph.Clear_NearestPosArray();
      return;
    }
    const copy = this.Copy();
    const textPr = this.Remove_FromDocument(false);
    copy.AddToDocument(near, textPr, null, control);
    copy.SelectAsDrawing();
  },

  AddToDocument(
    near: NearPos,
    textPr?: CTextPr | null,
    source?: ParaRun | null,
    control?: ContentControl | null,
  ): void {
    near.ContentPos = placeForDrawing(near);
    near.Paragraph.Check_NearestPos?.(near);
    const { CInlineLevelSdt, CSelectedContent, CSelectedElement } = KweWord as unknown as UpperClasses;
    const paragraph = new Paragraph(near.Paragraph.Parent);
    const run = new ParaRun(paragraph);
    run.AddToContent(0, this);
    if (textPr) run.SetPr(textPr.Copy());
    if (source) run.SetReviewTypeWithInfo(source.GetReviewType(), source.ReviewInfo);
    if (control) {
      // It is the same control in another place.
      const { DocPartObj, FormPr } = control.Pr;
      const around = new CInlineLevelSdt();
      around.Pr = Object.assign(control.Pr.Copy(), { DocPartObj, FormPr: FormPr?.Copy() });
      around.AddToContent(0, run);
      paragraph.AddToContent(0, around);
    } else paragraph.AddToContent(0, run);
    const selected = new CSelectedContent();
    selected.Add(new CSelectedElement(paragraph, false));
    selected.EndCollect(this.LogicDocument);
    selected.SetMoveDrawing(true);
    selected.Insert(near, true);
    this.SelectAsDrawing();
    near.Paragraph.Clear_NearestPosArray();
  },

  // Selection

  SelectAsDrawing(): void {
    (this.LogicDocument as PlacingDocument | null)?.Select_DrawingObject?.(this.Id);
  },

  /** Selects the drawing as a character. */
  SelectAsText(): void {
    const { run } = this;
    const document = this.LogicDocument as PlacingDocument | null;
    if (!this.Get_ParentParagraph() || !run || !document?.GetContentPosition) return;
    const at = this.GetInRunPos();
    const positionAt = (index: number): readonly object[] => {
      run.State.ContentPos = index;
      return document.GetContentPosition!(false);
    };
    document.RemoveSelection?.();
    run.SetThisElementCurrentInParagraph?.();
    const [start, end] = [positionAt(at), positionAt(at + 1)];
    document.RemoveSelection?.();
    document.SetSelectionByContentPositions?.(start, end);
  },

  /** Leaves the drawing for the text beside it. */
  GoToText(isBefore = true): void {
    const { run } = this;
    if (!run) return;
    (this.LogicDocument as PlacingDocument | null)?.RemoveSelection?.();
    run.State.ContentPos = this.GetInRunPos() + (isBefore ? 0 : 1);
    run.SetThisElementCurrentInParagraph?.();
  },

  UpdateCursorType(_x: number, _y: number, page: number): void {
    const view = this.drawingDocument as CursorView | null;
    view?.SetCursorType?.('move', {});
    const paragraph = this.Get_ParentParagraph();
    const lock = paragraph?.Lock as CLock | undefined;
    if (!paragraph || !lock?.Is_Locked()) return;
    const own = Math.max(0, Math.min(page - paragraph.PageNum, paragraph.Pages.length - 1));
    const record = paragraph.Pages[own];
    const absolute = paragraph.GetAbsoluteStartPage() + page - paragraph.PageNum;
    const point = record && view?.ConvertCoordsToCursorWR?.(record.X, record.Y, absolute);
    if (!point) return;
    (editor as MouseHost | null)?.sync_MouseMoveCallback?.({
      X_abs: point.X - 5,
      Y_abs: point.Y,
      Type: c_oKweMouseMoveDataTypes.LockedObject,
      UserId: lock.Get_UserId(),
      HaveChanges: lock.Have_Changes(),
      LockedObjectType: c_oKweMouseMoveLockedObjectType.Common,
    });
  },
});
