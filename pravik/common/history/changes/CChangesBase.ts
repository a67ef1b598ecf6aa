import type { CMemory } from '../../base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';

/** An object whose changes are recorded. */
export interface ChangedObject {
  Get_Id?(): string;
  GetId?(): string;
  /** Adds to the layout request what this change needs. */
  Refresh_RecalcData?(change: CChangesBase): void;
}

/** What a change is asked with when a command checks for locks of co-authors. */
export interface ChangeLockData {
  readonly document: object | null;
  locked: boolean;
  isFillingForm(): boolean;
  isSkipFormCheck(): boolean;
  lock(): void;
  isLocked(): boolean;
}

/** The co-author's colour in which received additions are marked. */
export interface ChangeColor {
  r: number;
  g: number;
  b: number;
}

/**
 * The base of every change record: it knows how to undo and redo one change of one object, and how the change travels.
 * Making the change itself is up to the caller.
 */
export abstract class CChangesBase<Owner extends object = ChangedObject> {
  /** The number of the change: stands on the prototype, put there by `registerChange`. */
  declare readonly Type: number;
  /** The changed object. */
  Class: Owner;
  /** Set on a change that came from a co-author. */
  declare FromLoad?: boolean;

  constructor(Class: Owner) {
    this.Class = Class;
  }

  abstract Undo(): void;
  abstract Redo(): void;
  abstract WriteToBinary(writer: CMemory): void;
  abstract ReadFromBinary(reader: FT_Stream2): void;
  /** The record that undoes this one, as a change of its own; null where there is none. */
  abstract CreateReverseChange(): CChangesBase<Owner> | null;
  abstract Copy(): this;

  /** Applies a co-author's change. */
  Load(_color?: ChangeColor): void {
    this.Redo();
    this.RefreshRecalcData();
  }

  GetClass(): Owner {
    return this.Class;
  }

  /** Folds a later change into this one. False when the later one makes this one obsolete. */
  Merge(_later: CChangesBase): boolean {
    return true;
  }

  RefreshRecalcData(): void {
    (this.Class as ChangedObject).Refresh_RecalcData?.(this as unknown as CChangesBase);
  }

  IsContentChange(): boolean {
    return false;
  }

  IsAdd(): boolean {
    return false;
  }

  GetItemsCount(): number {
    return 0;
  }

  /** The same change as records of one item each. */
  ConvertToSimpleChanges(): CChangesBase<Owner>[] {
    return [this];
  }

  IsDescriptionChange(): boolean {
    return false;
  }

  /** Somebody else has done the same: taking it back must not undo that. */
  isDone(): boolean {
    return false;
  }

  IsNeedRecalculate(): boolean {
    return true;
  }

  IsNeedRecalculateLineNumbers(): boolean {
    return false;
  }

  CheckLock(_lockData: ChangeLockData): void {}
}

// biome-ignore lint/suspicious/noExplicitAny: each class takes an owner of its own kind
export type ChangeClass = abstract new (owner: any, ...rest: any[]) => CChangesBase<any>;

/** The record of an arriving change, which `ReadFromBinary` fills. */
type ChangeMaker = (owner: object) => CChangesBase;

const changeClasses = new Map<number, ChangeClass>();
const changeMakers = new Map<number, ChangeMaker>();

/** Gives a class of changes its number, under which records of it are made when they arrive. */
export function registerChange(type: number, Class: ChangeClass): void {
  const known = changeClasses.get(type);
  if (known && !(Class.prototype instanceof known)) throw new Error(`two classes for the change ${type.toString(16)}`);
  changeClasses.set(type, Class);
  Object.defineProperty(Class.prototype, 'Type', { value: type, configurable: true });
  const Made = Class as unknown as new (owner: object) => CChangesBase;
  changeMakers.set(type, (owner) => new Made(owner));
}

/** The same for a class that serves several numbers, and takes the number when it is made. */
export function registerChangeMaker(type: number, make: ChangeMaker): void {
  if (changeMakers.has(type)) throw new Error(`two classes for the change ${type.toString(16)}`);
  changeMakers.set(type, make);
}

/** A record of a type, to be filled by `ReadFromBinary`; null for a number that nobody knows. */
export const createChange = (type: number, owner: object): CChangesBase | null =>
  changeMakers.get(type)?.(owner) ?? null;
