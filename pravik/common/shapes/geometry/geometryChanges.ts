/*
 * Declares the changes of a Geometry that history can undo, redo and store. Each one keeps the
 * values it needs, applies them to the geometry's lists and fields, and writes them to a binary
 * stream that it later reads back in the same order. Shared lists of field names drive both
 * writing and reading, so the two cannot drift apart. Every change is tied to its history number
 * while the module loads.
 */
import {
  historyitem_GeometryAddAdj,
  historyitem_GeometryAddCnx,
  historyitem_GeometryAddGuide,
  historyitem_GeometryAddHandlePolar,
  historyitem_GeometryAddHandleXY,
  historyitem_GeometryAddPath,
  historyitem_GeometryAddRect,
  historyitem_GeometrySetPreset,
} from '../../base/codes/historyItems.ts';
import type { CMemory } from '../../base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../base/memory/FT_Stream2.ts';
import { text } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { readString, writeString } from '../../format/base/historyValues.ts';
import { CChangesBase, registerChange } from '../../history/changes/CChangesBase.ts';
import { propertyChange } from '../../history/changes/CChangesBaseProperty.ts';
import { CChangesContentBase } from '../../history/changes/CChangesContentBase.ts';
import type { PolarHandle, XYHandle } from './formulas.ts';
import type { Geometry, GuideInfo, TextRect } from './Geometry.ts';

type Text = string | null | undefined;
type Texts<Name extends string> = Record<Name, Text>;

/**
 * Only the values are written, not their names. Reading therefore needs the same list in the same
 * order.
 */
export function writeTexts<Name extends string>(writer: CMemory, names: readonly Name[], texts: Texts<Name>): void {
  for (const name of names) writeString(writer, texts[name]);
}

export const readTexts = <Name extends string>(reader: FT_Stream2, names: readonly Name[]): Texts<Name> =>
  Object.fromEntries(names.map((name) => [name, readString(reader)])) as Texts<Name>;

/**
 * The order of the names in these lists is the order of the values in the stream, so moving,
 * adding or dropping one changes how stored data is read. The handle lists also say which fields
 * make two handles equal.
 */
export const xyNames = ['gdRefX', 'minX', 'maxX', 'gdRefY', 'minY', 'maxY', 'posX', 'posY'] as const;
export const polarNames = ['gdRefR', 'minR', 'maxR', 'gdRefAng', 'minAng', 'maxAng', 'posX', 'posY'] as const;
export const rectNames = ['l', 't', 'r', 'b'] as const;
export const siteNames = ['ang', 'x', 'y'] as const;
export const guideOperands = ['x', 'y', 'z'] as const;

const rectKind: FieldKind<TextRect<Text>> = {
  // A shallow copy is enough, as the four sides are plain texts.
  copy: (rect) => ({ ...rect }),
  isEqual: (first, second) => rectNames.every((name) => first[name] === second[name]),
  write: (writer, rect) => writeTexts(writer, rectNames, rect),
  read: (reader) => readTexts(reader, rectNames),
};

export const CChangesGeometryPreset = propertyChange(
  historyitem_GeometrySetPreset,
  text,
  (geometry: Geometry, value) => {
    geometry.preset = value ?? null;
  },
);

export const CChangesGeometryRect = propertyChange(
  historyitem_GeometryAddRect,
  rectKind,
  (geometry: Geometry, value) => {
    // A missing rectangle is kept as undefined, whereas a missing preset above becomes null.
    geometry.rectS = value ?? undefined;
  },
);

/** An adjust value that was set, with what stood there before. */
export class CChangesGeometryAddAdj extends CChangesBase<Geometry> {
  Name: string;
  /**
   * Null means that the name had no value before; Undo then removes it altogether.
   */
  OldValue: string | null;
  NewValue: string;
  /**
   * Whether avLst had an entry for the name before. False and undefined act alike in Undo.
   */
  OldAvValue: boolean | undefined;

  /**
   * The defaults allow a change to be made from the geometry alone and filled by ReadFromBinary.
   */
  constructor(geometry: Geometry, name = '', oldValue: string | null = null, newValue = '', oldAvValue?: boolean) {
    super(geometry);
    this.Name = name;
    this.OldValue = oldValue;
    this.NewValue = newValue;
    this.OldAvValue = oldAvValue;
  }

  Undo(): void {
    const { Class, Name } = this;
    if (this.OldValue === null) {
      delete Class.gdLst[Name];
      delete Class.avLst[Name];
    } else {
      // The old value is set first and the entry in avLst removed after it, so nothing that
      // setting leaves there remains. Going from 16667 to 50000 with OldAvValue false, Undo brings
      // back 16667 without an entry.
      Class.setAdjustNumber(Name, this.OldValue);
      if (!this.OldAvValue) delete Class.avLst[Name];
    }
  }

  Redo(): void {
    this.Class.setAdjustNumber(this.Name, this.NewValue);
  }

  WriteToBinary(writer: CMemory): void {
    writer.WriteString2(this.Name);
    // Only the old value may be null, so it alone goes through writeString.
    writeString(writer, this.OldValue);
    writer.WriteString2(this.NewValue);
    writer.WriteBool(this.OldAvValue);
  }

  ReadFromBinary(reader: FT_Stream2): void {
    this.Name = reader.GetString2();
    // Undo compares with null strictly; an undefined left here would be taken for a value to set
    // back.
    this.OldValue = readString(reader) ?? null;
    this.NewValue = reader.GetString2();
    this.OldAvValue = reader.GetBool();
  }

  CreateReverseChange(): CChangesGeometryAddAdj | null {
    // A value that was not there before cannot be set back by another value.
    if (this.OldValue === null) return null;
    // Old and new value change places. The last argument is true because the name has its entry by
    // then, and undoing the reversed change must keep it.
    return new CChangesGeometryAddAdj(this.Class, this.Name, this.NewValue, this.OldValue, true);
  }

  Copy(): this {
    const { Class, Name, OldValue, NewValue, OldAvValue } = this;
    return new CChangesGeometryAddAdj(Class, Name, OldValue, NewValue, OldAvValue) as this;
  }
}
registerChange(historyitem_GeometryAddAdj, CChangesGeometryAddAdj);

/** A handle that was added, or, reversed, taken out. */
abstract class HandleChange<Name extends string, Handle extends Texts<Name>> extends CChangesBase<Geometry> {
  bReverse: boolean;
  protected handle: Handle;

  constructor(geometry: Geometry, handle: Handle = {} as Handle, isReverse = false) {
    super(geometry);
    // Copied, so that later edits of the caller's object do not reach the change.
    this.handle = { ...handle };
    this.bReverse = isReverse;
  }

  /**
   * Subclasses supply both as getters. The list is thus looked up on the geometry at each use and
   * is the array it holds at that time.
   */
  protected abstract readonly names: readonly Name[];
  protected abstract readonly list: Texts<Name>[];

  /** Takes out every handle with the same texts. */
  protected remove(): void {
    const { list, names, handle } = this;
    // Runs from the end, since splice moves the later items down and a forward loop would skip the
    // one after each removed handle.
    for (let i = list.length - 1; i >= 0; i--) {
      // biome-ignore lint/suspicious/noDoubleEquals: a text of digits equals its number
      if (names.every((name) => list[i]![name] == handle[name])) list.splice(i, 1);
    }
  }

  /**
   * Adds a copy at the end of the list, so the change and the geometry never share a handle. The
   * former position is not kept: a handle taken out and restored comes last.
   */
  private apply(adds: boolean): void {
    if (adds) this.list.push({ ...this.handle });
    else this.remove();
  }

  /**
   * For an addition bReverse is false, so Redo adds and Undo removes; for a reversed change the
   * two swap roles.
   */
  Undo(): void {
    this.apply(this.bReverse);
  }

  Redo(): void {
    this.apply(!this.bReverse);
  }

  WriteToBinary(writer: CMemory): void {
    writeTexts(writer, this.names, this.handle);
    writer.WriteBool(this.bReverse);
  }

  ReadFromBinary(reader: FT_Stream2): void {
    this.handle = readTexts(reader, this.names) as Handle;
    this.bReverse = reader.GetBool();
  }

  /**
   * Builds a change of the same subclass through its constructor. A subclass must therefore keep
   * the parameters geometry, handle and isReverse in this order.
   */
  private like(isReverse: boolean): this {
    type Like = new (geometry: Geometry, handle: Handle, isReverse: boolean) => this;
    return new (this.constructor as Like)(this.Class, this.handle, isReverse);
  }

  CreateReverseChange(): this {
    return this.like(!this.bReverse);
  }

  Copy(): this {
    return this.like(this.bReverse);
  }
}

export class CChangesGeometryAddHandleXY extends HandleChange<(typeof xyNames)[number], XYHandle<Text>> {
  protected get names(): typeof xyNames {
    return xyNames;
  }

  protected get list(): XYHandle<Text>[] {
    return this.Class.ahXYLstInfo;
  }

  /**
   * Opens the protected removal to callers. It takes out the matching handles at once, whatever
   * bReverse says.
   */
  RemoveHandleXY(): void {
    this.remove();
  }
}
registerChange(historyitem_GeometryAddHandleXY, CChangesGeometryAddHandleXY);

export class CChangesGeometryAddHandlePolar extends HandleChange<(typeof polarNames)[number], PolarHandle<Text>> {
  protected get names(): typeof polarNames {
    return polarNames;
  }

  protected get list(): PolarHandle<Text>[] {
    return this.Class.ahPolarLstInfo;
  }

  RemoveHandlePolar(): void {
    this.remove();
  }
}
registerChange(historyitem_GeometryAddHandlePolar, CChangesGeometryAddHandlePolar);

export function writeGuide(writer: CMemory, guide: GuideInfo): void {
  writer.WriteString2(guide.name);
  writer.WriteLong(guide.formula);
  writeTexts(writer, guideOperands, guide);
}

/**
 * The properties are evaluated from top to bottom, and each read moves the stream on. Their order
 * must stay that of writeGuide: name, formula, then x, y and z.
 */
export const readGuide = (reader: FT_Stream2): GuideInfo => ({
  name: reader.GetString2(),
  formula: reader.GetLong(),
  ...readTexts(reader, guideOperands),
});

type ItemList = 'gdLstInfo' | 'cnxLstInfo' | 'pathLst';

/** Declares the addition of items to one of the geometry's lists. Paths travel by their ids, the others by value. */
function itemChange<List extends ItemList>(
  type: number,
  list: List,
  write?: (writer: CMemory, item: Geometry[List][number]) => void,
  read?: (reader: FT_Stream2) => Geometry[List][number],
): new (
  geometry: Geometry,
  position?: number,
  items?: object[],
) => CChangesContentBase<Geometry, object> {
  // Every call of itemChange makes a class of its own, bound to its list and its way of writing
  // and reading.
  class ItemChange extends CChangesContentBase<Geometry, object> {
    /**
     * Hands out the geometry's own array, not a copy.
     */
    protected private_GetChangedArray(): object[] {
      return this.Class[list];
    }

    /**
     * Without a function of its own the item is left to the base class. Give write and read
     * together or not at all, or the two sides would not match.
     */
    protected override private_WriteItem(writer: CMemory, item: object): void {
      if (write) write(writer, item as Geometry[List][number]);
      else super.private_WriteItem(writer, item);
    }

    protected override private_ReadItem(reader: FT_Stream2): object | null {
      return read ? read(reader) : super.private_ReadItem(reader);
    }
  }
  // Registers as a side effect, so building the table below is what makes these three changes
  // known.
  registerChange(type, ItemChange);
  return ItemChange;
}

/**
 * Looks up the class by the history number of the addition. The cast makes position and items
 * required, although the classes themselves accept a geometry alone.
 */
export const CChangesGeometryAddItem = {
  [historyitem_GeometryAddGuide]: itemChange(historyitem_GeometryAddGuide, 'gdLstInfo', writeGuide, readGuide),
  [historyitem_GeometryAddCnx]: itemChange(
    historyitem_GeometryAddCnx,
    'cnxLstInfo',
    (writer, site) => writeTexts(writer, siteNames, site),
    (reader) => readTexts(reader, siteNames),
  ),
  [historyitem_GeometryAddPath]: itemChange(historyitem_GeometryAddPath, 'pathLst'),
} as Record<
  number,
  new (
    geometry: Geometry,
    position: number,
    items: object[],
  ) => CChangesContentBase<Geometry, object>
>;
