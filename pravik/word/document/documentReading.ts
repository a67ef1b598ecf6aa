import { methodsOf } from '../../common/base/methods.ts';
import { readText } from '../../common/view/speech/textState.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { CDocument } from './CDocument.ts';

/** A text on a page, as a screen reader finds it. Lengths are millimetres. */
export interface ReadableText {
  /** Tells it from others, as long as it is there. */
  readonly id: string;
  readonly text: string;
  /** Of a heading, from 1 on. */
  readonly level: number | null;
  readonly box: { readonly x: number; readonly y: number; readonly w: number; readonly h: number };
  /** Puts the cursor there. */
  readonly enter: () => void;
}

/** What can be read on a page by those who don't see it. */
export const documentReading = methodsOf<CDocument>()({
  getReadableTexts(page: number): ReadableText[] {
    const { Pos = 0, EndPos = -1 } = this.Pages[page] ?? {};
    return this.Content.slice(Pos, EndPos + 1)
      .flatMap((element) => element.GetAllParagraphs({ All: true }))
      .flatMap((paragraph) => this.readablePart(paragraph, page) ?? []);
  },

  /** What the text with the cursor is, where it stands beside the pages. */
  getPlaceBeside(): string {
    return '';
  },

  /** The lines of a paragraph that stand on a page. */
  readablePart(paragraph: Paragraph, page: number): ReadableText | null {
    const part = paragraph.Pages.findIndex((_record, index) => paragraph.GetAbsolutePage(index) === page);
    const record = paragraph.Pages[part];
    if (!record || paragraph.IsEmptyPage(part)) return null;
    const { StartLine, EndLine } = record;
    const text = readText(paragraph, paragraph.Get_StartRangePos2(StartLine, 0), paragraph.GetLineEndPos(EndLine));
    if (!text.trim()) return null;
    const { Left: x, Top: y, Right, Bottom } = paragraph.Get_PageBounds(part);
    const level = paragraph.GetOutlineLvl();
    return {
      id: `${paragraph.Id} ${page}`,
      text,
      level: level === undefined ? null : level + 1,
      box: { x, y, w: Right - x, h: Bottom - y },
      enter: () => this.placeCursor(x, y + 1, page),
    };
  },
});
