import { c_oKweMathInputType } from '../../common/base/codes/equations.ts';
import * as codes from '../../common/base/codes/textFormatting.ts';
import { c_oKweShd, type ShadingKind } from '../../common/base/codes/textFormatting.ts';
import { g_dKoef_pt_to_mm, TwipsToMM } from '../../common/base/units.ts';
import { argument, length, oneOf, typeOfWords } from '../../common/builder/arguments.ts';
import {
  type ApiColor,
  colorArguments,
  colorOfFill,
  colorOfPlain,
  type GivenColor,
  private_createUnifill,
} from '../../common/builder/color.ts';
import { highlightNames, private_getHighlightColorByName } from '../../common/builder/highlights.ts';
import { CreateUniColorRGB } from '../../common/format/colors/CUniColor.ts';
import { CreateSolidFillRGB } from '../../common/format/fills/createFill.ts';
import { CDocumentColor } from '../../common/formatting/CDocumentColor.ts';
import { CDocumentShd } from '../../common/formatting/CDocumentShd.ts';
import type { CParaPr } from '../../common/formatting/paragraph/CParaPr.ts';
import { mirroredAlignment } from '../../common/formatting/paragraph/mirroredAlignment.ts';
import type { TrackedRecord } from '../../common/formatting/TrackedRecord.ts';
import type { CTextPr } from '../../common/formatting/text/CTextPr.ts';
import type { Paragraph } from '../paragraph/Paragraph.ts';
import type { ParaRun } from '../run/ParaRun.ts';
import { ApiStyle, private_GetLogicDocument } from './frame.ts';

// The values of formatting, as scripts give and get them.

/** What a record of formatting belongs to. It takes the changed record whole, and tells what it inherits. */
export interface Owner<Record> {
  set(record: Record): void;
  getCompiled?(): Record | null;
}

/** Formatting as a script has changed it. What it was before tracked changes stays known. */
export function withPrChange<Pr extends TrackedRecord>(given: Pr, { PrChange, ReviewInfo }: Pr): Pr {
  const next = given.Copy();
  next.SetPrChange(PrChange, ReviewInfo);
  return next;
}

/** Before a script changes the look of text that stands in the document. */
export function trackFormat(run: ParaRun): void {
  if (run.isTracked() && run.GetParagraph()?.IsUseInDocument()) run.AddPrChange();
}
export function setTextPr(run: ParaRun, textPr: CTextPr): void {
  trackFormat(run);
  run.Set_Pr(withPrChange(textPr, run.Pr));
}

export function setParaPr(paragraph: Paragraph, paraPr: CParaPr): void {
  if (paragraph.IsUseInDocument()) paragraph.private_AddPrChange();
  paragraph.SetDirectParaPr(withPrChange(paraPr, paragraph.Pr));
}

/** Records turn the sides of text from right to left around: scripts read the side that they set. */
export function asRecorded(compiled: CParaPr, isMirrored: boolean): CParaPr {
  if (!isMirrored) return compiled;
  const record = compiled.Copy();
  record.Jc = mirroredAlignment(record.Jc);
  return record;
}

export function styleNamed(id: string | null | undefined): ApiStyle | null {
  const style = private_GetLogicDocument().Styles?.Get(id);
  return style ? new ApiStyle(style) : null;
}

export const vertAligns = {
  baseline: codes.vertalign_Baseline,
  subscript: codes.vertalign_SubScript,
  superscript: codes.vertalign_SuperScript,
} as const;
export const alignments = {
  left: codes.align_Left,
  right: codes.align_Right,
  both: codes.align_Justify,
  center: codes.align_Center,
} as const;
export const wordOf = <T>(table: Readonly<Record<string, T>>, value: T): string | null =>
  Object.keys(table).find((word) => table[word] === value) ?? null;

/** How the text of an equation is written. */
const inputTypes = new Map<string, number>([
  ['unicode', c_oKweMathInputType.Unicode],
  ['latex', c_oKweMathInputType.LaTeX],
  ['mathml', c_oKweMathInputType.MathML],
]);
export const inputType = (word: string): number => inputTypes.get(word) ?? c_oKweMathInputType.LaTeX;

export const twips = length('Twips', TwipsToMM);
export const halfPoints = length('HalfPoints', (value) => (value / 2) * g_dKoef_pt_to_mm);
export const toHalfPoints = (millimetres: number): number => Math.round((millimetres / g_dKoef_pt_to_mm) * 2);

const shadings = Object.fromEntries(
  Object.entries(c_oKweShd).map(([name, value]) => [name[0]!.toLowerCase() + name.slice(1), value as ShadingKind]),
);
/** How a surface is shaded, and then the colour. */
export const shadingArguments = [oneOf<ShadingKind>(shadings), ...colorArguments] as const;

export function private_GetShd(kind: ShadingKind, given: GivenColor): CDocumentShd {
  const shading = new CDocumentShd();
  shading.Value = kind;
  shading.Color = new CDocumentColor(given.r, given.g, given.b, given.isAuto);
  shading.Fill = shading.Color.Copy();
  if (given.theme) {
    shading.Unifill = private_createUnifill(given.theme);
    shading.ThemeFill = private_createUnifill(given.theme);
  }
  return shading;
}

/** Without a pattern, the ground is all that is seen. Most files say that the colour of its lines is automatic. */
export function colorOfShading({ Value, Unifill, ThemeFill, Color, Fill }: CDocumentShd): ApiColor | null {
  const ground = Value === c_oKweShd.Clear ? (colorOfFill(ThemeFill) ?? colorOfPlain(Fill)) : null;
  return ground ?? colorOfFill(Unifill ?? ThemeFill) ?? colorOfPlain(Color ?? Fill);
}

/** The texts of slides know colours by fills and by the colours of drawings alone: other ones would not be saved. */
export const isOnSlides = (): boolean => !private_GetLogicDocument().IsDocumentEditor();

/** The colour of text. One of the theme stands in a field of its own. */
export function textColorOf({ r, g, b, isAuto, theme }: GivenColor): Pick<CTextPr, 'Color' | 'Unifill'> {
  if (theme) return { Color: undefined, Unifill: private_createUnifill(theme) };
  if (isOnSlides()) return { Color: undefined, Unifill: isAuto ? undefined : CreateSolidFillRGB(r, g, b) };
  return { Color: new CDocumentColor(r, g, b, isAuto), Unifill: undefined };
}

export function highlightOf(color: CTextPr['HighLight']): Partial<CTextPr> {
  if (!isOnSlides()) return { HighLight: color };
  const isNone = !color || color === codes.highlight_None;
  return { HighlightColor: isNone ? null : CreateUniColorRGB(color.r, color.g, color.b) };
}

/** A highlight by its name; "none" takes one away. */
export const highlight = argument(typeOfWords(['none', ...highlightNames]), (name): CTextPr['HighLight'] => {
  if (name === 'none') return codes.highlight_None;
  const color = typeof name === 'string' ? private_getHighlightColorByName(name) : undefined;
  return color && new CDocumentColor(color.r, color.g, color.b);
});
