import type { ParaRun } from '../../../word/run/ParaRun.ts';
import { emuPerMM } from '../../base/units.ts';
import { getEmbeddedFontPrefix } from '../../fonts/loading/embeddedFonts.ts';
import type { CRunElementBase } from '../../formatting/text/CRunElementBase.ts';
import { DrawingRecord, flag, int32, text } from './DrawingRecord.ts';

// Text that came from a PDF knows the glyphs of its font, and where each of them begins.

export interface PdfRunFontInfo {
  name?: string;
  index?: number;
  left?: number;
  right?: number;
  /** The glyphs, each with a semicolon behind it. */
  gids?: string;
  /** Where they begin, and where the last one ends, in 36,000ths of a millimetre. */
  lefts?: string;
  /** The font is one of the system, not one that the PDF brought along. */
  isActual?: boolean;
}

export const pdfRunFontInfo = new DrawingRecord<PdfRunFontInfo>(
  () => ({}),
  [
    text(0, 'name'),
    int32(1, 'index'),
    int32(2, 'left'),
    int32(3, 'right'),
    text(4, 'gids'),
    text(5, 'lefts'),
    flag(6, 'isActual'),
  ],
);

/** A glyph of a PDF. */
interface PdfText extends CRunElementBase {
  readonly originWidth: number;
  GetGid(): number;
}

const listed = (numbers: readonly number[]): string => numbers.map((number) => `${number};`).join('');

/** What a run of PDF text tells of its font; nothing for other runs. */
export function GetPdfFontInfoFromRun(run?: ParaRun | null): PdfRunFontInfo | null {
  if (!run?.Content[0]?.IsPdfText()) return null;
  const glyphs = run.Content.filter((element): element is PdfText => element.IsPdfText());
  const family = run.Pr.GetFontFamily() ?? '';
  const prefix = getEmbeddedFontPrefix();
  const isActual = !family.startsWith(prefix);
  const spacing = run.Pr.GetSpacing() ?? 0;
  let left = 0;
  const lefts = [0, ...glyphs.map(({ originWidth }) => (left += originWidth + spacing))];
  return {
    name: isActual ? family : family.slice(prefix.length),
    isActual,
    gids: listed(glyphs.map((glyph) => glyph.GetGid())),
    lefts: listed(lefts.map((place) => Math.round(place * emuPerMM))),
  };
}
