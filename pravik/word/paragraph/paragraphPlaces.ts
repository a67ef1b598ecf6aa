import { c_oKweRelativeFromH, c_oKweRelativeFromV } from '../../common/base/codes/binary/documentDrawings.ts';
import { para_Math } from '../../common/base/codes/paraItems.ts';
import { methodsOf } from '../../common/base/methods.ts';
import type { CMatrix } from '../../common/graphics/CMatrix.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { HeldPosition } from '../run/runRecords.ts';
import type { DocumentPosition, DocumentPositionStep } from '../sections/CompareDocumentPositions.ts';
import { CParagraphContentPos } from './caret/CParagraphContentPos.ts';
import type { NearestPos } from './caret/nearPosition.ts';
import type { CaretRecord } from './caret/paragraphCaret.ts';
import type { CParagraphContentBase } from './items/CParagraphContentBase.ts';
import type { Paragraph } from './Paragraph.ts';

/** How far left of the text an anchor is shown, in millimetres. */
const anchorGap = 3.8;

type AnchorPos = CaretRecord & { Paragraph: Paragraph; ContentPos: CParagraphContentPos };

/** An item that keeps the places of others right while it changes. */
type PlaceHolder = CParagraphContentBase & { NearPosArray: HeldPosition[] };
const isPlaceHolder = (item: CParagraphContentBase): item is PlaceHolder => 'NearPosArray' in item;

/** Places that others hold in the paragraph: the way to them from the document, and the way from a point. */
export const paragraphPlaces = methodsOf<Paragraph>()({
  // From the document down to the text, and back

  GetContentPosition(isSelection = false, isStart = true, into: DocumentPositionStep[] = []): DocumentPositionStep[] {
    const position = this.Get_ParaContentPos(isSelection, isStart);
    const classes = this.GetClassesByPos(position);
    for (let level = 0; level < position.Depth; level++)
      into.push({ Class: level === 0 ? this : classes[level - 1]!, Position: position.Get(level) });
    return into;
  },

  /** Follows a way down to the text (flag 0), or goes to the start (1) or the end (-1). What is gone leads to what is next to it. */
  SetContentPosition(position: DocumentPosition | null, depth: number, flag: number): void {
    const path = this.pathOfPosition(position, depth, flag);
    if (path) this.Set_ParaContentPos(path);
  },

  selectBetweenPositions(
    start: DocumentPosition | null,
    end: DocumentPosition | null,
    depth: number,
    direction = 1,
  ): void {
    const edge = (isStart: boolean): CParagraphContentPos => (isStart ? this.Get_StartPos() : this.Get_EndPos(true));
    const markRun = this.GetParaEndRun();
    // Only a selection goes on behind the mark.
    const pathOf = (position: DocumentPosition): CParagraphContentPos | null => {
      const { Class, Position } = position[depth + 1] ?? {};
      const isBehindMark = Class !== undefined && Class === markRun && Position === markRun.Content.length;
      return isBehindMark ? this.Get_EndPos(true) : this.pathOfPosition(position, depth, 0);
    };
    const from = (start && pathOf(start)) ?? edge(direction > 0);
    const to = (end && pathOf(end)) ?? edge(direction < 0);
    this.selectRange(from, to);
  },

  pathOfPosition(position: DocumentPosition | null, depth: number, flag: number): CParagraphContentPos | null {
    if (flag === 0 && position?.[depth]?.Class !== this) return null;
    const path = new CParagraphContentPos();
    let items: readonly CParagraphContentBase[] = this.Content;
    let edge = flag;
    for (let level = depth; items.length > 0; level++) {
      const step = edge === 0 ? position?.[level] : undefined;
      if (edge === 0 && !step) break;
      let index = edge > 0 ? 0 : edge < 0 ? items.length - 1 : step!.Position;
      if (step?.Deleted) edge = index < items.length ? 1 : -1;
      // The cursor stands before the run of the paragraph mark.
      if (level === depth && index >= items.length - 1 && items.length > 1) {
        index = items.length - 2;
        edge = -1;
      }
      index = Math.max(0, Math.min(index, items.length - 1));
      path.Add(index);
      const item = items[index]!;
      if (item.IsRun() || !('Content' in item)) {
        if (edge > 0) item.Get_StartPos(path, path.Depth);
        else if (edge < 0) item.Get_EndPos(false, path, path.Depth);
        else path.Add(this.offsetIn(item, position?.[level + 1]));
        break;
      }
      items = item.Content as readonly CParagraphContentBase[];
    }
    return path;
  },

  offsetIn(item: CParagraphContentBase, step?: DocumentPositionStep): number {
    const length = item.IsRun() ? item.Content.length : 0;
    return Math.max(0, Math.min(step?.Position ?? 0, length));
  },

  /** Brings ways that were taken before an edit up to date; those that have left the paragraph become null. */
  RefreshContentPositions(positions: (DocumentPosition | null)[]): void {
    const document = this.LogicDocument;
    if (!document?.RefreshDocumentPositions) return;
    document.RefreshDocumentPositions(positions);
    for (const [index, position] of positions.entries()) {
      const start = position?.findIndex(({ Class }) => Class === this) ?? -1;
      positions[index] = start < 0 ? null : position!.slice(start);
    }
  },

  // From a point

  Get_NearestPos(page: number, x: number, y: number, isAnchor = false, drawing: ParaDrawing | null = null): NearestPos {
    const search = this.getSearchPosByXY(x, y, page, false, false);
    const SearchPos = search.getPos() ?? this.Get_EndPos(false);
    const state = this.SaveSelectionState();
    this.RemoveSelection();
    this.Set_ParaContentPos(SearchPos, true, search.getLine(), search.getRange());
    const ContentPos = this.private_CorrectNearestPos(this.Get_ParaContentPos(), isAnchor, drawing);
    const caret = this.Internal_Recalculate_CurPos(false, false, true);
    const result = { ...caret, ContentPos, SearchPos, Paragraph: this, transform: this.Get_ParentTextTransform() };
    if (isAnchor && drawing) this.Internal_CorrectAnchorPos(result, drawing);
    this.LoadSelectionState(state);
    return result;
  },

  /** A drawing lands neither in an equation nor in a form. */
  private_CorrectNearestPos(
    position: CParagraphContentPos,
    _isAnchor: boolean,
    drawing: ParaDrawing | null,
  ): CParagraphContentPos {
    if (!drawing) return position;
    let place = position;
    const index = position.Get(0);
    if (this.GetClassesByPos(position).some(({ Type }) => Type === para_Math)) {
      place = new CParagraphContentPos();
      place.Add(index > 0 ? index - 1 : 1);
      if (index > 0) this.Content[index - 1]!.Get_EndPos(false, place, 1);
      else this.Content[1]?.Get_StartPos(place, 1);
      this.Set_ParaContentPos(place, false, -1, -1, false);
    }
    return this.GetClassesByPos(place).some((item) => item.IsForm()) ? this.Get_StartPos() : place;
  },

  /** Keeps a place right through the edits that follow, until `Clear_NearestPosArray`. */
  Check_NearestPos(nearPos: { ContentPos: CParagraphContentPos }): void {
    if (this.NearPosArray.some(({ NearPos }) => NearPos === nearPos)) return;
    const holders = this.GetClassesByPos(nearPos.ContentPos).filter(isPlaceHolder);
    this.NearPosArray.push({ NearPos: nearPos, Depth: 0, Classes: [this, ...holders] });
    for (const [level, item] of holders.entries()) item.NearPosArray.push({ NearPos: nearPos, Depth: level + 1 });
  },

  Clear_NearestPosArray(): void {
    for (const { NearPos, Classes } of this.NearPosArray)
      for (const item of Classes as PlaceHolder[])
        if ((item as object) !== this) item.NearPosArray = item.NearPosArray.filter((held) => held.NearPos !== NearPos);
    this.NearPosArray = [];
  },

  // Drawings

  Get_AnchorPos(drawing: ParaDrawing): AnchorPos | { X: number; Y: number; Height: number } {
    const ContentPos = this.Get_DrawingObjectContentPos(drawing.Get_Id());
    if (!ContentPos) return { X: 0, Y: 0, Height: 0 };
    this.Set_ParaContentPos(ContentPos);
    const result = { ...this.Internal_Recalculate_CurPos(false, false, true), Paragraph: this, ContentPos };
    this.Internal_CorrectAnchorPos(result, drawing);
    return result;
  },

  /** Unless it goes along with a character or a line, a drawing is anchored beside the paragraph. */
  Internal_CorrectAnchorPos(result: AnchorPos, { PositionH, PositionV }: ParaDrawing): void {
    const { Page, Line } = result.Internal;
    const page = this.Pages[Page];
    if (!this.IsRecalculated() || !page) return;
    const isWithCharacter = PositionH.RelativeFrom === c_oKweRelativeFromH.Character;
    const isWithLine = PositionV.RelativeFrom === c_oKweRelativeFromV.Line;
    const first = this.Lines[page.StartLine]!;
    if (!isWithCharacter || !isWithLine) result.X = (isWithLine ? this.Lines[Line]! : first).Ranges[0]!.X - anchorGap;
    if (isWithLine) return;
    result.Y = page.Y + first.Y - first.Metrics.Ascent;
    if (!isWithCharacter && Page === 0) result.ContentPos = this.Get_StartPos();
  },

  /** Which of two drawings comes first in the text: 1 for the first one, -1 for the second. */
  CompareDrawingsLogicPositions(compared: { Drawing1: ParaDrawing; Drawing2: ParaDrawing; Result: number }): void {
    const first = this.Get_DrawingObjectContentPos(compared.Drawing1.Get_Id());
    const second = this.Get_DrawingObjectContentPos(compared.Drawing2.Get_Id());
    if (first && second) compared.Result = second.Compare(first);
    else if (first || second) compared.Result = first ? 1 : -1;
  },

  Get_ParentTextInvertTransform(): CMatrix | null {
    return this.Parent?.Get_ParentTextInvertTransform?.() ?? null;
  },
});
