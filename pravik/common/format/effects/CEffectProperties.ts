import { nested } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { formatRecord } from '../base/formatRecord.ts';
import { CEffectLst } from './CEffectLst.ts';
import { effectContainer } from './effects.ts';

const effectLst: FieldKind<CEffectLst> = {
  ...nested<CEffectLst>(() => CEffectLst),
  overlay(own, other) {
    const effects = own.createDuplicate();
    effects.merge(other);
    return effects;
  },
};

/** The effects of a drawing: as a list or as a container, of which the list counts where both are present. */
export class CEffectProperties extends formatRecord({ EffectLst: effectLst, EffectDag: effectContainer }) {}

export const effectProperties: FieldKind<CEffectProperties> = nested<CEffectProperties>(() => CEffectProperties);
