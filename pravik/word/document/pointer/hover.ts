import { c_oKweMouseMoveDataTypes } from '../../../common/base/codes/editorNotices.ts';
import { editor } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import { global_MatrixTransformer } from '../../../common/graphics/CMatrix.ts';
import { CMouseMoveData } from '../../../common/view/pointer/CMouseMoveData.ts';
import { global_mouseEvent } from '../../../common/view/pointer/mouse.ts';
import type { CComment } from '../../annotations/CComment.ts';
import type { CDocumentContentBase } from '../../content/CDocumentContentBase.ts';
import type { CBlockLevelSdt } from '../../controls/CBlockLevelSdt.ts';
import type { ContentControl } from '../../controls/ContentControl.ts';
import type { LinkTarget } from '../../fields/LinkTarget.ts';
import type { ParaHyperlink } from '../../fields/ParaHyperlink.ts';
import type { CFootEndnote } from '../../notes/CFootEndnote.ts';
import type { Paragraph } from '../../paragraph/Paragraph.ts';
import type { CTable } from '../../table/CTable.ts';
import type { CDocument } from '../CDocument.ts';
import type { ParagraphPoint } from '../elementCursor.ts';
import { docpostype_HdrFtr } from '../elementTypes.ts';
import { type ControlPlace, isPressed } from '../forms/findControl.ts';

/** Who listens to what lies under the pointer. */
interface PointerHost {
  sync_MouseMoveStartCallback?(): void;
  sync_MouseMoveCallback?(data: CMouseMoveData): void;
  sync_MouseMoveEndCallback?(): void;
}

/** What can be said of a place: a link, a note, comments, a form, or what it says itself. */
export type HoveredThing =
  ParaHyperlink | LinkTarget | CFootEndnote | CComment | ContentControl | { readonly said: string };

/** A point in a text, on a page of it. */
interface TextPlace {
  content: CDocumentContentBase;
  x: number;
  y: number;
  page: number;
}

/** So near to its sign a note is meant, in millimetres; a finger is five times less exact. */
const noteReach = 1.5;
/** Of a long note, the beginning. */
const longestTip = 600;

const arrow = (turn: number): string =>
  `url("data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' width='20' height='20'%3E%3Cpath transform='rotate(${turn} 10 10)' d='M18 10l-8-7v4H3v6h7v4z' stroke='%23fff'/%3E%3C/svg%3E")`;
/** A press here selects a row or a column. */
const rowCursor = `${arrow(0)} 17 10, e-resize`;
const columnCursor = `${arrow(90)} 10 17, s-resize`;

const clipped = (text: string): string => (text.length > longestTip ? `${text.slice(0, longestTip)}…` : text);

/** Beside a table and above it, a press selects its rows and columns. */
function selectingCursorAt({ content, x, y, page }: TextPlace): string | null {
  const { index, page: own } = content.findElementAt(x, y, page);
  const element = content.Content[index];
  if (element?.IsBlockLevelSdt())
    return selectingCursorAt({ content: (element as CBlockLevelSdt).Content, x, y, page: own });
  if (!element?.IsTable()) return null;
  const table = element as CTable;
  const hit = table.private_CheckHitInBorder(x, y, own);
  if (hit.RowSelection) return rowCursor;
  if (hit.ColumnSelection) return columnCursor;
  if (hit.CellSelection) return 'cell';
  const cell = table.cellAt(x, y, own);
  if (!cell) return null;
  return selectingCursorAt({
    content: cell.Content,
    ...cell.mapPoint(x, y),
    page: own - cell.Content.GetRelativeStartPage(),
  });
}

/** What lies under the pointer: its shape tells, and tips say more. The interface hears of a thing once. */
export const documentHover = methodsOf<CDocument>()({
  /** The text that a point of a page lies in, wherever the cursor is, and the point as that text counts. */
  textUnder(x: number, y: number, page: number): TextPlace {
    const inDrawing = this.findDrawingText(x, y, page);
    const note = this.Footnotes.CheckHitInFootnote(x, y, page)
      ? this.Footnotes.findNote(x, y, page)?.Note
      : this.Endnotes.CheckHitInEndnote(x, y, page)
        ? this.Endnotes.findNote(x, y, page)?.Note
        : null;
    const inMargin = this.isInMargin(y, page) ? this.HdrFtr.Internal_GetContentByXY(x, y, page)?.Content : null;
    const content: CDocumentContentBase = inDrawing ?? inMargin ?? note ?? this;
    const matrix = content.GetParent()?.Get_ParentTextTransform?.([x, y, page]) ?? null;
    const inverse = matrix && global_MatrixTransformer.Invert(matrix);
    return {
      content,
      x: inverse ? inverse.TransformPointX(x, y) : x,
      y: inverse ? inverse.TransformPointY(x, y) : y,
      page: content === this ? page : content.getPageOn(page),
    };
  },

  /** Whether a press selects cells, rows or columns there, selected as they may be. */
  isCellsMeant(x: number, y: number, page: number): boolean {
    return selectingCursorAt(this.textUnder(x, y, page)) !== null;
  },

  paragraphUnder(x: number, y: number, page: number): ParagraphPoint | null {
    if (!this.Pages[page] || this.isPageWaiting(page)) return null;
    const place = this.textUnder(x, y, page);
    return place.content.paragraphAt(place.x, place.y, place.page);
  },

  /** The paragraph whose text lies under a point of a page. */
  IsInText(x: number, y: number, page: number): Paragraph | null {
    const place = this.paragraphUnder(x, y, page);
    return place?.Paragraph.getSearchPosByXY(place.x, place.y, place.page).isInText() ? place.Paragraph : null;
  },

  IsInDrawing(x: number, y: number, page: number): boolean {
    return (this.DrawingObjects?.IsInDrawingObject?.(x, y, page) ?? -1) !== -1;
  },

  /** The note whose sign in the text lies under a point. */
  CheckFootnote(x: number, y: number, page: number): CFootEndnote | null {
    const place = this.paragraphUnder(x, y, page);
    const note = place?.Paragraph.CheckFootnote(place.x, place.y, place.page) ?? null;
    if (!place || !note) return null;
    const { X, W } = note.GetPositionInfo();
    const reach = noteReach * global_mouseEvent.KoefPixToMM;
    return place.x > X - reach && place.x < X + W + reach ? note : null;
  },

  /** The link under a point. */
  findLink(x: number, y: number, page: number): ParaHyperlink | LinkTarget | null {
    const place = this.paragraphUnder(x, y, page);
    return place?.Paragraph.findHyperlinkAt(place.x, place.y, place.page) ?? null;
  },

  hoveredThings(x: number, y: number, page: number): HoveredThing[] {
    const one = this.CheckFootnote(x, y, page) ?? this.findLink(x, y, page);
    const comments = this.Comments.isUse() ? this.Comments.GetByXY(page, x, y) : [];
    return one ? [one, ...comments] : comments;
  },

  /** Sets the pointer's shape over a place and tells the interface what lies there; without one, that nothing does. */
  UpdateCursorType(x?: number, y?: number, page = 0): void {
    if (x === undefined || y === undefined) {
      this.hoverControl(null);
      this.DrawingDocument?.contentControls.onPointerLeave();
      this.tellHovered([]);
      return;
    }
    if (this.isPageWaiting(page)) return;
    const control = this.findControlAt(x, y, page);
    this.hoverControl(control?.control ?? null);
    const view = this.DrawingDocument;
    if (view && !view.isForFingers) view.contentControls.mark(view.findFrame(x, y, page), false);
    if (this.CurPos.Type === docpostype_HdrFtr) this.HdrFtr.UpdateCursorType(page);
    const things: HoveredThing[] = this.hoveredThings(x, y, page);
    if (control?.control.GetFormPr()?.GetHelpText()) things.push(control.control);
    this.DrawingDocument?.SetCursorType(this.cursorAt(x, y, page, things, control));
    this.tellHovered(things, x, y, page);
  },

  /** A drawing takes the pointer. What it stands in may be a control all the same, which waits for a picture or has help. */
  hoverDrawing(cursor: string, x: number, y: number, page: number): void {
    const control = this.findControlAt(x, y, page)?.control ?? null;
    this.hoverControl(control);
    const isFilled = control !== null && this.IsFillingFormMode() && isPressed(control);
    const ofControl = isFilled && this.isControlLocked(control) ? 'not-allowed' : 'pointer';
    this.DrawingDocument?.SetCursorType(isFilled ? ofControl : cursor);
    this.tellHovered(control?.GetFormPr()?.GetHelpText() ? [control] : [], x, y, page);
  },

  cursorAt(
    x: number,
    y: number,
    page: number,
    things: readonly HoveredThing[],
    control: ControlPlace | null = null,
  ): string {
    if (control && !editor?.isViewMode) {
      if (control.part === 'handle') return 'move';
      if (control.part !== 'content') return 'default';
      if (isPressed(control.control)) return this.isControlLocked(control.control) ? 'not-allowed' : 'pointer';
    }
    const [own, down] = this.toTarget(x, y);
    const border = this.findTableBorder(own, down, page)?.findBorder(own, down, page);
    if (border) return border.bCol ? 'col-resize' : 'row-resize';
    const isLink = things.some((thing) => 'Value' in thing);
    if (isLink && editor?.isViewMode) return 'pointer';
    return selectingCursorAt(this.textUnder(x, y, page)) ?? 'text';
  },

  tellHovered(things: readonly HoveredThing[], x = 0, y = 0, page = 0): void {
    const { hovered } = this;
    if (things.length === hovered.length && things.every((thing, index) => thing === hovered[index])) return;
    this.hovered = things;
    const host = editor as PointerHost | null;
    host?.sync_MouseMoveStartCallback?.();
    const point = this.DrawingDocument?.ConvertCoordsToCursorWR(x, y, page) ?? { X: 0, Y: 0 };
    const tell = (Type: number, data: Partial<CMouseMoveData>): void =>
      host?.sync_MouseMoveCallback?.(
        Object.assign(new CMouseMoveData(), { X_abs: point.X, Y_abs: point.Y, Type }, data),
      );
    const comments: { user: string; text: string }[] = [];
    for (const thing of things) {
      if ('said' in thing) tell(c_oKweMouseMoveDataTypes.Footnote, { Text: clipped(thing.said) });
      else if ('GetFormPr' in thing)
        tell(c_oKweMouseMoveDataTypes.Form, { Text: clipped(thing.GetFormPr()?.GetHelpText() ?? '') });
      else if ('Value' in thing) {
        const Hyperlink = { address: thing.Value ? thing.url : thing.Anchor, tip: thing.ToolTip };
        tell(c_oKweMouseMoveDataTypes.Hyperlink, { Hyperlink });
      } else if ('PositionInfo' in thing)
        tell(c_oKweMouseMoveDataTypes.Footnote, { Text: clipped(thing.GetText().trim()) });
      else {
        const data = thing.GetData();
        for (const one of [data, ...data.m_aReplies])
          comments.push({ user: one.m_sUserName, text: clipped(one.GetText()) });
      }
    }
    if (comments.length) tell(c_oKweMouseMoveDataTypes.Comment, { Comments: comments });
    host?.sync_MouseMoveEndCallback?.();
  },
});
