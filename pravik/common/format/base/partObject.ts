import { History } from '../../base/globals.ts';
import { registerObjectClass, type WholeObject } from '../../base/ids/objectClasses.ts';
import type { FieldKind, GivenField } from '../../base/records/record.ts';
import type { CChangesBase } from '../../history/changes/CChangesBase.ts';
import { CChangesDrawingsContent, drawingContent } from '../../history/changes/drawings/contentChanges.ts';
import { CBaseFormatObject, type IdMap } from './CBaseObject.ts';
import { RecordedFields, type RecordedTable, recorded } from './recordedFields.ts';

// Charts and diagrams are trees of parts. A part declares its fields and lists once; setters, changes, copies follow.

/** What is part of something larger, and may hold parts itself. */
export abstract class CPartObject extends CBaseFormatObject {
  setParentToChild(child: CPartObject): void {
    child.setParent(this);
  }

  /** Puts a part into one of the lists, at its end where no place is given. */
  addPart(name: string, _item: CPartObject, _position?: number): void {
    throw new Error(`no list of parts: ${name}`);
  }

  /** Takes a part out of one of the lists, by its place; gives it. */
  removePart(name: string, _position: number): CPartObject | null {
    throw new Error(`no list of parts: ${name}`);
  }

  /** Passes on that a field changed: by a command, an undo, a redo or a co-author. */
  Refresh_RecalcData(_change: Pick<CChangesBase, 'Type'>): void {}
}

/** A list of other parts. A part that is not owned is one that another list holds: copies leave it out. */
export interface PartList<T extends CPartObject> {
  readonly isPartList: true;
  readonly isOwned: boolean;
  readonly sample?: T;
}
export const parts = <T extends CPartObject>(): PartList<T> => ({ isPartList: true, isOwned: true });
export const links = <T extends CPartObject>(): PartList<T> => ({ isPartList: true, isOwned: false });

// biome-ignore lint/suspicious/noExplicitAny: a table holds fields of every value
type AnyKind = FieldKind<any> | PartList<any>;
/** The numbers of the changes; for a list one, or one for adding and one for removing. */
export type ChangeNumbers = Readonly<Record<string, number | readonly [number, number]>>;
export type PartTable<Names extends string> = Readonly<Record<Names, AnyKind>>;

type NotLists<Table> = {
  [Name in keyof Table]: Table[Name] extends { isPartList: true } ? never : Name;
}[keyof Table] &
  string;
type ValueOf<Kind> =
  Kind extends PartList<infer T>
    ? T[]
    : Kind extends GivenField<infer T>
      ? T
      : Kind extends FieldKind<infer T>
        ? T | null
        : never;

/** The fields of a part, with a setter for each that is no list. */
export type PartMembers<Table> = { -readonly [Name in keyof Table]: ValueOf<Table[Name]> } & {
  [Name in NotLists<Table> as `set${Capitalize<Name>}`]: (value: ValueOf<Table[Name]> | null | undefined) => void;
};

interface ListField {
  readonly name: string;
  readonly isOwned: boolean;
  readonly add: number;
  readonly remove: number;
}

type Values = Record<string, unknown>;
type Lists = Record<string, CPartObject[]>;

/** The fields of a kind of part: those with setters, and the lists. */
class PartFields {
  private readonly single: RecordedFields;
  private readonly initial: readonly (readonly [name: string, make: () => unknown])[];
  readonly lists: readonly ListField[];
  private readonly types: ReadonlySet<number>;

  constructor(numbers: ChangeNumbers, table: PartTable<string>, notice: string | undefined) {
    const singles: RecordedTable = {};
    const lists: ListField[] = [];
    for (const [name, kind] of Object.entries(table)) {
      const number = numbers[name]!;
      if ('isPartList' in kind) {
        const [add, remove] = typeof number === 'number' ? [number, number] : number;
        lists.push({ name, isOwned: kind.isOwned, add, remove });
      } else singles[name] = recorded(number as number, kind, notice);
    }
    this.single = new RecordedFields(singles);
    this.lists = lists;
    this.initial = Object.entries(table).flatMap(([name, kind]) =>
      'initial' in kind && kind.initial ? [[name, kind.initial] as const] : [],
    );
    this.types = new Set(lists.flatMap(({ add, remove }) => [add, remove]));
    for (const { name, add, remove } of lists)
      for (const type of new Set([add, remove])) drawingContent(type, (owner) => (owner as Lists)[name]);
  }

  addSetters(prototype: object): void {
    this.single.addSetters(prototype);
  }

  start(part: object): void {
    this.single.unset(part);
    for (const [name, make] of this.initial) (part as Values)[name] = make();
    for (const { name } of this.lists) (part as Lists)[name] = [];
  }

  copy(from: CPartObject, to: CPartObject, idMap?: IdMap): void {
    this.single.copy(from, to, idMap);
    for (const { name, isOwned } of this.lists) {
      if (!isOwned) continue;
      for (const item of (from as unknown as Lists)[name]!) to.addPart(name, item.createDuplicate(idMap));
    }
  }

  refresh(part: CPartObject, change: Pick<CChangesBase, 'Type'>, notice: string | undefined): void {
    if (this.types.has(change.Type)) tell(part, notice);
    else this.single.refresh(part, change);
  }
}

const tell = (part: object, notice: string | undefined): void => {
  if (notice) (part as Record<string, () => void>)[notice]!();
};

/**
 * The base class of a kind of part: each field has a setter that records the change, and tells the part of it by the
 * method that the notice names; lists change by `addPart` and `removePart`.
 */
export function partObject<
  Numbers extends ChangeNumbers,
  Table extends PartTable<keyof Numbers & string>,
  Shared extends CPartObject = CPartObject,
>(
  objectType: number,
  numbers: Numbers,
  table: Table,
  notice?: string,
  SharedClass: abstract new () => Shared = CPartObject as unknown as abstract new () => Shared,
): new () => Shared & PartMembers<Table> {
  const fields = new PartFields(numbers, table, notice);

  class Part extends (SharedClass as unknown as new () => CPartObject) {
    constructor() {
      super();
      fields.start(this);
    }

    override getObjectType(): number {
      return objectType;
    }

    override fillObject(copy: this, idMap?: IdMap): void {
      super.fillObject(copy, idMap);
      fields.copy(this, copy, idMap);
    }

    override Refresh_RecalcData(change: Pick<CChangesBase, 'Type'>): void {
      super.Refresh_RecalcData(change);
      fields.refresh(this, change, notice);
    }

    override addPart(name: string, item: CPartObject, position?: number): void {
      const list = fields.lists.find((field) => field.name === name);
      if (!list) {
        super.addPart(name, item, position);
        return;
      }
      const items = (this as unknown as Lists)[name]!;
      const at = position ?? items.length;
      if (History.CanAddChanges()) History.Add(new CChangesDrawingsContent(this, list.add, at, [item], true));
      items.splice(at, 0, item);
      if (list.isOwned) this.setParentToChild(item);
      tell(this, notice);
    }

    override removePart(name: string, position: number): CPartObject | null {
      const list = fields.lists.find((field) => field.name === name);
      if (!list) return super.removePart(name, position);
      const items = (this as unknown as Lists)[name]!;
      const item = items[position];
      if (!item) return null;
      if (History.CanAddChanges()) History.Add(new CChangesDrawingsContent(this, list.remove, position, [item], false));
      items.splice(position, 1);
      if (list.isOwned) item.setParent(null);
      tell(this, notice);
      return item;
    }
  }
  fields.addSetters(Part.prototype);
  return Part as unknown as new () => Shared & PartMembers<Table>;
}

/** Makes the classes known under their object types, so that co-authors get their objects. */
export function registerParts(...Classes: readonly (new () => CPartObject)[]): void {
  for (const Class of Classes)
    registerObjectClass(Class.prototype.getObjectType(), () => new Class() as unknown as WholeObject);
}
