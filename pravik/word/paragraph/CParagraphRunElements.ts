/*
 * Gathers run elements that are handed to Add one by one, until a wanted number is reached or a
 * break condition is met. The caller sets the switches first, reports the present place with
 * UpdatePos before Add, and ends its walk once IsEnoughElements is true, as Add does not check
 * that itself. IsEnd then tells whether the walk ran out of elements rather than being stopped.
 */
import { para_InstrText } from '../../common/base/codes/paraItems.ts';
import { reviewtype_Remove } from '../../common/base/codes/textFormatting.ts';
import type { CRunElementBase } from '../../common/formatting/text/CRunElementBase.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { CParagraphContentPos } from './caret/CParagraphContentPos.ts';

/** Collects the elements next to a place, nearest first. It looks one further than asked, to learn whether more follow. */
export class CParagraphRunElements {
  ContentPos: CParagraphContentPos;
  Elements: CRunElementBase[] = [];
  Count: number;
  Types: readonly number[];
  End = false;
  Reverse: boolean;
  BreakBadType = false;
  BreakDifferentClass = false;
  BreakMath = false;
  SkipMath = true;
  /** Whether the ends and the codes of fields count as none, like on the page. */
  skipsFields = false;
  /** Whether text that is marked as removed counts as none. */
  isLastingOnly = false;
  CurContentPos = new CParagraphContentPos();
  SaveContentPositions = false;
  ContentPositions: CParagraphContentPos[] = [];
  StartClass: object | null = null;

  constructor(position: CParagraphContentPos, count: number, types?: readonly number[] | null, isReverse = false) {
    this.ContentPos = position;
    // For 2 wanted elements this is 3: two are kept, which leaves 1, and a third that fits only
    // proves that more follow.
    this.Count = count + 1;
    this.Types = types ?? [];
    this.Reverse = isReverse;
  }

  SetBreakOnBadType(isOn: boolean): void {
    this.BreakBadType = isOn;
  }
  SetBreakOnDifferentClass(isOn: boolean): void {
    this.BreakDifferentClass = isOn;
  }
  SetBreakOnMath(isOn: boolean): void {
    this.BreakMath = isOn;
  }
  SetSkipMath(isOn: boolean): void {
    this.SkipMath = isOn;
  }
  SetSaveContentPositions(isOn: boolean): void {
    this.SaveContentPositions = isOn;
  }
  SetStartClass(parent: object | null): void {
    this.StartClass = parent;
  }
  UpdatePos(position: number, depth: number): void {
    this.CurContentPos.Update(position, depth);
  }
  IsEnoughElements(): boolean {
    return this.Count <= 0;
  }
  GetElements(): CRunElementBase[] {
    return this.Elements;
  }
  GetContentPositions(): CParagraphContentPos[] {
    return this.ContentPositions;
  }
  IsEnd(): boolean {
    return this.End;
  }

  /**
   * A count of 0 ends the walk, and End is cleared because the text goes on.
   */
  private stop(): void {
    this.Count = 0;
    this.End = false;
  }

  Add(element: CRunElementBase, run: ParaRun): void {
    // Comes before the break checks, so a skipped field code can't stop the walk.
    if (this.skipsFields && (element.IsFieldChar() || element.Type === para_InstrText)) return;
    if (this.BreakDifferentClass && run.Parent !== this.StartClass) this.stop();
    else if (this.isLastingOnly && run.GetReviewType() === reviewtype_Remove) this.End = true;
    else if (this.Types.length === 0 || this.Types.includes(element.Type)) {
      if (this.Count === 1) {
        this.stop();
        return;
      }
      this.Elements.push(element);
      // UpdatePos goes on changing the same object, so a copy is kept, at the same index as its
      // element.
      if (this.SaveContentPositions) this.ContentPositions.push(this.CurContentPos.Copy());
      this.Count--;
      // Holds for now; a later element that stops the walk takes it back.
      this.End = true;
    } else if (this.BreakBadType) this.stop();
  }
}
