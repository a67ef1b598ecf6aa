import { para_Math } from '../../../common/base/codes/paraItems.ts';
import type { PageBand } from '../../../common/graphics/CGraphicsBase.ts';
import type { CParagraphContentPos } from '../caret/CParagraphContentPos.ts';
import type { CParagraphContentBase } from '../items/CParagraphContentBase.ts';
import type { CParagraphContentWithContentBase } from '../items/CParagraphContentWithContentBase.ts';
import { allItems } from '../items/itemWalks.ts';
import type { Paragraph } from '../Paragraph.ts';
import type { ChangedText } from './paragraphGlyphs.ts';

interface KeptItem {
  StartLine: number;
  StartRange: number;
  Lines: number[] | null;
  Content: KeptItem[];
}

const holderOf = (item: CParagraphContentBase): CParagraphContentWithContentBase | null =>
  item.hasContent() ? (item as CParagraphContentWithContentBase) : null;
const itemsIn = (item: CParagraphContentBase): readonly CParagraphContentBase[] =>
  item.IsRun() ? [] : ((holderOf(item)?.Content ?? []) as unknown as readonly CParagraphContentBase[]);

function keep(item: CParagraphContentBase): KeptItem {
  const { StartLine, StartRange } = item;
  return { StartLine, StartRange, Lines: holderOf(item)?.Lines.slice() ?? null, Content: itemsIn(item).map(keep) };
}

function putBack(item: CParagraphContentBase, kept: KeptItem): void {
  item.StartLine = kept.StartLine;
  item.StartRange = kept.StartRange;
  const holder = holderOf(item);
  if (holder && kept.Lines) holder.Lines = kept.Lines;
  for (const [index, part] of itemsIn(item).entries()) putBack(part, kept.Content[index]!);
}

/** Gives an item the lines that it had behind a line. Those that it has there now have found no room on their page. */
function append(item: CParagraphContentBase, { StartLine, Lines: old }: KeptItem, line: number): void {
  const holder = holderOf(item);
  if (!holder || !old) return;
  const { Lines } = holder;
  const [known, count] = [Lines[0]!, old[0]!];
  const [taken, first] = [Math.min(known, line + 1 - item.StartLine), Math.min(count, line + 1 - StartLine)];
  const slots = Lines.slice(1 + known, taken < known ? 1 + known + Lines[1 + taken]! : undefined);
  const base = first < count ? old[1 + first]! : old.length;
  holder.Lines = [taken + count - first].concat(
    Lines.slice(1, 1 + taken),
    old.slice(1 + first, 1 + count).map((slot) => slot - base + slots.length),
    slots,
    old.slice(1 + count + base),
  );
}

/**
 * The lines of a long paragraph from a page on. A letter moves words from line to line, until one of them ends where it
 * ended before: if that is the last line of a page, all further lines are as they were.
 */
export class KeptLines {
  readonly pages: Paragraph['Pages'];
  private readonly paragraph: Paragraph;
  private readonly lines: Paragraph['Lines'];
  private readonly mark: Paragraph['ParaEnd'];
  private readonly endPage: number | undefined;
  private readonly first: number;
  private readonly items: KeptItem[];
  /** Where the lines of the next pages end. */
  private readonly ends = new Map<number, CParagraphContentPos>();

  constructor(paragraph: Paragraph, page: number, count: number) {
    const { Lines, Pages, Content } = paragraph;
    this.paragraph = paragraph;
    this.lines = Lines.slice();
    this.pages = Pages.slice();
    this.mark = { ...paragraph.ParaEnd };
    this.endPage = paragraph.Sections.at(-1)?.endPage;
    this.first = Lines[Pages[page]!.StartLine]!.Ranges[0]!.StartPos;
    this.items = Content.slice(this.first).map(keep);
    const last = Pages[Math.min(page + count, Pages.length) - 1]!.EndLine;
    for (let line = Pages[page]!.StartLine; line <= last; line++) this.ends.set(line, paragraph.GetLineEndPos(line));
  }

  /** Equations know more of their lines than is kept. */
  static canKeep({ Content }: Paragraph): boolean {
    for (const { Type } of allItems(Content)) if (Type === para_Math) return false;
    return true;
  }

  /** Whether a page that was laid out anew ends as it did, behind what has changed. */
  isPageAsBefore(page: number, changed: CParagraphContentPos): boolean {
    const { EndLine } = this.paragraph.Pages[page]!;
    if (EndLine !== this.pages[page]!.EndLine || !this.endsAsBefore(EndLine)) return false;
    return this.paragraph.GetLineEndPos(EndLine).Compare(changed) > 0;
  }

  private endsAsBefore(line: number): boolean {
    const old = this.ends.get(line);
    const end = this.paragraph.GetLineEndPos(line);
    return old !== undefined && end.Depth === old.Depth && end.Compare(old) === 0;
  }

  /** The part of a page, from top to bottom, whose lines look different now. */
  findChangedPart(page: number, { first, last }: ChangedText): PageBand {
    const { paragraph, lines } = this;
    const { Y, StartLine, EndLine } = paragraph.Pages[page]!;
    const isSame = (line: number): boolean => {
      const [now, old] = [paragraph.Lines[line]!, lines[line]];
      return now.Top === old?.Top && now.Y === old.Y && now.Bottom === old.Bottom && this.endsAsBefore(line);
    };
    let [top, bottom] = [StartLine, EndLine];
    while (top < bottom && isSame(top) && paragraph.GetLineEndPos(top).Compare(first) < 0) top++;
    // A line begins where the one above it ends.
    while (
      bottom > top &&
      isSame(bottom) &&
      isSame(bottom - 1) &&
      paragraph.GetLineEndPos(bottom - 1).Compare(last) > 0
    )
      bottom--;
    return { top: Y + paragraph.Lines[top]!.Top, bottom: Y + paragraph.Lines[bottom]!.Bottom };
  }

  /** Puts all lines behind a page back. */
  putBackBehind(page: number): void {
    const { paragraph, lines, pages, first } = this;
    const line = pages[page]!.EndLine;
    const end = paragraph.GetLineEndPos(line);
    let items: readonly CParagraphContentBase[] = paragraph.Content;
    let kept = this.items;
    for (let level = 0, offset = first; level < end.Depth && items.length > 0; level++, offset = 0) {
      const at = end.Get(level);
      for (let index = at + 1; index < items.length; index++) putBack(items[index]!, kept[index - offset]!);
      const last = items[at]!;
      const own = kept[at - offset]!;
      append(last, own, line);
      items = itemsIn(last);
      kept = own.Content;
    }
    paragraph.Lines = paragraph.Lines.slice(0, line + 1).concat(lines.slice(line + 1));
    paragraph.Pages = paragraph.Pages.slice(0, page + 1).concat(pages.slice(page + 1));
    paragraph.ParaEnd = this.mark;
    const section = paragraph.Sections.at(-1);
    if (section && this.endPage !== undefined) section.endPage = this.endPage;
  }
}
