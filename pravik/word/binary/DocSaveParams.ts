import type { WriteDocumentText } from '../../common/shapes/binary/pptx_content_writer.ts';
import type { CComment } from '../annotations/CComment.ts';
import type { CCommentData } from '../annotations/CCommentData.ts';
import type { CDocumentContentBase } from '../content/CDocumentContentBase.ts';
import type { CFootEndnote } from '../notes/CFootEndnote.ts';
import type { CStyles } from '../styles/CStyles.ts';

/** What the writers of the tables share during one save. */
export class DocSaveParams {
  /** The next id of a tracked change. */
  trackRevisionId = 0;
  /** The numbers under which lists are written. */
  readonly numbers = new Map<string, number>();

  /** Headers and footers in the order in which sections name them. */
  readonly headers: { kind: number; content: CDocumentContentBase }[] = [];
  readonly footers: { kind: number; content: CDocumentContentBase }[] = [];
  /** Notes in the order of their references. */
  readonly footnotes: CFootEndnote[] = [];
  readonly endnotes: CFootEndnote[] = [];
  /** Writes the text of shapes. */
  writeText: WriteDocumentText | null = null;

  constructor(private readonly styles: CStyles | null = null) {}

  private readonly comments = new Map<CCommentData, number>();

  private commentNumber(data: CCommentData): number {
    let number = this.comments.get(data);
    if (number === undefined) {
      number = this.comments.size;
      this.comments.set(data, number);
    }
    return number;
  }
  numberOfReply(reply: CCommentData): number {
    return this.commentNumber(reply);
  }
  /** The number under which a comment is written, and those of its answers. */
  commentNumbers(comment: CComment): number[] {
    const numbersOf = (data: CCommentData): number[] => [
      this.commentNumber(data),
      ...data.m_aReplies.flatMap(numbersOf),
    ];
    return numbersOf(comment.GetData());
  }

  /** The styles that were named so far. */
  readonly namedStyles = new Set<string>();

  /** The name under which a style is written. */
  fileStyleId(id: string): string {
    this.namedStyles.add(id);
    const style = this.styles?.Get(id);
    if (!style) return id;
    style.StyleId ??= style.Name?.replace(/\s/g, '') ?? id;
    return style.StyleId;
  }

  numberOf(numId: string): number {
    let number = this.numbers.get(numId);
    if (number === undefined) {
      number = this.numbers.size + 1;
      this.numbers.set(numId, number);
    }
    return number;
  }
}
