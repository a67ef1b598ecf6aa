/*
 * Keeps edits of lists as change records with an old and a new value, which can be applied again
 * and written to and read from bytes. Changes of one level share LevelChange, which adds the
 * level's index to the record, and the byte form of a level serves both for storing and for
 * comparing. Simple values such as links and identifiers go through propertyChange with a setter.
 * Where a setter affects how paragraphs look, it ends by asking the list to recalculate those that
 * use it.
 */
import {
  historyitem_AbstractNum_LvlChange,
  historyitem_AbstractNum_Nsid,
  historyitem_AbstractNum_NumStyleLink,
  historyitem_AbstractNum_StyleLink,
  historyitem_Num_AbstractNum,
  historyitem_Num_LvlOverrideChange,
} from '../../common/base/codes/historyItems.ts';
import { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { isSameBytes } from '../../common/base/memory/isSameBytes.ts';
import { long, text } from '../../common/base/records/kinds.ts';
import type { FieldKind } from '../../common/base/records/record.ts';
import { type CChangesBase, registerChange } from '../../common/history/changes/CChangesBase.ts';
import { CChangesBaseProperty, type Maybe, propertyChange } from '../../common/history/changes/CChangesBaseProperty.ts';
import type { CAbstractNum } from './CAbstractNum.ts';
import { CLvlOverride } from './CLvlOverride.ts';
import type { CNum } from './CNum.ts';
import { CNumberingLvl } from './CNumberingLvl.ts';
import { levelCount } from './LevelEditor.ts';

interface LevelRecord {
  WriteToBinary(writer: CMemory): void;
  ReadFromBinary(reader: FT_Stream2): void;
}

/**
 * Bits for a missing value: a change with only an old value writes 1, one with neither writes 3
 * and no level after it.
 */
const newUnset = 1;
const oldUnset = 2;

const bytesOf = (value: LevelRecord): Uint8Array => {
  const writer = new CMemory();
  value.WriteToBinary(writer);
  return writer.GetData();
};
/**
 * Levels count as equal when they write the same bytes, so a difference that WriteToBinary leaves
 * out goes unnoticed. The copy is the same object, so a level held by a change must not be edited
 * in place.
 */
const levelKind = <Value extends LevelRecord>(create: () => Value): FieldKind<Value> => ({
  copy: (value) => value,
  isEqual: (one, other) => isSameBytes(bytesOf(one), bytesOf(other)),
  write: (writer, value) => value.WriteToBinary(writer),
  read(reader) {
    const value = create();
    value.ReadFromBinary(reader);
    return value;
  },
});

/** The change of what a list has at one level. */
abstract class LevelChange<Owner extends object, Value extends LevelRecord> extends CChangesBaseProperty<Owner, Value> {
  constructor(
    owner: Owner,
    Old?: Maybe<Value>,
    New?: Maybe<Value>,
    public Index = 0,
  ) {
    super(owner, Old, New);
  }

  /**
   * Gives levels of one list separate numbers, as long as Index stays below levelCount.
   */
  override get Property(): number {
    return this.Type * levelCount + this.Index;
  }

  override WriteToBinary(writer: CMemory): void {
    writer.WriteLong(this.Index);
    writer.WriteLong((this.New ? 0 : newUnset) | (this.Old ? 0 : oldUnset));
    this.New?.WriteToBinary(writer);
    this.Old?.WriteToBinary(writer);
  }

  /**
   * Must follow the order of WriteToBinary: index, flags, new value, old value. A value whose bit
   * is set has no bytes, so nothing is read for it.
   */
  override ReadFromBinary(reader: FT_Stream2): void {
    this.Index = reader.GetLong();
    const flags = reader.GetLong();
    this.New = flags & newUnset ? undefined : this.kind.read(reader, this);
    this.Old = flags & oldUnset ? undefined : this.kind.read(reader, this);
  }

  /**
   * Index is set here because super.like is handed only the two values.
   */
  protected override like(Old: Maybe<Value>, New: Maybe<Value>): this {
    return Object.assign(super.like(Old, New), { Index: this.Index });
  }

  /**
   * A change of another level gives true whatever the base answers.
   */
  override Merge(later: CChangesBase): boolean {
    return super.Merge(later) || (later as unknown as this).Index !== this.Index;
  }
}

export class CChangesNumLvlOverrideChange extends LevelChange<CNum, CLvlOverride> {
  protected readonly kind = levelKind(() => new CLvlOverride());

  protected private_SetValue(value: Maybe<CLvlOverride>): void {
    // Without a value the level has no override, and the slot is emptied.
    this.Class.LvlOverride[this.Index] = value ?? undefined;
    this.Class.RecalculateRelatedParagraphs(this.Index);
  }
}
registerChange(historyitem_Num_LvlOverrideChange, CChangesNumLvlOverrideChange);

export class CChangesAbstractNumLvlChange extends LevelChange<CAbstractNum, CNumberingLvl> {
  protected readonly kind = levelKind(() => new CNumberingLvl());

  protected private_SetValue(value: Maybe<CNumberingLvl>): void {
    // Unlike an override, a level of the definition can't be absent, so a missing value leaves the
    // present one in place.
    if (!value) return;
    this.Class.Lvl[this.Index] = value;
    this.Class.RecalculateRelatedParagraphs(this.Index);
  }
}
registerChange(historyitem_AbstractNum_LvlChange, CChangesAbstractNumLvlChange);

export const CChangesNumAbstractNum = propertyChange(historyitem_Num_AbstractNum, text, (num: CNum, id) => {
  num.AbstractNumId = id ?? null;
  // The level changes pass their index here; -1 stands for no single level, since another
  // definition touches them all.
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
    // The new identifier has to be in place before CheckNsid looks at the definition.
    this.Redo();
    this.Class.Numbering?.CheckNsid(this.Class);
  }
}
registerChange(historyitem_AbstractNum_Nsid, CChangesAbstractNumNsid);
