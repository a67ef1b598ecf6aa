import type { CParagraphContentPos } from '../caret/CParagraphContentPos.ts';

/** A place where the text that was searched for stands. */
export class CParagraphSearchElement {
  StartPos: CParagraphContentPos;
  EndPos: CParagraphContentPos;
  /** Where it was found: in the text, in headers, in notes. */
  readonly Type: number;
  ResultStr = '';
  readonly Id: string;
  /** What holds the start and the end, from the paragraph down to the runs. */
  ClassesS: object[] = [];
  ClassesE: object[] = [];

  constructor(start: CParagraphContentPos, end: CParagraphContentPos, type: number, id: string) {
    this.StartPos = start;
    this.EndPos = end;
    this.Type = type;
    this.Id = id;
  }

  RegisterClass(isStart: boolean, holder: object): void {
    (isStart ? this.ClassesS : this.ClassesE).push(holder);
  }
}

/** An end of a found text, in the run that keeps it at its letter. */
export class CParagraphSearchMark {
  readonly SearchResult: CParagraphSearchElement;
  readonly Start: boolean;
  /** The level of the place that belongs to the run. */
  readonly Depth: number;

  constructor(result: CParagraphSearchElement, isStart: boolean, depth: number) {
    this.SearchResult = result;
    this.Start = isStart;
    this.Depth = depth;
  }
}
