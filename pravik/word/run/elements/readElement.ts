import { para_Drawing } from '../../../common/base/codes/paraItems.ts';
import { g_oTableId } from '../../../common/base/globals.ts';
import type { FT_Stream2 } from '../../../common/base/memory/FT_Stream2.ts';
import type { CRunElementBase } from '../../../common/formatting/text/CRunElementBase.ts';
import { ParaFieldChar, ParaInstrText } from '../../fields/ParaFieldChar.ts';
import { CRunBreak } from './CRunBreak.ts';
import { CRunKept } from './CRunKept.ts';
import { CRunPageNum, CRunPagesCount } from './CRunPageNum.ts';
import { CRunParagraphMark } from './CRunParagraphMark.ts';
import { CRunContinuationSeparator, CRunSeparator } from './CRunSeparator.ts';
import { CRunSpace } from './CRunSpace.ts';
import { CRunTab } from './CRunTab.ts';
import { CRunText } from './CRunText.ts';

const makers = new Map<number, () => CRunElementBase>();

/** Says how an element of a kind is made when it arrives from a co-author. */
export function registerRunElement(make: () => CRunElementBase): void {
  const { Type } = make();
  if (makers.has(Type)) throw new Error(`two classes for the run element ${Type}`);
  makers.set(Type, make);
}

/** Reads what an element wrote; null for a kind that nobody knows. */
export function ReadRunElementFromBinary(reader: FT_Stream2): CRunElementBase | null {
  const type = reader.GetLong();
  // A drawing is an object of its own, which has come before.
  if (type === para_Drawing) {
    const drawing = g_oTableId.Get_ById<CRunElementBase>(reader.GetString2());
    return drawing?.Type === para_Drawing ? drawing : null;
  }
  const element = makers.get(type)?.() ?? null;
  element?.Read_FromBinary(reader);
  return element;
}

for (const make of [
  () => new CRunText(),
  () => new CRunSpace(),
  () => new CRunTab(),
  () => new CRunBreak(),
  () => new CRunParagraphMark(),
  () => new CRunPageNum(),
  () => new CRunPagesCount(),
  () => new CRunSeparator(),
  () => new CRunContinuationSeparator(),
  () => new ParaFieldChar(),
  () => new ParaInstrText(),
  () => new CRunKept(),
])
  registerRunElement(make);
