/*
 * Holds one edge of a marked stretch as a run and an offset into its content, and shifts both
 * while letters are added, removed, split off or joined. The two subclasses differ only in
 * isStart, which settles the cases where an edit falls exactly on the mark. A mark doesn't touch
 * the maps of CustomMarks that list it, so whoever gives it another run or paragraph has to file
 * it anew.
 */
import type { CParagraphContentPos } from '../paragraph/caret/CParagraphContentPos.ts';
import type { AnnotationMark } from '../paragraph/drawing/ParagraphLineDrawState.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';

let lastId = 0;

/** One end of a stretch that a plug-in has marked: it stays with its letter. */
abstract class CustomMark implements AnnotationMark {
  readonly id = String(++lastId);

  constructor(
    private run: ParaRun,
    private position: number,
    private paragraph: Paragraph,
    private readonly handlerId: string,
    private readonly rangeId: string,
  ) {}

  abstract isStart(): boolean;
  getId(): string {
    return this.id;
  }
  getRun(): ParaRun {
    return this.run;
  }
  getPos(): number {
    return this.position;
  }
  getParagraph(): Paragraph {
    return this.paragraph;
  }
  setParagraph(paragraph: Paragraph): void {
    this.paragraph = paragraph;
  }
  getHandlerId(): string {
    return this.handlerId;
  }
  getRangeId(): string {
    return this.rangeId;
  }

  /** Null while the run is in no paragraph, or in another. */
  getParaPos(): CParagraphContentPos | null {
    const place = this.run.Paragraph === this.paragraph ? this.paragraph.Get_PosByElement(this.run) : null;
    place?.Add(Math.min(this.position, this.run.Content.length));
    return place ?? null;
  }

  /** What is typed at either edge stays outside. */
  onAdd(position: number, count: number): void {
    // For a stretch from 4 to 7, three letters put in at 4 move it to 7 and 10, while three put in
    // at 7 leave it as it is.
    if (this.position > position || (this.position === position && this.isStart())) this.position += count;
  }
  onRemove(position: number, count: number): void {
    // A mark within the removed letters falls back to where they began: removing three at 2 takes
    // a mark from 4 to 2, and one from 9 to 6.
    if (this.position > position) this.position = Math.max(position, this.position - count);
  }
  onSplit(position: number, next: ParaRun): void {
    // In a split at 5, an end at 5 stays in the old run, while a start at 5 goes to 0 of the next
    // one.
    if (this.position < position || (this.position === position && !this.isStart())) return;
    this.run = next;
    this.position -= position;
  }
  onConcat(length: number, previous: ParaRun): void {
    this.run = previous;
    this.position += length;
  }
}

export class CustomMarkStart extends CustomMark {
  isStart(): boolean {
    return true;
  }
}
export class CustomMarkEnd extends CustomMark {
  isStart(): boolean {
    return false;
  }
}
export type { CustomMark };
