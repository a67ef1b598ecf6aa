import { STY_ITALIC, TXT_ROMAN } from '../../../common/base/codes/equations.ts';
import { bool, long, nested } from '../../../common/base/records/kinds.ts';
import type { FieldKind } from '../../../common/base/records/record.ts';
import { wordRecord } from '../../../common/base/records/wordRecord.ts';

/** A line break that somebody has put at an operator. */
export class CMathBreak extends wordRecord({
  /** The operator of the first line, from 1, under which the new line begins. */
  alnAt: long,
}) {
  Get_AlnAt(): number | undefined {
    return this.alnAt;
  }

  Get_AlignBrk(): number {
    return this.alnAt ?? 0;
  }

  Displace(isForward: boolean): void {
    const next = (this.alnAt ?? 0) + (isForward ? 1 : -1);
    this.alnAt = next > 0 ? next : undefined;
  }

  Apply_AlnAt(alnAt?: number | null): void {
    this.alnAt = alnAt ?? undefined;
  }
}

const mathBreak = nested(() => CMathBreak);

/** How a run stands in an equation. */
export class CMPrp extends wordRecord({
  /** Its operator is an alignment point. */
  aln: bool,
  brk: mathBreak,
  /** The text is not built up when it is converted. */
  lit: bool,
  /** Ordinary text within the equation. */
  nor: bool,
  /** The alphabet and the style of the letters: `TXT_` and `STY_` numbers. */
  scr: long,
  sty: long,
}) {
  GetCompiled_ScrStyles(): { scr: number; sty: number; nor: boolean } {
    return { scr: this.scr ?? TXT_ROMAN, sty: this.sty ?? STY_ITALIC, nor: this.nor === true };
  }

  IsBreak(): boolean {
    return this.brk !== undefined;
  }

  Get_AlnAt(): number | undefined {
    return this.brk?.Get_AlnAt();
  }

  Get_AlignBrk(): number | null {
    return this.brk?.Get_AlignBrk() ?? null;
  }

  Insert_ForcedBreak(alnAt?: number): void {
    this.brk = new CMathBreak();
    this.brk.alnAt = alnAt;
  }

  Delete_ForcedBreak(): void {
    this.brk = undefined;
  }

  Displace_Break(isForward: boolean): void {
    this.brk?.Displace(isForward);
  }

  Apply_AlnAt(alnAt?: number | null): void {
    this.brk?.Apply_AlnAt(alnAt);
  }
}

export const mPrp: FieldKind<CMPrp> = nested(() => CMPrp);
