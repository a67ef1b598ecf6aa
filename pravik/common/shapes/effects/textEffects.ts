import { c_oSerProp_rPrType } from '../../base/codes/binary/documentProperties.ts';
import { RunChild } from '../../base/codes/binary/presentationBinary.ts';
import type { KeptItem, KeptItems } from '../../base/records/keptItems.ts';
import { keptChild } from '../binary/DrawingRecord.ts';

// The effects of letters stay with their formatting as they came, and are read when the letters are painted.

const ofSlides = keptChild(RunChild.Effects);

/** In presentations a record holds all effects; in documents each has a list of its own. */
export const isSlideEffects = ({ item }: KeptItem): boolean => item === ofSlides;
export const isDocumentEffect = ({ item }: KeptItem): boolean => item === c_oSerProp_rPrType.TextEffects;

const underlineFill = keptChild(RunChild.UnderlineFill);
const underlineLine = keptChild(RunChild.UnderlineLine);
/** What tells the colour of the line under a text of a slide: a fill of its own, or else a line. */
export const underlineOf = (kept: KeptItems): KeptItem | undefined =>
  kept.find(({ item }) => item === underlineFill) ?? kept.find(({ item }) => item === underlineLine);
export const isUnderlineFill = ({ item }: KeptItem): boolean => item === underlineFill;

export const hasTextEffects = (kept: KeptItems | undefined): kept is KeptItems =>
  kept?.some((one) => isSlideEffects(one) || isDocumentEffect(one)) === true;
