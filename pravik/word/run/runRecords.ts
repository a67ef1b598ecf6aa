import type { CParagraphContentPos } from '../paragraph/caret/CParagraphContentPos.ts';
import type { ParaRun } from './ParaRun.ts';

/** A stretch of positions: a selection may run backwards. */
export interface SelectionRange {
  Use: boolean;
  StartPos: number;
  EndPos: number;
}

export class CParaRunState {
  ContentPos = 0;
  Selection: SelectionRange = { Use: false, StartPos: 0, EndPos: 0 };
}

/** Where more elements than these are new, all are measured: that takes less time than to keep the places of each. */
const mostMeasured = 500;

/** What a run has to find out before the next layout. */
export class CParaRunRecalcInfo {
  /** The compiled formatting is stale. */
  TextPr = true;
  /** The layout for which it was compiled, where it follows from the fields around the run. */
  TextPrLayout = -1;
  /** All elements must be measured. */
  Measure = true;
  /** Elements to measure while the others keep their sizes, in order. */
  MeasurePositions: number[] = [];
  /** The font slots that the elements are set in; -1 until somebody asks. */
  Slots = -1;

  OnAdd(position: number): void {
    this.Slots = -1;
    this.Measure ||= this.MeasurePositions.length === mostMeasured;
    if (this.Measure) return;
    this.MeasurePositions = this.MeasurePositions.map((known) => (known >= position ? known + 1 : known));
    this.MeasurePositions.push(position);
  }

  OnRemove(position: number, count: number): void {
    this.Slots = -1;
    if (this.Measure) return;
    const end = position + count;
    this.MeasurePositions = this.MeasurePositions.filter((known) => known < position || known >= end).map((known) =>
      known >= end ? known - count : known,
    );
  }

  ResetMeasure(): void {
    this.Slots = -1;
    this.Measure = false;
    this.MeasurePositions = [];
  }
}

interface ColoredStretch<Color> {
  start: number;
  end: number;
  color: Color;
}

/** Stretches of elements that co-authors added, each in the author's colour. */
export class CRunCollaborativeMarks<Color = { r: number; g: number; b: number }> {
  private stretches: ColoredStretch<Color>[] = [];

  Add(start: number, end: number, color: Color): void {
    const before = this.stretches.find((one) => one.end === start && one.color === color);
    if (before) before.end = end;
    else this.stretches.push({ start, end, color });
  }

  Update_OnAdd(position: number): void {
    for (const stretch of this.stretches) {
      if (stretch.start >= position) stretch.start++;
      if (stretch.end > position) stretch.end++;
    }
  }

  Update_OnRemove(position: number, count: number): void {
    const moved = (at: number): number => (at <= position ? at : Math.max(position, at - count));
    this.stretches = this.stretches
      .map(({ start, end, color }) => ({ start: moved(start), end: moved(end), color }))
      .filter(({ start, end }) => end > start);
  }

  Clear(): void {
    this.stretches = [];
  }

  Init_Drawing(): void {
    this.stretches.sort((first, second) => first.start - second.start);
  }

  /** The colour of the stretch that holds an element. */
  Check(position: number): Color | null {
    return this.stretches.find(({ start, end }) => position >= start && position < end)?.color ?? null;
  }
}

/** A place that others hold in a paragraph, and the level of it that counts here. */
export interface HeldPosition {
  NearPos: { ContentPos: CParagraphContentPos };
  Depth: number;
}

/** The start or the end of a found text. */
export interface SearchMark {
  SearchResult: {
    StartPos: CParagraphContentPos;
    EndPos: CParagraphContentPos;
    RegisterClass(isStart: boolean, holder: object): void;
  };
  Start: boolean;
  Depth: number;
}

/** The start or the end of a word that was checked for its spelling. */
export interface SpellingMark {
  isStart(): boolean;
  isMisspelled(): boolean;
  getPos(): number;
  movePos(shift: number): void;
  /** The letter went along into another run. */
  setRun?(run: ParaRun): void;
  onAdd(position: number, count: number): void;
  onRemove(position: number, count: number): void;
}

export interface CRunWithPosition {
  Run: ParaRun;
  Pos: number;
}
