import type { CUniColor } from '../colors/CUniColor.ts';
import type { CEffectLst } from '../effects/CEffectLst.ts';
import type { CEffectProperties } from '../effects/CEffectProperties.ts';
import type { CEffectContainer } from '../effects/effects.ts';
import type { FmtScheme } from '../theme/FmtScheme.ts';
import type { PptyReader, PptyWriter } from './ppty.ts';

// What the parts of themes ask of the presentation reader and writer beyond plain values.

export interface PptyPartReader extends PptyReader {
  ReadUniColor(): CUniColor | null;
  ReadEffectProperties(): CEffectProperties | null;
  ReadFmtScheme(scheme: FmtScheme): void;
}

export interface PptyPartWriter extends PptyWriter {
  /** Writes a record of the type whose body the function writes. */
  WriteRecord1<T>(type: number, value: T, write: (value: T) => void): void;
  WriteBuffer(bytes: Uint8Array): void;
  WriteUniColor(color: CUniColor): void;
  WriteEffectLst(effects: CEffectLst): void;
  WriteEffectDag(effects: CEffectContainer): void;
  WriteFmtScheme(scheme: FmtScheme): void;
}
