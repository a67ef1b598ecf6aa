import { historyitem_TableId_Add, historyitem_TableId_Description } from '../../base/codes/historyItems.ts';
import type { CTableId } from '../../base/ids/CTableId.ts';
import type { WholeObject } from '../../base/ids/objectClasses.ts';
import type { CMemory } from '../../base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import { type Keeping, keptOf, readKept, writeKept } from '../../base/records/keptItems.ts';
import { CChangesBase, registerChange } from './CChangesBase.ts';

/** A change of the id table. The document looks the same before and after it, so undo and redo have nothing to do. */
abstract class CChangesTableId extends CChangesBase<CTableId> {
  Undo(): void {}

  Redo(): void {}

  override IsNeedRecalculate(): boolean {
    return false;
  }

  CreateReverseChange(): null {
    return null;
  }
}

/** A new object of the document, which travels whole. An undone one stays known: a redo may bring it back. */
export class CChangesTableIdAdd extends CChangesTableId {
  Object: WholeObject | null;

  constructor(table: CTableId, object: WholeObject | null = null) {
    super(table);
    this.Object = object;
  }

  WriteToBinary(writer: CMemory): void {
    if (!this.Object) return;
    writeKept(writer, keptOf(this.Object));
    this.Class.Write_Class_ToBinary(writer, this.Object);
  }

  ReadFromBinary(reader: FT_Stream2): void {
    const kept = readKept(reader);
    this.Object = this.Class.Read_Class_FromBinary(reader);
    if (this.Object && kept.length) (this.Object as Keeping).kept = kept;
  }

  Copy(): this {
    return new CChangesTableIdAdd(this.Class, this.Object) as this;
  }
}
registerChange(historyitem_TableId_Add, CChangesTableIdAdd);

const descriptionFields = [
  'FileCheckSum',
  'FileSize',
  'Description',
  'ItemsCount',
  'PointIndex',
  'StartPoint',
  'LastPoint',
  'SumIndex',
] as const;

/** Next to what some letters of a step were written that stand in a row: it has gone since, or what was between has. */
export interface ToldHome {
  /** Their places among what the step has put somewhere or taken away. */
  readonly start: number;
  end: number;
  /** How many steps before that the neighbour of the first one was put somewhere or taken away, and its place there. */
  readonly distance: number;
  readonly place: number;
  /** Whether it stands before that one. */
  readonly isBehind: boolean;
}
const homeFields = ['start', 'end', 'distance', 'place', 'isBehind'] as const;

/** What an undo point is, ahead of its changes when they are sent. */
export class CChangesTableIdDescription extends CChangesTableId {
  FileCheckSum = 0;
  FileSize = 0;
  Description = 0;
  ItemsCount = 0;
  PointIndex = 0;
  /** Where the step leads back to an earlier moment: how many steps before it the first one since stands. */
  StartPoint = 0;
  LastPoint = 0;
  SumIndex = 0;
  /** How many steps before this one the step stands that it takes back; null where it takes back none. */
  DeletedIndex: number | null = null;
  Homes: readonly ToldHome[] = [];

  constructor(table: CTableId, values: Partial<Pick<CChangesTableIdDescription, DescriptionField>> = {}) {
    super(table);
    Object.assign(this, values);
  }

  override IsDescriptionChange(): boolean {
    return true;
  }

  GetBinarySize(): number {
    return (descriptionFields.length + 1 + this.Homes.length * homeFields.length) * 4 + 1;
  }

  WriteToBinary(writer: CMemory): void {
    for (const name of descriptionFields) writer.WriteLong(this[name]);
    writer.WriteBool(this.DeletedIndex !== null);
    writer.WriteLong(this.DeletedIndex ?? 0);
    for (const home of this.Homes) for (const name of homeFields) writer.WriteLong(Number(home[name]));
  }

  ReadFromBinary(reader: FT_Stream2): void {
    for (const name of descriptionFields) this[name] = reader.GetLong();
    const isDeleted = reader.GetBool();
    const deletedIndex = reader.GetLong();
    this.DeletedIndex = isDeleted ? deletedIndex : null;
    const homes: ToldHome[] = [];
    while (reader.cur + homeFields.length * 4 <= reader.size) {
      const [start, end, distance, place, isBehind] = homeFields.map(() => reader.GetLong()) as [
        number,
        number,
        number,
        number,
        number,
      ];
      homes.push({ start, end, distance, place, isBehind: isBehind === 1 });
    }
    this.Homes = homes;
  }

  Copy(): this {
    return new CChangesTableIdDescription(this.Class, this) as this;
  }
}
registerChange(historyitem_TableId_Description, CChangesTableIdDescription);

type DescriptionField = (typeof descriptionFields)[number] | 'DeletedIndex' | 'Homes';
