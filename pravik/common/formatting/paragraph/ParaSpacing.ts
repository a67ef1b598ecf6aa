import { bool, choice, double, long } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { wordRecord } from '../../base/records/wordRecord.ts';
import { fieldsThatDiffer } from '../fieldsThatDiffer.ts';
import { groupOf } from '../groupOf.ts';
import { length } from '../length.ts';

const isSet = (value: unknown): boolean => value !== undefined && value !== null;

/** The spacing of the lines of a paragraph, and the space before and after it. */
export class ParaSpacing extends wordRecord({
  /** A multiple of single spacing, or a length, as the line rule says. */
  Line: double,
  LineRule: choice<number>(),
  Before: length,
  After: length,
  AfterAutoSpacing: bool,
  BeforeAutoSpacing: bool,
  /** The spaces as percentages of the line, in text of drawings: each takes the place of the length. */
  BeforePct: long,
  AfterPct: long,
  /** The spaces in hundredths of a line. */
  BeforeLines: long,
  AfterLines: long,
}) {
  /** Of a length and a percentage the one that comes last counts, and a percentage that comes with a length. */
  override Merge(other: this | null | undefined): void {
    if (!other) return;
    super.Merge(other);
    // A length of its own ends the automatic space that was inherited.
    if (isSet(other.Before) && !isSet(other.BeforeAutoSpacing)) this.BeforeAutoSpacing = undefined;
    if (isSet(other.After) && !isSet(other.AfterAutoSpacing)) this.AfterAutoSpacing = undefined;
    if (isSet(other.BeforePct)) this.Before = 0;
    else if (isSet(other.Before)) this.BeforePct = undefined;
    if (isSet(other.AfterPct)) this.After = 0;
    else if (isSet(other.After)) this.AfterPct = undefined;
  }

  /** What differs from the other spacing. */
  Get_Diff(other: ParaSpacing): ParaSpacing {
    return fieldsThatDiffer(this, other, new ParaSpacing());
  }
}

export const paraSpacing: FieldKind<ParaSpacing> = groupOf<ParaSpacing>(() => ParaSpacing);
