import { g_oTableId, History } from '../../base/globals.ts';
import type { FieldKind } from '../../base/records/record.ts';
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
}

export const recorded = <T>(change: number, kind: FieldKind<T>): RecordedField<T> => ({ change, kind });

// biome-ignore lint/suspicious/noExplicitAny: a table holds fields of every value
type RecordedFields = Record<string, RecordedField<any>>;

type ValueOf<Field> = Field extends RecordedField<infer T> ? T | null : never;

type Members<Table extends RecordedFields> = { -readonly [Name in keyof Table]: ValueOf<Table[Name]> } & {
  [Name in keyof Table & string as `set${Capitalize<Name>}`]: (value: ValueOf<Table[Name]> | undefined) => void;
};

type Values = Record<string, unknown>;
type Setters = Record<string, (value: unknown) => void>;

/**
 * The base class of an object with an id whose fields are changed one by one: each field has a setter that records the
 * change, and a copy is filled through the setters too. An unset field is null.
 * `class CXfrm extends formatObject(historyitem_type_Xfrm, { offX: recorded(historyitem_Xfrm_SetOffX, double), … }) {}`
 */
export function formatObject<Table extends RecordedFields>(
  objectType: number,
  table: Table,
): new () => CBaseFormatObject & Members<Table> {
  const fields = Object.entries(table).map(([name, { change, kind }]) => ({
    name,
    setter: `set${name[0]!.toUpperCase()}${name.slice(1)}`,
    kind: kind as FieldKind<unknown>,
    Change: propertyChange(change, kind as FieldKind<unknown>, (owner: object, value) => {
      (owner as Values)[name] = value ?? null;
    }) as PropertyChangeClass<object, unknown>,
  }));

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
        const copied =
          value === null
            ? null
            : 'isOwnedObject' in kind
              ? (value as OwnedObject).createDuplicate(idMap)
              : kind.copy(value);
        (copy as unknown as Setters)[setter]!(copied);
      }
    }
  }
  for (const { name, setter, kind, Change } of fields) {
    Object.defineProperty(Base.prototype, setter, {
      writable: true,
      value(this: Values, newValue: unknown) {
        const value = newValue ?? null;
        if (History.CanAddChanges()) History.Add(new Change(this, this[name], value));
        this[name] = value;
        if ('isOwnedObject' in kind) (value as OwnedObject | null)?.setParent?.(this);
      },
    });
  }
  return Base as unknown as new () => CBaseFormatObject & Members<Table>;
}
