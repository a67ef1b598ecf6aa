import {
  historyitem_ImageShapeImageIdEnd,
  historyitem_ImageShapeImageIdPart,
  historyitem_ImageShapeImageIdStart,
} from '../../../base/codes/historyItems.ts';
import { CollaborativeEditing, History } from '../../../base/globals.ts';
import { joinBytes } from '../../../base/joinBytes.ts';
import type { CMemory } from '../../../base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../../base/memory/FT_Stream2.ts';
import { text } from '../../../base/records/kinds.ts';
import type { FieldKind } from '../../../base/records/record.ts';
import { getImageFromChanges } from '../../getImageFromChanges.ts';
import { CChangesBase, type ChangedObject, registerChange } from '../CChangesBase.ts';
import { CChangesBaseProperty, type Maybe } from '../CChangesBaseProperty.ts';
import { bytes } from '../objectKinds.ts';

// A picture or an embedded file can be larger than one change may be when it travels. Such a value is recorded in parts
// between a start and an end. Whichever of the two is applied first, the start on a redo and the end on an undo, begins
// a list on the changed object; each part adds itself to the list; and the other one joins what the list holds.

/** The size of a part: bytes, or characters of a text. */
export const BINARY_PART_HISTORY_LIMIT = 1_048_576;

/** Where an object collects parts, and how it takes the whole. */
export interface Collector<Owner, Part> {
  get(owner: Owner): Part[] | undefined;
  set(owner: Owner, parts: Part[] | undefined): void;
  join(owner: Owner, parts: Part[]): void;
}

/** The start or the end of a value in parts. */
export abstract class CChangesPartsEdge<Owner extends object, Part> extends CChangesBase<Owner> {
  IsReverse: boolean;

  constructor(Class: Owner, IsReverse = false) {
    super(Class);
    this.IsReverse = IsReverse;
  }

  protected abstract readonly isEnd: boolean;
  protected abstract readonly collector: Collector<Owner, Part>;

  Undo(): void {
    this.apply(this.IsReverse);
  }

  Redo(): void {
    this.apply(!this.IsReverse);
  }

  private apply(isForward: boolean): void {
    const { Class, collector } = this;
    const parts = isForward === this.isEnd ? collector.get(Class) : undefined;
    if (!parts) {
      collector.set(Class, []);
      return;
    }
    collector.set(Class, undefined);
    // On an undo the last part comes first.
    collector.join(Class, isForward ? parts : parts.reverse());
  }

  /** The edge that is applied last brings the value. */
  override IsNeedRecalculate(): boolean {
    return this.isEnd;
  }

  WriteToBinary(writer: CMemory): void {
    writer.WriteBool(this.IsReverse);
  }

  ReadFromBinary(reader: FT_Stream2): void {
    this.IsReverse = reader.GetBool();
  }

  private like(isReverse: boolean): this {
    return new (this.constructor as new (Class: Owner, IsReverse: boolean) => this)(this.Class, isReverse);
  }

  CreateReverseChange(): this {
    return this.like(!this.IsReverse);
  }

  Copy(): this {
    return this.like(this.IsReverse);
  }
}

/** One part, with what the value had there before. */
export abstract class CChangesPart<Owner extends object, Part> extends CChangesBaseProperty<Owner, Part> {
  protected abstract readonly collector: Collector<Owner, Part>;

  protected private_SetValue(part: Maybe<Part>): void {
    if (part !== null && part !== undefined) this.collector.get(this.Class)?.push(part);
  }

  /** Every part counts: none makes the one before it obsolete. */
  override Merge(): boolean {
    return true;
  }

  override IsNeedRecalculate(): boolean {
    return false;
  }
}

/** An object with binary data of its own, such as an embedded file. */
export interface BinaryDataOwner extends ChangedObject {
  partsOfBinaryData?: Uint8Array[];
  setBinaryDataToClass(data: Uint8Array): void;
}

const binaryData: Collector<BinaryDataOwner, Uint8Array> = {
  get: (owner) => owner.partsOfBinaryData,
  set(owner, parts) {
    if (parts) owner.partsOfBinaryData = parts;
    else delete owner.partsOfBinaryData;
  },
  join(owner, parts) {
    owner.setBinaryDataToClass(joinBytes(parts));
  },
};

// Each kind of data has three numbers of its own: its classes derive from these.

export class CChangesStartBinaryData extends CChangesPartsEdge<BinaryDataOwner, Uint8Array> {
  protected readonly isEnd = false;
  protected readonly collector = binaryData;
}

export class CChangesPartBinaryData extends CChangesPart<BinaryDataOwner, Uint8Array> {
  protected readonly kind = bytes;
  protected readonly collector = binaryData;
}

export class CChangesEndBinaryData extends CChangesPartsEdge<BinaryDataOwner, Uint8Array> {
  protected readonly isEnd = true;
  protected readonly collector = binaryData;
}

/** A value before and after its change, cut into pairs of parts. A part past the end of the shorter one is empty. */
export function cutIntoParts<Value extends { readonly length: number; slice(start: number, end: number): Value }>(
  before: Value,
  after: Value,
  size = BINARY_PART_HISTORY_LIMIT,
): [before: Value, after: Value][] {
  const count = Math.ceil(Math.max(before.length, after.length) / size);
  return Array.from({ length: count }, (_, i) => [
    before.slice(i * size, (i + 1) * size),
    after.slice(i * size, (i + 1) * size),
  ]);
}

/** Records the change of binary data, with the three classes that the kind of data has. */
export function addBinaryDataToHistory(
  owner: BinaryDataOwner,
  before: Uint8Array,
  after: Uint8Array,
  Start: new (owner: BinaryDataOwner) => CChangesStartBinaryData,
  Part: new (owner: BinaryDataOwner, before: Uint8Array, after: Uint8Array) => CChangesPartBinaryData,
  End: new (owner: BinaryDataOwner) => CChangesEndBinaryData,
): void {
  History.Add(new Start(owner));
  for (const [oldPart, newPart] of cutIntoParts(before, after)) History.Add(new Part(owner, oldPart, newPart));
  History.Add(new End(owner));
}

/** A picture. Its id can hold the whole picture as text. */
interface PictureOwner extends ChangedObject {
  _chunkedRaster?: string[];
  blipFill?: { RasterImageId?: string; createDuplicate(): NonNullable<PictureOwner['blipFill']> } | null;
}

const imageId: Collector<PictureOwner, string> = {
  get: (owner) => owner._chunkedRaster,
  set(owner, parts) {
    if (parts) owner._chunkedRaster = parts;
    else delete owner._chunkedRaster;
  },
  join(owner, parts) {
    if (!owner.blipFill || parts.length === 0) return;
    const id = parts.join('');
    // The fill is that of a recorded change, which is to stay without the id.
    owner.blipFill = owner.blipFill.createDuplicate();
    owner.blipFill.RasterImageId = getImageFromChanges(id) || id;
    if (owner.blipFill.RasterImageId) CollaborativeEditing?.Add_NewImage(owner.blipFill.RasterImageId);
  },
};

export class CChangesImageIdStart extends CChangesPartsEdge<PictureOwner, string> {
  protected readonly isEnd = false;
  protected readonly collector = imageId;
}
registerChange(historyitem_ImageShapeImageIdStart, CChangesImageIdStart);

export class CChangesDrawingsImageRasterImageIdPart extends CChangesPart<PictureOwner, string> {
  protected readonly kind: FieldKind<string> = text;
  protected readonly collector = imageId;

  constructor(Class: PictureOwner, New?: Maybe<string>, Old?: Maybe<string>) {
    super(Class, Old, New);
  }

  protected override like(Old: Maybe<string>, New: Maybe<string>): this {
    return new CChangesDrawingsImageRasterImageIdPart(this.Class, New, Old) as this;
  }
}
registerChange(historyitem_ImageShapeImageIdPart, CChangesDrawingsImageRasterImageIdPart);

export class CChangesImageIdEnd extends CChangesPartsEdge<PictureOwner, string> {
  protected readonly isEnd = true;
  protected readonly collector = imageId;
}
registerChange(historyitem_ImageShapeImageIdEnd, CChangesImageIdEnd);
