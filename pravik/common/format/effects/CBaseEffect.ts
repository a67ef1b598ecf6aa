import type { CMemory } from '../../base/memory/CMemory.ts';
import type { FieldKind, Fields } from '../../base/records/record.ts';
import { FormatRecord, formatRecord } from '../base/formatRecord.ts';

/** What changes how a drawing or a picture looks, beyond its fill and outline. */
export abstract class CBaseEffect extends FormatRecord {
  /** The kind of effect, an `EFFECT_TYPE_` number. `effectRecord` puts it on the prototype. */
  declare readonly Type: number;

  /** The effect's kind goes first. A reader takes it to make the record, which then reads its fields. */
  override Write_ToBinary(writer: CMemory): void {
    writer.WriteLong(this.Type);
    super.Write_ToBinary(writer);
  }
}

const effectClasses = new Map<number, new () => CBaseEffect>();

/** The base class of one kind of effect. */
export function effectRecord<Table extends Fields>(type: number, table: Table) {
  const Base = formatRecord(table, CBaseEffect);
  Object.defineProperty(Base.prototype, 'Type', { value: type });
  return Base;
}

export function registerEffects(classes: readonly (new () => CBaseEffect)[]): void {
  for (const Class of classes) effectClasses.set(Class.prototype.Type, Class);
}

/** A fresh effect of a kind, to be filled by its reader; nothing for an unknown kind. */
export function createEffect(type: number): CBaseEffect | undefined {
  const Class = effectClasses.get(type);
  return Class && new Class();
}

/** Effects in order. Reading ends at the first of a kind that nobody knows: its length is unknown too. */
export const effectList: FieldKind<CBaseEffect[]> = {
  copy: (effects) => effects.map((effect) => effect.createDuplicate()),
  isEqual: (first, second) =>
    first.length === second.length && first.every((effect, i) => effect.IsIdentical(second[i])),
  write(writer, effects) {
    writer.WriteLong(effects.length);
    for (const effect of effects) effect.Write_ToBinary(writer);
  },
  read(reader) {
    const effects: CBaseEffect[] = [];
    for (let count = reader.GetLong(); count > 0; count--) {
      const effect = createEffect(reader.GetLong());
      if (!effect) break;
      effect.Read_FromBinary(reader);
      effects.push(effect);
    }
    return effects;
  },
};
