import type { CMemory } from '../../common/base/memory/CMemory.ts';
import type { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { CNumberingLvl } from './CNumberingLvl.ts';

/** What a list has of its own at a level: another definition, another first number, or both. */
export class CLvlOverride {
  NumberingLvl: CNumberingLvl | null;
  Lvl: number;
  /** The number from which the level counts anew; -1 where it doesn't. */
  StartOverride: number;

  constructor(NumberingLvl?: CNumberingLvl | null, Lvl = 0, StartOverride: number | null = -1) {
    this.NumberingLvl = NumberingLvl ?? null;
    this.Lvl = Lvl;
    this.StartOverride = StartOverride ?? -1;
  }

  GetLvl(): CNumberingLvl | null {
    return this.NumberingLvl;
  }

  GetStartOverride(): number {
    return this.StartOverride;
  }

  WriteToBinary(writer: CMemory): void {
    writer.WriteBool(this.NumberingLvl !== null);
    this.NumberingLvl?.WriteToBinary(writer);
    writer.WriteLong(this.Lvl);
    writer.WriteLong(this.StartOverride);
  }

  ReadFromBinary(reader: FT_Stream2): void {
    this.NumberingLvl = null;
    if (reader.GetBool()) {
      this.NumberingLvl = new CNumberingLvl();
      this.NumberingLvl.ReadFromBinary(reader);
    }
    this.Lvl = reader.GetLong();
    this.StartOverride = reader.GetLong();
  }
}
