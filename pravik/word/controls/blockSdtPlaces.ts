import { fieldtype_TOC } from '../../common/base/codes/fieldTypes.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CComplexField } from '../fields/CComplexField.ts';
import type { DocumentPosition, DocumentPositionStep } from '../sections/CompareDocumentPositions.ts';
import type { CBlockLevelSdt } from './CBlockLevelSdt.ts';
import type { ControlRect } from './inlineSdtPlaces.ts';

/** Where a control around blocks lies, and the ways into it and out of it. */
export const blockSdtPlaces = methodsOf<CBlockLevelSdt>()({
  Selection_SetStart(x: number, y: number, page: number): void {
    this.Content.Selection_SetStart(x, y, page, null);
  },

  IsSelectedAll(): boolean {
    const { Selection, Content: elements } = this.Content;
    const isFromEdgeToEdge =
      Selection.Use &&
      Math.min(Selection.StartPos, Selection.EndPos) === 0 &&
      Math.max(Selection.StartPos, Selection.EndPos) === elements.length - 1;
    const isWhole = (element: (typeof elements)[number] | undefined): boolean => element?.IsSelectedAll() ?? false;
    return isFromEdgeToEdge && isWhole(elements[0]) && isWhole(elements.at(-1));
  },

  Selection_CheckParaEnd(): boolean {
    return false;
  },

  selectBetweenPositions(
    start: DocumentPosition | null,
    end: DocumentPosition | null,
    _depth: number,
    direction = 1,
  ): void {
    const { Content: content } = this;
    const own = (position: DocumentPosition): DocumentPosition =>
      position.slice(
        Math.max(
          0,
          position.findIndex(({ Class }) => Class === content),
        ),
      );
    const edge = (isStart: boolean): DocumentPositionStep[] => {
      if (isStart) content.MoveCursorToStartPos(false);
      else content.MoveCursorToEndPos(false);
      return content.GetContentPosition();
    };
    const from = start ? own(start) : edge(direction > 0);
    const to = end ? own(end) : edge(direction < 0);
    this.isSelectingInside = true;
    content.SetSelectionByContentPositions(from, to);
    this.isSelectingInside = false;
  },

  Get_SelectionState2(): { Id: string; Data: { Id: string } } {
    return { Id: this.Id, Data: this.Content.Get_SelectionState2() };
  },
  Set_SelectionState2({ Data }: { Data?: { Id: string; Data: { Id: string } } }): void {
    if (Data) this.Content.Set_SelectionState2(Data);
  },

  /** The field that a table of contents in a control of its own is made by. */
  GetInnerTableOfContents(): CComplexField | null {
    const fields = this.Content.GetAllParagraphs({ All: true }).flatMap((paragraph) => paragraph.GetAllFields(false));
    return fields.find((field) => field.CheckType(fieldtype_TOC)) ?? null;
  },

  SelectContentControl(): void {
    this.Content.SelectAll();
    this.Content.SetThisElementCurrent(true);
  },
  MoveCursorToContentControl(isBegin = false): void {
    this.Content.RemoveSelection();
    if (isBegin) this.Content.MoveCursorToStartPos(false);
    else this.Content.MoveCursorToEndPos(false);
    this.Content.SetThisElementCurrent(true);
  },

  MoveCursorOutsideForm(isBefore: boolean): void {
    this.LogicDocument?.RemoveSelection?.();
    const next = isBefore ? this.GetPrevDocumentElement() : this.GetNextDocumentElement();
    if (!next) return;
    if (isBefore) next.MoveCursorToEndPos(false);
    else next.MoveCursorToStartPos(false);
    next.Parent?.Set_CurrentElement?.(next.Index, true);
  },

  GetBoundingRect(): ControlRect {
    const page = this.Content.Pages.findIndex((_, index) => !this.IsEmptyPage(index));
    if (page < 0) return { X: 0, Y: 0, W: 0, H: 0, Page: -1, Transform: null };
    const { Left, Top, Right, Bottom } = this.GetContentBounds(page);
    const Transform = this.Get_ParentTextTransform();
    return { X: Left, Y: Top, W: Right - Left, H: Bottom - Top, Page: this.GetAbsolutePage(page), Transform };
  },

  CheckHitInContentControlByXY(x: number, y: number, absolutePage: number): boolean {
    const transform = this.Parent?.Get_ParentTextInvertTransform?.();
    const left = transform?.TransformPointX(x, y) ?? x;
    const top = transform?.TransformPointY(x, y) ?? y;
    return this.Content.Pages.some((_, page) => {
      if (this.GetAbsolutePage(page) !== absolutePage || this.IsEmptyPage(page)) return false;
      const { Left, Right, Top, Bottom } = this.GetContentBounds(page);
      const width = this.LogicDocument?.IsFillingFormMode?.() ? this.Get_PageBounds(page) : { Left, Right };
      return left >= width.Left && left <= width.Right && top >= Top && top <= Bottom;
    });
  },
});
