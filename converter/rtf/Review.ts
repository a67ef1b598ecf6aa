import { readTime } from '../doc/tables.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Formatting, State } from './state.ts';

/** Text that was moved is gone from one place and new in another. */
const isInserted = (look: Formatting): boolean => Boolean(look['revised'] || look['mvt']);
export const isDeleted = (look: Formatting): boolean => Boolean(look['deleted'] || look['mvf']);

/** The comments of a file, and its edits that are still to be reviewed. */
export class Review {
  /** Who has made the edits, by their numbers. */
  authors: readonly string[] = [];
  readonly comments: XmlElement[] = [];
  /** The comment that each answers, by its place among them. */
  readonly parents: (number | undefined)[] = [];
  /** What the next comment says of itself before its text. */
  author = '';
  initials = '';
  private readonly ids = new Map<string, number>();
  private readonly formers: State[] = [];
  private edits = 0;

  /** The number of a comment by the name that the file has for it. */
  idOf(name: string): number {
    const id = this.ids.get(name) ?? this.ids.size;
    this.ids.set(name, id);
    return id;
  }

  /** Takes a comment in, and gives the mark for the text. */
  addComment({ name, time, parent }: Readonly<Record<string, string>>, blocks: readonly XmlElement[]): XmlElement {
    const place = this.comments.length;
    // Comments on a place, not on a stretch of text, have no name.
    const id = this.idOf(name || `at ${place}`);
    const about = {
      'w:author': this.author,
      'w:date': readTime(Number(time)),
      'w:initials': this.initials || undefined,
    };
    this.comments.push(xml('w:comment', { 'w:id': id, ...about }, blocks));
    const answered = place + (Number(parent) || 0);
    this.parents.push(answered >= 0 && answered < place ? answered : undefined);
    this.author = '';
    this.initials = '';
    return xml('w:r', {}, xml('w:commentReference', { 'w:id': id }));
  }

  private about(author: number | undefined, time: number | undefined): Record<string, string | number | undefined> {
    return { 'w:id': ++this.edits, 'w:author': this.authors[author ?? 0] ?? '', 'w:date': readTime(time ?? 0) };
  }

  private edit(kind: 'ins' | 'del', look: Formatting, ...content: XmlElement[]): XmlElement {
    const [own, author, time] =
      kind === 'ins' ? ['revised', 'revauth', 'revdttm'] : ['deleted', 'revauthdel', 'revdttmdel'];
    const isMoved = !look[own!];
    const about = this.about(look[isMoved ? 'mvauth' : author!], look[isMoved ? 'mvdate' : time!]);
    return xml(`w:${kind}`, about, content);
  }

  /** A run with what the file says of its insertion and deletion. */
  run(look: Formatting, run: XmlElement): XmlElement {
    const whole = isDeleted(look) ? this.edit('del', look, run) : run;
    return isInserted(look) ? this.edit('ins', look, whole) : whole;
  }

  /** The same for the end of a paragraph or of a row. */
  ofEnd(look: Formatting): XmlElement[] {
    return [
      ...(isInserted(look) ? [this.edit('ins', look)] : []),
      ...(isDeleted(look) ? [this.edit('del', look)] : []),
    ];
  }

  /** An element that tells who changed something, and when. */
  change(name: string, author: number | undefined, time: number | undefined, former?: XmlElement): XmlElement {
    return xml(name, this.about(author, time), former);
  }

  /** Keeps how something looked before somebody changed that, and gives the number under which words name it. */
  addFormer(state: State): number {
    return this.formers.push(state) - 1;
  }

  /** A look with the one before, where the words say that somebody changed it. */
  withFormer(
    kind: 'r' | 'p',
    words: Formatting,
    look: XmlElement | undefined,
    lookOf: (former: State) => XmlElement | undefined,
  ): XmlElement | undefined {
    if (words[`${kind === 'r' ? 'c' : 'p'}rauth`] === undefined) return look;
    const former = this.formers[words['former'] ?? -1];
    const before = (former && lookOf(former)) ?? xml(`w:${kind}Pr`);
    const whose = kind === 'r' ? 'cr' : 'pr';
    const change = this.change(`w:${kind}PrChange`, words[`${whose}auth`], words[`${whose}date`], before);
    return xml(`w:${kind}Pr`, {}, look?.children, change);
  }
}
