import { nested } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { FlagsRecord } from '../base/FlagsRecord.ts';
import { formatRecord } from '../base/formatRecord.ts';
import type { CBaseEffect } from './CBaseEffect.ts';
import { CBlur, CFillOverlay, CGlow, CInnerShdw, COuterShdw, CPrstShdw, CReflection, CSoftEdge } from './effects.ts';

/** The place tells the effect's class: the kind that the effect writes first is passed over. */
const slot = <T extends CBaseEffect>(Class: new () => T): FieldKind<T> => ({
  ...nested<T>(() => Class),
  read(reader) {
    reader.GetLong();
    const effect = new Class();
    effect.Read_FromBinary(reader);
    return effect;
  },
});

/** The effects of a drawing, at most one of each kind. They are always painted in this order. */
export class CEffectLst extends formatRecord(
  {
    blur: slot(CBlur),
    fillOverlay: slot(CFillOverlay),
    glow: slot(CGlow),
    innerShdw: slot(CInnerShdw),
    outerShdw: slot(COuterShdw),
    prstShdw: slot(CPrstShdw),
    reflection: slot(CReflection),
    softEdge: slot(CSoftEdge),
  },
  FlagsRecord,
) {}
