import { readTime } from '../doc/tables.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Formatting } from './state.ts';

/** Text that was moved is gone from one place and new in another. */
const isInserted = (look: Formatting): boolean => Boolean(look['revised'] || look['mvt']);
export const isDeleted = (look: Formatting): boolean => Boolean(look['deleted'] || look['mvf']);

/** The comments of a file, and its edits that are still to be reviewed. */
export class Review {
  /** Who has made the edits, by their numbers. */
  authors: readonly string[] = [];
  readonly comments: XmlElement[] = [];
  /** What the next comment says of itself before its text. */
  author = '';
  initials = '';
  private readonly ids = new Map<string, number>();
  private edits = 0;

  /** The number of a comment by the name that the file has for it. */
  idOf(name: string): number {
    const id = this.ids.get(name) ?? this.ids.size;
    this.ids.set(name, id);
    return id;
  }

  /** Takes a comment in, and gives the mark for the text. */
  addComment(name: string, time: string, blocks: readonly XmlElement[]): XmlElement {
    // Comments on a place, not on a stretch of text, have no name.
    const id = this.idOf(name || `at ${this.comments.length}`);
    const about = {
      'w:author': this.author,
      'w:date': readTime(Number(time)),
      'w:initials': this.initials || undefined,
    };
    this.comments.push(xml('w:comment', { 'w:id': id, ...about }, blocks));
    this.author = '';
    this.initials = '';
    return xml('w:r', {}, xml('w:commentReference', { 'w:id': id }));
  }

  private edit(kind: 'ins' | 'del', look: Formatting, ...content: XmlElement[]): XmlElement {
    const [own, author, time] =
      kind === 'ins' ? ['revised', 'revauth', 'revdttm'] : ['deleted', 'revauthdel', 'revdttmdel'];
    const isMoved = !look[own!];
    const about = {
      'w:id': ++this.edits,
      'w:author': this.authors[look[isMoved ? 'mvauth' : author!] ?? 0] ?? '',
      'w:date': readTime(look[isMoved ? 'mvdate' : time!] ?? 0),
    };
    return xml(`w:${kind}`, about, content);
  }

  /** A run with what the file says of its insertion and deletion. */
  run(look: Formatting, run: XmlElement): XmlElement {
    const whole = isDeleted(look) ? this.edit('del', look, run) : run;
    return isInserted(look) ? this.edit('ins', look, whole) : whole;
  }

  /** The same for the end of a paragraph. */
  paragraphEnd(look: Formatting): XmlElement | undefined {
    if (!isInserted(look) && !isDeleted(look)) return undefined;
    return xml(
      'w:rPr',
      {},
      isInserted(look) ? this.edit('ins', look) : undefined,
      isDeleted(look) ? this.edit('del', look) : undefined,
    );
  }
}
