import { editor } from '../../../common/base/globals.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { CMatrix } from '../../../common/graphics/CMatrix.ts';
import type { CParagraphContentBase } from '../items/CParagraphContentBase.ts';
import type { Paragraph } from '../Paragraph.ts';
import { CParagraphContentPos } from './CParagraphContentPos.ts';
import { ParagraphPositionCalculator } from './ParagraphPositionCalculator.ts';
import { ParagraphSearchPositionXY } from './ParagraphSearchPositionXY.ts';

/** Where the caret stands on the page. */
export interface CaretRecord {
  X: number;
  Y: number;
  Height: number;
  /** The page of the document. */
  PageNum: number;
  /** Line and page as the paragraph counts them. */
  Internal: { Line: number; Page: number };
  /** The transform of the drawing that the text lies in. */
  Transform?: CMatrix | null;
}

/** Between places of a paragraph and points on its pages. */
export const paragraphCaret = methodsOf<Paragraph>()({
  /** The range in which the caret is shown. */
  getCaretRange(): { line: number; range: number } {
    const { Line, Range } = this.CurPos;
    if (this.Lines[Line]?.Ranges[Range]) return { line: Line, range: Range };
    const place = this.Get_ParaPosByContentPos(this.Get_ParaContentPos());
    return { line: place.Line, range: place.Range };
  },

  calculateCaret(): ParagraphPositionCalculator | null {
    const { line, range } = this.getCaretRange();
    const record = this.Lines[line]?.Ranges[range];
    const page = this.getPageByLine(line);
    if (!record || page < 0 || !this.IsRecalculated()) return null;
    const calculator = new ParagraphPositionCalculator(this);
    calculator.reset(page, line, range);
    const current = this.Content[this.CurPos.ContentPos];
    for (const item of this.Content.slice(record.StartPos, record.EndPos + 1))
      item.recalculateCursorPosition(calculator, item === current);
    return calculator;
  },

  /** Finds the caret, and shows it in the view if asked to. */
  Internal_Recalculate_CurPos(
    _isRecalculating: boolean,
    isUpdateTarget: boolean,
    _isReturnTarget = false,
  ): CaretRecord {
    const { CurPos } = this;
    const calculator = this.calculateCaret();
    if (!calculator)
      return { X: CurPos.X, Y: CurPos.Y, Height: 0, PageNum: this.GetAbsolutePage(0), Internal: { Line: 0, Page: 0 } };
    const { x, y, h } = calculator.getTargetXY();
    CurPos.X = x;
    CurPos.Y = y;
    const { page, line } = calculator;
    const caret = {
      X: x,
      Y: y,
      Height: h,
      PageNum: this.GetAbsolutePage(page),
      Internal: { Line: line, Page: page },
      Transform: this.Get_ParentTextTransform(page),
    };
    const view = isUpdateTarget ? editor?.WordControl?.m_oDrawingDocument : null;
    view?.UpdateTarget?.(caret, calculator.getTargetColor());
    return caret;
  },

  RecalculateCurPos(isUpdateX = false, isUpdateY = false, isUpdateTarget = true, isReturnTarget = false): CaretRecord {
    const caret = this.Internal_Recalculate_CurPos(true, isUpdateTarget, isReturnTarget);
    if (isUpdateX) this.CurPos.RealX = caret.X;
    if (isUpdateY) this.CurPos.RealY = caret.Y;
    return caret;
  },

  /** The caret for the cursor's place; the one on the screen stays. */
  GetCalculatedCurPosXY(): { X: number; Y: number } {
    const { X, Y } = this.Internal_Recalculate_CurPos(false, false);
    return { X, Y };
  },

  /** The transform under which the text is drawn; none where it stands upright on its page. */
  Get_ParentTextTransform(page = 0): CMatrix | null {
    return this.Parent?.Get_ParentTextTransform?.(this.GetRelativePage(page)) ?? null;
  },

  GetCursorPosXY(): { X: number; Y: number } {
    const { RealX, RealY } = this.CurPos;
    return { X: RealX, Y: RealY };
  },

  /** Whether layout has come as far as the cursor on a page. */
  CanUpdateTarget(page: number): boolean {
    const last = this.Lines[this.Pages[page]?.EndLine ?? -1]?.Ranges.at(-1);
    if (!last) return false;
    const { Selection, CurPos } = this;
    return last.EndPos > (Selection.Use ? Selection.EndPos : CurPos.ContentPos);
  },

  /** The place nearest to a point. With `isYLine` the height is the number of a line. */
  getSearchPosByXY(
    x: number,
    y: number,
    page: number,
    isYLine = false,
    isStepEnd = false,
    isCenterMode = true,
  ): ParagraphSearchPositionXY {
    const search = new ParagraphSearchPositionXY();
    const isBehindMark = isStepEnd && (this.LogicDocument?.IsSelectParagraphEndMark?.() ?? true);
    search.init(this, isBehindMark, isCenterMode);
    if (isYLine) search.searchByLine(x, y, page);
    else search.searchByXY(x, y, page);
    return search;
  },

  /** The nearest place where the cursor may stand, for a path that ends at a mark. */
  GetCursorPlaceablePos(position: CParagraphContentPos): CParagraphContentPos {
    const classes = this.GetClassesByPos(position);
    if (classes.at(-1)?.IsRun()) return position;
    const level = classes.findIndex((item) => !item.IsCursorPlaceable());
    if (level < 0) return position;
    const parent = level === 0 ? null : classes[level - 1]!;
    const items = parent ? (parent as { Content?: readonly CParagraphContentBase[] }).Content! : this.Content;
    const given = position.Get(level);
    let index = given;
    while (index > 0 && !items[index]?.IsCursorPlaceable()) index--;
    while (index < items.length && !items[index]!.IsCursorPlaceable()) index++;
    if (index >= items.length) return position;
    const found = (parent && this.Get_PosByElement(parent)) ?? new CParagraphContentPos();
    found.Add(index);
    if (index > given) items[index]!.Get_StartPos(found, found.Depth);
    else items[index]!.Get_EndPos(true, found, found.Depth);
    return found;
  },
});
