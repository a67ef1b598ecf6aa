import { c_oSerProp_rPrType as T } from '../../common/base/codes/binary/documentProperties.ts';
import { RunAttribute, RunChild } from '../../common/base/codes/binary/presentationBinary.ts';
import { type KeptItem, type KeptItems, keptOf } from '../../common/base/records/keptItems.ts';
import { keptChild, keptUnder } from '../../common/shapes/binary/DrawingRecord.ts';

// Files give letters looks that formatting has no fields for. They stay with it as they came, beside what is no look: how
// a text is checked, and what stood around it.

const looks: ReadonlySet<number> = new Set([
  T.Outline,
  T.Shadow,
  T.Emboss,
  T.Imprint,
  T.WidthPercent,
  T.KernHps,
  T.UnderlineColor,
  T.UnderlineColorTheme,
  T.Effect,
  T.Emphasis,
  T.NumForm,
  T.NumSpacing,
  T.StylisticSet,
  T.CntxtAlts,
  T.TextEffects,
  // The same in drawings.
  keptUnder(RunAttribute.Kern),
  keptChild(RunChild.Effects),
  keptChild(RunChild.UnderlineLine),
  keptChild(RunChild.UnderlineFill),
  keptChild(RunChild.UnderlineLineOfText),
  keptChild(RunChild.UnderlineFillOfText),
]);

const isLook = ({ item }: KeptItem): boolean => looks.has(item);

export const keptLooksOf = (textPr: object): KeptItems => keptOf(textPr).filter(isLook);

/** What formatting keeps, with other looks. */
export function withKeptLooks(textPr: object, given: KeptItems): KeptItems | undefined {
  const kept = [...keptOf(textPr).filter((one) => !isLook(one)), ...given];
  return kept.length ? kept : undefined;
}
