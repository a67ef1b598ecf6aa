import { methodsOf } from '../../common/base/methods.ts';
import { ParaHyperlink } from '../fields/ParaHyperlink.ts';
import type { Paragraph } from './Paragraph.ts';

/** What the document asks of the text at a place. */
export const paragraphLinks = methodsOf<Paragraph>()({
  /** The link whose text lies under a point. */
  findHyperlinkAt(x: number, y: number, page: number): ParaHyperlink | null {
    const search = this.getSearchPosByXY(x, y, page);
    const position = search.isInText() ? search.getInTextPos() : null;
    if (!position) return null;
    const found = this.GetClassesByPos(position).find((item) => item instanceof ParaHyperlink);
    return (found as ParaHyperlink | undefined) ?? null;
  },

  /** Plain text right before the cursor, at most so many units long; it ends at the first thing that is no text. */
  getTextBeforeCursor(length: number): string {
    const end = this.Get_ParaContentPos();
    const start = this.Get_StartPos();
    if (start.Compare(end) >= 0) return '';
    const text = this.textOfRange(start, end)
      .split(/[\t\n\r]/)
      .at(-1)!;
    return text.slice(-length).replace(/^[\udc00-\udfff]/, '');
  },
});
