import type { CFramePr } from './CFramePr.ts';

/** Where a frame was laid out: its rectangle, and the one that rulers show and that clips what is in it. */
export class CCalculatedFrame<Paragraph extends object = object> {
  Paragraphs: Paragraph[] = [];

  constructor(
    readonly FramePr: CFramePr,
    public L = 0,
    public T = 0,
    public W = 0,
    public H = 0,
    public L2 = 0,
    public T2 = 0,
    public W2 = 0,
    public H2 = 0,
    public PageIndex = 0,
    /** The first paragraph of the frame, as its place in the container. */
    public StartIndex = 0,
    public FlowCount = 0,
  ) {}

  AddParagraph(paragraph: Paragraph): void {
    this.Paragraphs.push(paragraph);
  }

  GetParagraphs(): Paragraph[] {
    return this.Paragraphs;
  }
}
