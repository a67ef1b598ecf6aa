import { g_oTableId, History } from '../../base/globals.ts';
import type { Keeping } from '../../base/records/keptItems.ts';
import type { FieldKind } from '../../base/records/record.ts';
import type { CChangesBase } from '../../history/changes/CChangesBase.ts';
import { type PropertyChangeClass, propertyChange } from '../../history/changes/CChangesBaseProperty.ts';
import type { IdMap } from './CBaseObject.ts';

/** Another object with an id, owned by this one: changes and co-authors name it by its id, copies copy it. */
export interface OwnedObjectKind<T> extends FieldKind<T> {
  readonly isOwnedObject: true;
}

interface OwnedObject {
  Get_Id(): string;
  createDuplicate(idMap?: IdMap): OwnedObject;
  setParent?(parent: object | null): void;
  parent?: object | null;
}

export function ownedObject<T extends OwnedObject>(): OwnedObjectKind<T> {
  return {
    isOwnedObject: true,
    copy: (value) => value.createDuplicate() as T,
    isEqual: Object.is,
    write: (writer, value) => writer.WriteString2(value.Get_Id()),
    read: (reader) => g_oTableId.Get_ById<T>(reader.GetString2()) as T,
  };
}

/** A field whose changes are recorded under a number of their own. */
export interface RecordedField<T> {
  readonly change: number;
  readonly kind: FieldKind<T>;
  /** The method of the object that hears of every change of the field, whoever makes it. */
  readonly notice: string | undefined;
}

export const recorded = <T>(change: number, kind: FieldKind<T>, notice?: string): RecordedField<T> => ({
  change,
  kind,
  notice,
});

// biome-ignore lint/suspicious/noExplicitAny: a table holds fields of every value
export type RecordedTable = Record<string, RecordedField<any>>;

type ValueOf<Field> = Field extends RecordedField<infer T> ? T | null : never;

/** The fields of a table with their setters. */
export type RecordedMembers<Table extends RecordedTable> = { -readonly [Name in keyof Table]: ValueOf<Table[Name]> } & {
  [Name in keyof Table & string as `set${Capitalize<Name>}`]: (value: ValueOf<Table[Name]> | undefined) => void;
};

type Values = Record<string, unknown>;
type Setters = Record<string, (value: unknown) => void>;
type Notices = Record<string, (() => void) | undefined>;

interface Field {
  name: string;
  setter: string;
  kind: FieldKind<unknown>;
  notice: string | undefined;
  Change: PropertyChangeClass<object, unknown>;
}

/** Fields that are changed one by one: each has a setter that records the change. An unset field is null. */
export class RecordedFields {
  private readonly fields: readonly Field[];
  private readonly notices: ReadonlyMap<number, string | undefined>;

  constructor(table: RecordedTable) {
    this.fields = Object.entries(table).map(([name, { change, kind, notice }]) => ({
      name,
      setter: `set${name[0]!.toUpperCase()}${name.slice(1)}`,
      kind: kind as FieldKind<unknown>,
      notice,
      Change: propertyChange(change, kind as FieldKind<unknown>, (owner: object, value) => {
        (owner as Values)[name] = value ?? null;
        // The object that a co-author sets was made there, and knows no owner here.
        if (value && 'isOwnedObject' in kind) (value as OwnedObject).parent = owner;
      }) as PropertyChangeClass<object, unknown>,
    }));
    this.notices = new Map(Object.values(table).map(({ change, notice }) => [change, notice]));
  }

  /** Puts the setters on a class. */
  addSetters(prototype: object): void {
    for (const { name, setter, kind, notice, Change } of this.fields) {
      Object.defineProperty(prototype, setter, {
        writable: true,
        value(this: Values, newValue: unknown) {
          const value = newValue ?? null;
          if (History.CanAddChanges()) History.Add(new Change(this, this[name], value));
          this[name] = value;
          if ('isOwnedObject' in kind) (value as OwnedObject | null)?.setParent?.(this);
          if (notice) (this as Notices)[notice]?.();
        },
      });
    }
  }

  /** What a new object begins with. */
  unset(object: object): void {
    for (const { name } of this.fields) (object as Values)[name] = null;
    (object as Keeping).kept = undefined;
  }

  /** Copies what is set, by the setters of the copy. A copy of another class takes what it has a place for. */
  copy(from: object, to: object, idMap?: IdMap): void {
    (to as Keeping).kept = (from as Keeping).kept;
    for (const { name, setter, kind } of this.fields) {
      const value = (from as Values)[name];
      if (value === null || !(setter in to)) continue;
      const copied = 'isOwnedObject' in kind ? (value as OwnedObject).createDuplicate(idMap) : kind.copy(value);
      (to as Setters)[setter]!(copied);
    }
  }

  /** Tells the object that a field changed: by a command, an undo, a redo or a co-author. */
  refresh(object: object, { Type }: Pick<CChangesBase, 'Type'>): void {
    const notice = this.notices.get(Type);
    if (notice) (object as Notices)[notice]?.();
  }
}
