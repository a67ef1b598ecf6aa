import type { CMemory } from '../base/memory/CMemory.ts';
import type { FT_Stream2 } from '../base/memory/FT_Stream2.ts';
import { readFields, writeFields } from '../base/records/record.ts';
import { WordRecord } from '../base/records/wordRecord.ts';
import { ReviewInfo } from './ReviewInfo.ts';

/**
 * Properties whose change can be tracked: they keep what they were before, and who changed them. Neither is inherited,
 * compared or merged, and a copy has them only on demand.
 */
export class TrackedRecord extends WordRecord {
  PrChange: this | undefined = undefined;
  ReviewInfo: ReviewInfo | undefined = undefined;

  override Copy(withPrChange = false): this {
    const copy = super.Copy();
    if (withPrChange && this.PrChange) {
      copy.PrChange = this.PrChange.Copy();
      copy.ReviewInfo = this.ReviewInfo?.Copy();
    }
    return copy;
  }

  HavePrChange(): boolean {
    return this.PrChange !== undefined && this.PrChange !== null;
  }

  SetPrChange(PrChange: this | undefined, info: ReviewInfo | undefined): void {
    this.PrChange = PrChange;
    this.ReviewInfo = info;
  }

  RemovePrChange(): void {
    this.SetPrChange(undefined, undefined);
  }

  /** Keeps the properties as they are now, ahead of a change of the current user. */
  AddPrChange(): void {
    const info = new ReviewInfo();
    info.Update();
    this.SetPrChange(this.Copy(), info);
  }

  override Write_ToBinary(writer: CMemory): void {
    const { PrChange, ReviewInfo: info } = this;
    writeFields(this.code, writer, this, {
      isSet: Boolean(PrChange && info),
      write() {
        PrChange?.Write_ToBinary(writer);
        info?.Write_ToBinary(writer);
      },
    });
  }

  override Read_FromBinary(reader: FT_Stream2): void {
    readFields(this.code, reader, this, () => {
      const PrChange = new (this.constructor as new () => this)();
      PrChange.Read_FromBinary(reader);
      this.SetPrChange(PrChange, ReviewInfo.fromBinary(reader));
    });
  }
}
