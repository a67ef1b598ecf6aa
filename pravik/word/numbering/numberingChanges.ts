import {
  historyitem_AbstractNum_LvlChange,
  historyitem_AbstractNum_Nsid,
  historyitem_AbstractNum_NumStyleLink,
  historyitem_AbstractNum_StyleLink,
  historyitem_Num_AbstractNum,
  historyitem_Num_LvlOverrideChange,
} from '../../common/base/codes/historyItems.ts';
import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { long, text } from '../../common/base/records/kinds.ts';
import { CChangesBase, registerChange } from '../../common/history/changes/CChangesBase.ts';
import { propertyChange } from '../../common/history/changes/CChangesBaseProperty.ts';
import type { CAbstractNum } from './CAbstractNum.ts';
import { CLvlOverride } from './CLvlOverride.ts';
import type { CNum } from './CNum.ts';
import { CNumberingLvl } from './CNumberingLvl.ts';

interface LevelRecord {
  WriteToBinary(writer: CMemory): void;
  ReadFromBinary(reader: FT_Stream2): void;
}

const newUnset = 1;
const oldUnset = 2;

/** The change of what a list has at one level. */
abstract class LevelChange<Owner extends object, Value extends LevelRecord> extends CChangesBase<Owner> {
  Old: Value | undefined;
  New: Value | undefined;
  Index: number;

  constructor(owner: Owner, Old?: Value, New?: Value, Index = 0) {
    super(owner);
    this.Old = Old;
    this.New = New;
    this.Index = Index;
  }

  protected abstract createValue(): Value;
  protected abstract apply(value: Value | undefined): void;

  Undo(): void {
    this.apply(this.Old);
  }

  Redo(): void {
    this.apply(this.New);
  }

  WriteToBinary(writer: CMemory): void {
    writer.WriteLong(this.Index);
    writer.WriteLong((this.New ? 0 : newUnset) | (this.Old ? 0 : oldUnset));
    this.New?.WriteToBinary(writer);
    this.Old?.WriteToBinary(writer);
  }

  ReadFromBinary(reader: FT_Stream2): void {
    const read = (): Value => {
      const value = this.createValue();
      value.ReadFromBinary(reader);
      return value;
    };
    this.Index = reader.GetLong();
    const flags = reader.GetLong();
    this.New = flags & newUnset ? undefined : read();
    this.Old = flags & oldUnset ? undefined : read();
  }

  private like(Old: Value | undefined, New: Value | undefined): this {
    type Like = new (owner: Owner, Old: Value | undefined, New: Value | undefined, Index: number) => this;
    return new (this.constructor as Like)(this.Class, Old, New, this.Index);
  }

  CreateReverseChange(): this {
    return this.like(this.New, this.Old);
  }

  Copy(): this {
    return this.like(this.Old, this.New);
  }

  override Merge(later: CChangesBase): boolean {
    const isSame = (later.Class as object) === this.Class && later.Type === this.Type;
    return !isSame || (later as unknown as this).Index !== this.Index;
  }
}

export class CChangesNumLvlOverrideChange extends LevelChange<CNum, CLvlOverride> {
  protected createValue(): CLvlOverride {
    return new CLvlOverride();
  }

  protected apply(value: CLvlOverride | undefined): void {
    this.Class.LvlOverride[this.Index] = value;
    this.Class.RecalculateRelatedParagraphs(this.Index);
  }
}
registerChange(historyitem_Num_LvlOverrideChange, CChangesNumLvlOverrideChange);

export class CChangesAbstractNumLvlChange extends LevelChange<CAbstractNum, CNumberingLvl> {
  protected createValue(): CNumberingLvl {
    return new CNumberingLvl();
  }

  protected apply(value: CNumberingLvl | undefined): void {
    if (!value) return;
    this.Class.Lvl[this.Index] = value;
    this.Class.RecalculateRelatedParagraphs(this.Index);
  }
}
registerChange(historyitem_AbstractNum_LvlChange, CChangesAbstractNumLvlChange);

export const CChangesNumAbstractNum = propertyChange(historyitem_Num_AbstractNum, text, (num: CNum, id) => {
  num.AbstractNumId = id ?? null;
  num.RecalculateRelatedParagraphs(-1);
});

export const CChangesAbstractNumNumStyleLink = propertyChange(
  historyitem_AbstractNum_NumStyleLink,
  text,
  (abstractNum: CAbstractNum, styleId) => {
    abstractNum.NumStyleLink = styleId ?? undefined;
    abstractNum.RecalculateRelatedParagraphs(-1);
  },
);

export const CChangesAbstractNumStyleLink = propertyChange(
  historyitem_AbstractNum_StyleLink,
  text,
  (abstractNum: CAbstractNum, styleId) => {
    abstractNum.StyleLink = styleId ?? undefined;
  },
);

const NsidChange = propertyChange(historyitem_AbstractNum_Nsid, long, (abstractNum: CAbstractNum, nsid) => {
  abstractNum.nsid = nsid ?? undefined;
});

export class CChangesAbstractNumNsid extends NsidChange {
  /** A co-author's definition is found by its identifier too, unless another one here has that already. */
  override Load(): void {
    this.Redo();
    this.Class.Numbering?.CheckNsid(this.Class);
  }
}
registerChange(historyitem_AbstractNum_Nsid, CChangesAbstractNumNsid);
