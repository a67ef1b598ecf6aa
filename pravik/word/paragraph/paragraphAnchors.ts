import { methodsOf } from '../../common/base/methods.ts';
import type { CParagraphLayout } from '../drawing/CParagraphLayout.ts';
import type { ParaDrawing } from '../drawing/ParaDrawing.ts';
import type { CParagraphContentPos } from './caret/CParagraphContentPos.ts';
import type { Paragraph } from './Paragraph.ts';

/** Floating drawings are placed from where they are anchored in the text. */
export const paragraphAnchors = methodsOf<Paragraph>()({
  /** The line and the range of it in which a place lies. */
  lineOfPosition(position: CParagraphContentPos): [line: number, range: number] {
    for (let line = this.Lines.length - 1; line > 0; line--) {
      for (let range = this.Lines[line]!.Ranges.length - 1; range >= 0; range--)
        if (this.Get_StartRangePos2(line, range).Compare(position) <= 0) return [line, range];
    }
    return [0, 0];
  },

  /** Where a drawing would be anchored at a place, with the page around; null before the paragraph is laid out. */
  Get_Layout(position: CParagraphContentPos, drawing: ParaDrawing): CParagraphLayout | null {
    const [line, range] = this.lineOfPosition(position);
    const page = this.Pages.findIndex(({ StartLine, EndLine }) => StartLine <= line && line <= EndLine);
    const record = this.Lines[line];
    if (!record || page < 0) return null;
    const { XVisible = this.Pages[page]!.X, WEnd = 0, WBreak = 0 } = record.Ranges[range] ?? {};
    const label = this.Numbering.checkRange(range, line) ? this.Numbering.WidthVisible : 0;
    let X = XVisible + (this.isRtlDirection() ? WEnd + WBreak : label);
    let LastW = 0;
    this.CheckRunContent(
      (run, start, end) => {
        for (const element of run.Content.slice(start, end)) {
          const width = element.IsDrawing() ? element.GetInlineWidth() : element.GetWidthVisible();
          X += width;
          if (width > 0) LastW = width;
        }
        return false;
      },
      this.Get_StartRangePos2(line, range),
      position,
    );
    const Y = this.Pages[page]!.Y + record.Y;
    return drawing.layoutOf(this, { X, Y, LastW, Line: line, Page: page })[0];
  },
});
