/*
 * Records a switch between two states of tracked formatting, so that it can be undone, redone,
 * reversed, copied and sent as bytes. Subclasses supply `create`, which makes the formatting to
 * read into, and `set`, which puts a state on the owner. Undo and Redo differ only in the state
 * that they hand to `set`.
 */
import type { CMemory } from '../base/memory/CMemory.ts';
import type { FT_Stream2 } from '../base/memory/FT_Stream2.ts';
import type { FieldKind } from '../base/records/record.ts';
import { CChangesBase } from '../history/changes/CChangesBase.ts';
import { ReviewInfo } from './ReviewInfo.ts';

export const reviewInfo: FieldKind<ReviewInfo> = {
  copy: (info) => info.Copy(),
  // The time counts here, because IsEqual includes it unless told otherwise.
  isEqual: (first, second) => first.IsEqual(second),
  write: (writer, info) => info.Write_ToBinary(writer),
  read: (reader) => ReviewInfo.fromBinary(reader),
};

interface Formatting {
  Write_ToBinary(writer: CMemory): void;
  Read_FromBinary(reader: FT_Stream2): void;
}

/** What formatting was before a tracked change, and who changed it. */
export interface TrackedFormatting<Pr> {
  PrChange: Pr | undefined;
  ReviewInfo: ReviewInfo | undefined;
}

/**
 * One object shared by all changes that leave a state out, so nobody may write to it; reading
 * spreads it into a new one first.
 */
const none = { PrChange: undefined, ReviewInfo: undefined };

/** Starts or drops a tracked change of formatting. Each of the four parts may be missing: a bit tells for each. */
export abstract class TrackedFormattingChange<Owner extends object, Pr extends Formatting> extends CChangesBase<Owner> {
  Old: TrackedFormatting<Pr>;
  New: TrackedFormatting<Pr>;

  constructor(owner: Owner, Old: TrackedFormatting<Pr> = none, New: TrackedFormatting<Pr> = none) {
    super(owner);
    this.Old = Old;
    this.New = New;
  }

  protected abstract create(): Pr;
  /**
   * Gets the stored Old or New itself, not a copy: altering it would alter what a later Undo or
   * Redo restores.
   */
  protected abstract set(tracked: TrackedFormatting<Pr>): void;

  Undo(): void {
    this.set(this.Old);
  }

  Redo(): void {
    this.set(this.New);
  }

  private like(Old: TrackedFormatting<Pr>, New: TrackedFormatting<Pr>): this {
    // Relies on subclasses keeping the constructor parameters in this order.
    type Like = new (owner: Owner, Old: TrackedFormatting<Pr>, New: TrackedFormatting<Pr>) => this;
    return new (this.constructor as Like)(this.Class, Old, New);
  }

  CreateReverseChange(): CChangesBase<Owner> {
    return this.like(this.New, this.Old);
  }

  Copy(): this {
    return this.like(this.Old, this.New);
  }

  override IsNeedRecalculate(): boolean {
    return false;
  }

  private get parts(): (Pr | ReviewInfo | undefined)[] {
    return [this.New.PrChange, this.New.ReviewInfo, this.Old.PrChange, this.Old.ReviewInfo];
  }

  WriteToBinary(writer: CMemory): void {
    // A set bit marks a part that is missing. Starting a change, with both parts in New and none
    // in Old, gives 4 + 8 = 12.
    writer.WriteLong(this.parts.reduce<number>((flags, part, bit) => flags | (part ? 0 : 1 << bit), 0));
    for (const part of this.parts) part?.Write_ToBinary(writer);
  }

  ReadFromBinary(reader: FT_Stream2): void {
    const flags = reader.GetLong();
    const read = (bit: number): TrackedFormatting<Pr> => {
      const tracked: TrackedFormatting<Pr> = { ...none };
      if (!(flags & bit)) {
        tracked.PrChange = this.create();
        tracked.PrChange.Read_FromBinary(reader);
      }
      if (!(flags & (bit << 1))) tracked.ReviewInfo = ReviewInfo.fromBinary(reader);
      return tracked;
    };
    // New has bits 1 and 2, Old has 4 and 8. The order must match `parts`, as the bytes follow one
    // another without marks.
    this.New = read(1);
    this.Old = read(4);
  }
}
