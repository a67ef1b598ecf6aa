/*
 * Works out the settings by which a paragraph's equations are laid out, filling each value the
 * document leaves open from one table of usual ones. Control runs from the paragraph to its
 * document's settings and on to a merge, which a holder of such a record can also call directly.
 * Nothing is remembered between calls.
 */
import { align_Justify, BREAK_BEFORE, NARY_SubSup, NARY_UndOvr } from '../../common/base/codes/textFormatting.ts';
import type { MathPr } from '../../common/formatting/MathPr.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';

/** How a document sets its equations. Lengths are millimetres. */
export interface MathSettings {
  readonly brkBin: number;
  readonly defJc: number;
  readonly intLim: number;
  readonly naryLim: number;
  readonly lMargin: number;
  readonly rMargin: number;
  readonly wrapIndent: number;
  readonly wrapRight: boolean;
  readonly smallFrac: boolean;
}

const usual: MathSettings = {
  brkBin: BREAK_BEFORE,
  defJc: align_Justify,
  intLim: NARY_SubSup,
  naryLim: NARY_UndOvr,
  lMargin: 0,
  rMargin: 0,
  wrapIndent: 25.4,
  wrapRight: false,
  smallFrac: false,
};

interface SettingsOfDocument {
  readonly MathSettings?: MathPr | null;
}

/** The settings of the paragraph's document; what it leaves open is as usual. */
export const getMathSettings = (paragraph: Paragraph | null): MathSettings =>
  mathSettingsOf((paragraph?.LogicDocument as { Settings?: SettingsOfDocument } | null | undefined)?.Settings);

export function mathSettingsOf(settings: SettingsOfDocument | undefined): MathSettings {
  const own = settings?.MathSettings;
  // Without a record the shared `usual` object itself is handed out, not a copy, so nobody may
  // write to the result.
  if (!own) return usual;
  // Only null and undefined give way to the usual value: a margin of 0 or a `wrapRight` of false
  // is a choice and is kept.
  return {
    brkBin: own.brkBin ?? usual.brkBin,
    defJc: own.defJc ?? usual.defJc,
    intLim: own.intLim ?? usual.intLim,
    naryLim: own.naryLim ?? usual.naryLim,
    lMargin: own.lMargin ?? usual.lMargin,
    rMargin: own.rMargin ?? usual.rMargin,
    wrapIndent: own.wrapIndent ?? usual.wrapIndent,
    wrapRight: own.wrapRight ?? usual.wrapRight,
    smallFrac: own.smallFrac ?? usual.smallFrac,
  };
}
