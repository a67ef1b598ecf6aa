import { c_oKweTabLeader, tab_Bar, tab_Clear } from '../../base/codes/textFormatting.ts';
import { byte, given, list, nested } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { wordRecord } from '../../base/records/wordRecord.ts';
import { length, sameLength } from '../length.ts';
import { ValueRecord } from '../ValueRecord.ts';

/** A tab stop. */
export class CParaTab extends wordRecord(
  {
    /** The kind: a `tab_` number. */
    Value: byte,
    Pos: length,
    /** What fills the way to the stop: a `c_oKweTabLeader` number. */
    Leader: byte,
  },
  ValueRecord,
) {
  constructor(Value?: number, Pos?: number, Leader: number = c_oKweTabLeader.None) {
    super();
    this.Value = Value;
    this.Pos = Pos;
    this.Leader = Leader;
  }

  IsValid(): boolean {
    return typeof this.Value === 'number' && typeof this.Pos === 'number' && !Number.isNaN(this.Pos);
  }

  IsClear(): boolean {
    return this.Value === tab_Clear;
  }
}

/** The tab stops of a paragraph, by rising position. */
export class CParaTabs extends wordRecord({ Tabs: given(list(nested<CParaTab>(() => CParaTab)), () => []) }) {
  /** Where the stops behind a position begin. */
  private indexBehind(position: number): number {
    let start = 0;
    let end = this.Tabs.length;
    while (start < end) {
      const middle = (start + end) >> 1;
      if (this.Tabs[middle]!.Pos! > position) end = middle;
      else start = middle + 1;
    }
    return start;
  }

  private indexAt(position: number): number {
    const index = this.indexBehind(position - sameLength);
    return index < this.Tabs.length && this.Tabs[index]!.Pos! < position + sameLength ? index : -1;
  }

  /** The first stop behind a position; a bar is a line in the text, at which no tab stops. */
  GetNext(position: number): CParaTab | undefined {
    let index = this.indexBehind(position);
    while (this.Tabs[index]?.IsClear() || this.Tabs[index]?.Value === tab_Bar) index++;
    return this.Tabs[index];
  }

  /** Puts a stop at its place; there it replaces another one. One without a place is none. */
  Add(tab: CParaTab): void {
    if (!tab.IsValid()) return;
    const index = this.indexAt(tab.Pos!);
    if (index >= 0) this.Tabs[index] = tab;
    else this.Tabs.splice(this.indexBehind(tab.Pos!), 0, tab);
  }

  /** A clearing stop takes away the one at its place. Where there is none it stays, and clears in the next merge. */
  override Merge(other: this | null | undefined): void {
    for (const tab of other?.Tabs ?? []) {
      const index = this.indexAt(tab.Pos!);
      if (index >= 0 && tab.IsClear()) this.Tabs.splice(index, 1);
      else this.Add(tab.Copy());
    }
  }

  /** The kind of the stop at a position; -1 where there is none. */
  Get_Value(position: number): number {
    return this.Tabs[this.indexAt(position)]?.Value ?? -1;
  }

  GetCount(): number {
    return this.Tabs.length;
  }

  Get(index: number): CParaTab | undefined {
    return this.Tabs[index];
  }

  override Is_Empty(): boolean {
    return this.Tabs.length === 0;
  }

  /** Takes a list of stops, bare or as `Tabs` of an object. */
  override Set_FromObject(plain?: PlainTabs | null): void {
    this.Tabs = [];
    const tabs = plain && 'Tabs' in plain ? plain.Tabs : plain;
    for (const { Value, Pos, Leader } of tabs ?? []) this.Add(new CParaTab(Value, Pos, Leader));
  }
}

interface PlainTab {
  Value?: number | undefined;
  Pos?: number | undefined;
  Leader?: number | undefined;
}
type PlainTabs = readonly PlainTab[] | { Tabs: readonly PlainTab[] };

export const paraTabs: FieldKind<CParaTabs> = {
  ...nested<CParaTabs>(() => CParaTabs),
  overlay(own, other) {
    own.Merge(other);
    return own;
  },
};
