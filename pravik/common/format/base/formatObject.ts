import { g_oTableId, History } from '../../base/globals.ts';
import type { FieldKind } from '../../base/records/record.ts';
import type { CChangesBase } from '../../history/changes/CChangesBase.ts';
import { type PropertyChangeClass, propertyChange } from '../../history/changes/CChangesBaseProperty.ts';
import { CBaseFormatObject, type IdMap } from './CBaseObject.ts';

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
type RecordedFields = Record<string, RecordedField<any>>;

type ValueOf<Field> = Field extends RecordedField<infer T> ? T | null : never;

type Members<Table extends RecordedFields> = { -readonly [Name in keyof Table]: ValueOf<Table[Name]> } & {
  [Name in keyof Table & string as `set${Capitalize<Name>}`]: (value: ValueOf<Table[Name]> | undefined) => void;
};

type Values = Record<string, unknown>;
type Setters = Record<string, (value: unknown) => void>;
type Notices = Record<string, (() => void) | undefined>;

/** What the history asks of every object with recorded setters. */
interface RecordedObject {
  /** Passes on that a field changed: by a command, an undo, a redo or a co-author. */
  Refresh_RecalcData(change: Pick<CChangesBase, 'Type'>): void;
}

/**
 * The base class of an object with an id whose fields are changed one by one: each field has a setter that records the
 * change, and a copy is filled through the setters too. An unset field is null.
 * `class CXfrm extends formatObject(historyitem_type_Xfrm, { offX: recorded(historyitem_Xfrm_SetOffX, double), … }) {}`
 */
export function formatObject<Table extends RecordedFields>(
  objectType: number,
  table: Table,
): new () => CBaseFormatObject & RecordedObject & Members<Table> {
  const fields = Object.entries(table).map(([name, { change, kind, notice }]) => ({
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
  const notices = new Map(Object.values(table).map(({ change, notice }) => [change, notice]));

  class Base extends CBaseFormatObject {
    constructor() {
      super();
      for (const { name } of fields) (this as unknown as Values)[name] = null;
    }

    override getObjectType(): number {
      return objectType;
    }

    override fillObject(copy: this, idMap?: IdMap): void {
      for (const { name, setter, kind } of fields) {
        const value = (this as unknown as Values)[name];
        if (value === null) continue;
        const copied = 'isOwnedObject' in kind ? (value as OwnedObject).createDuplicate(idMap) : kind.copy(value);
        (copy as unknown as Setters)[setter]!(copied);
      }
    }

    Refresh_RecalcData({ Type }: Pick<CChangesBase, 'Type'>): void {
      const notice = notices.get(Type);
      if (notice) (this as unknown as Notices)[notice]?.();
    }
  }
  for (const { name, setter, kind, notice, Change } of fields) {
    Object.defineProperty(Base.prototype, setter, {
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
  return Base as unknown as new () => CBaseFormatObject & RecordedObject & Members<Table>;
}
