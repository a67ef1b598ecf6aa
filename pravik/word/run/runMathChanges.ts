import * as items from '../../common/base/codes/historyItems.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { long } from '../../common/base/records/kinds.ts';
import type { FieldKind } from '../../common/base/records/record.ts';
import { CChangesBase, registerChange } from '../../common/history/changes/CChangesBase.ts';
import { propertyChange } from '../../common/history/changes/CChangesBaseProperty.ts';
import { CMPrp, mPrp } from '../math/characters/CMPrp.ts';
import { MathMetaData } from '../math/input/text/MathMetaData.ts';
import type { ParaRun } from './ParaRun.ts';

/** The style of the letters changes. */
export const CChangesRunMathStyle = propertyChange(items.historyitem_ParaRun_MathStyle, long, (run: ParaRun, style) => {
  run.MathPrp.sty = style ?? undefined;
  run.Recalc_CompiledPr(true);
});

export const CChangesRunMathAlnAt = propertyChange(items.historyitem_ParaRun_MathAlnAt, long, (run: ParaRun, alnAt) => {
  run.MathPrp.Apply_AlnAt(alnAt);
  run.OnContentChange();
});

const MathPrpChange = propertyChange(items.historyitem_ParaRun_MathPrp, mPrp, (run: ParaRun, value) => {
  run.MathPrp = value?.Copy() ?? new CMPrp();
  run.Recalc_CompiledPr(true);
});

/** All properties of a run in an equation. Later changes of one of them are folded in. */
export class CChangesRunMathPrp extends MathPrpChange {
  override Merge(later: CChangesBase): boolean {
    if ((later.Class as object) !== this.Class) return true;
    if (later.Type === this.Type) return false;
    this.New ??= new CMPrp();
    if (later instanceof CChangesRunMathStyle) this.New.sty = later.New ?? undefined;
    else if (later instanceof CChangesRunMathAlnAt) this.New.Apply_AlnAt(later.New);
    else if ((later as object) instanceof CChangesRunMathForcedBreak) {
      const { bInsert, alnAt } = later as unknown as CChangesRunMathForcedBreak;
      if (bInsert) this.New.Insert_ForcedBreak(alnAt);
      else this.New.Delete_ForcedBreak();
    }
    return true;
  }
}
registerChange(items.historyitem_ParaRun_MathPrp, CChangesRunMathPrp);

/** A line break at the run's operator comes or goes. */
export class CChangesRunMathForcedBreak extends CChangesBase<ParaRun> {
  bInsert: boolean;
  alnAt: number | undefined;

  constructor(run: ParaRun, isInsert = false, alnAt?: number) {
    super(run);
    this.bInsert = isInsert;
    this.alnAt = alnAt;
  }

  private set(isInsert: boolean): void {
    if (isInsert) this.Class.MathPrp.Insert_ForcedBreak(this.alnAt);
    else this.Class.MathPrp.Delete_ForcedBreak();
    this.Class.OnContentChange();
  }

  Undo(): void {
    this.set(!this.bInsert);
  }

  Redo(): void {
    this.set(this.bInsert);
  }

  WriteToBinary(writer: CMemory): void {
    writer.WriteBool(this.bInsert);
    writer.WriteBool(this.alnAt === undefined);
    if (this.alnAt !== undefined) writer.WriteLong(this.alnAt);
  }

  ReadFromBinary(reader: FT_Stream2): void {
    this.bInsert = reader.GetBool();
    this.alnAt = reader.GetBool() ? undefined : reader.GetLong();
  }

  CreateReverseChange(): CChangesRunMathForcedBreak {
    return new CChangesRunMathForcedBreak(this.Class, !this.bInsert, this.alnAt);
  }

  Copy(): this {
    return new CChangesRunMathForcedBreak(this.Class, this.bInsert, this.alnAt) as this;
  }
}
registerChange(items.historyitem_ParaRun_MathForcedBreak, CChangesRunMathForcedBreak);

const metaData: FieldKind<MathMetaData> = {
  copy: (value) => value.Copy(),
  isEqual: (first, second) => first.IsEqual(second),
  write(writer, value) {
    writer.WriteBool(value.getIsEscapedSlash());
    writer.WriteBool(value.getIsMathRm());
    writer.WriteBool(value.getIsText());
    writer.WriteBool(value.getIsLinearFraction());
  },
  read(reader) {
    const value = new MathMetaData();
    value.setIsEscapedSlash(reader.GetBool());
    value.setIsMathRm(reader.GetBool());
    value.setIsText(reader.GetBool());
    value.setIsLinearFraction(reader.GetBool());
    return value;
  },
};

/** What the run remembers of the text that it was made from. */
export const CChangesRunMathMetaData = propertyChange(
  items.historyitem_ParaRun_MathMetaData,
  metaData,
  (run: ParaRun, value) => {
    run.math_autocorrection = value?.Copy() ?? null;
  },
  { noLayout: true },
);
