import type { ParaRun } from '../../run/ParaRun.ts';
import type { SpellingMark } from '../../run/runRecords.ts';
import type { CParagraphSpellCheckerElement } from './CParagraphSpellCheckerElement.ts';

/** One end of a checked word. The run that holds it keeps it at its letter. */
abstract class SpellMark implements SpellingMark {
  readonly Element: CParagraphSpellCheckerElement;
  run: ParaRun;
  private position: number;

  constructor(element: CParagraphSpellCheckerElement, run: ParaRun, position: number) {
    this.Element = element;
    this.run = run;
    this.position = position;
  }

  abstract isStart(): boolean;

  isMisspelled(): boolean {
    return this.Element.IsWrong() && !this.Element.IsCurrent();
  }
  getPos(): number {
    return this.position;
  }
  movePos(shift: number): void {
    this.position += shift;
  }
  /** The part of the run that holds the mark went into another run. */
  setRun(run: ParaRun): void {
    this.run = run;
  }
  onAdd(position: number, count: number): void {
    if (this.position > position || (this.isStart() && this.position === position)) this.position += count;
  }
  onRemove(position: number, count: number): void {
    if (this.position > position + count) this.position -= count;
    else if (this.position > position) this.position = position;
  }
}

export class SpellMarkStart extends SpellMark {
  isStart(): boolean {
    return true;
  }
}

export class SpellMarkEnd extends SpellMark {
  isStart(): boolean {
    return false;
  }
}
