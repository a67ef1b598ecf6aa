/*
 * Translates cell fills into the brushes that drawings use, and the choices of a panel back into
 * cell fills. brushOf goes one way, picking a solid, pattern or gradient brush. fillOfInterface
 * goes the other way and calls brushOf on the old fill too, so that a panel may send only the part
 * that changed. The two directions must use the same scales, or a fill would shift each time it is
 * shown and set again.
 */
import { c_oSerGradientType } from '../../common/base/codes/binary/spreadsheetStyles.ts';
import { c_oKwePatternType } from '../../common/base/codes/cellFormatting.ts';
import {
  c_oKweFill,
  c_oKweFillGradType,
  GradPathKind,
  type PatternName,
  patternNames,
} from '../../common/base/codes/drawing.ts';
import { CreateUniColorRGB, type CUniColor } from '../../common/format/colors/CUniColor.ts';
import { CSrcRect } from '../../common/format/fills/CSrcRect.ts';
import { CUniFill } from '../../common/format/fills/CUniFill.ts';
import { CGradFill, CGs, CPattFill, CSolidFill, GradLin, GradPath } from '../../common/format/fills/fillKinds.ts';
import {
  CreateKweFill,
  type InterfaceFill,
  kwe_CFillGrad,
  kwe_CFillHatch,
  kwe_CFillSolid,
  type kwe_CShapeFill,
} from '../../common/format/interface/fills.ts';
import type { kwe_CColor } from '../../common/format/interface/kwe_CColor.ts';
import { type Color, CorrectKweColor } from './colors.ts';
import { hatchFromExcelToWord } from './enumerations.ts';
import { Fill, GradientFill, GradientStop, PatternFill } from './Fill.ts';

// The fills of cells as drawings have them: these are painted, and shown in panels.

const white = 0xff_ffff;
const black = 0;
/**
 * Drawings count angles in these fractions of a degree, so 45 degrees are 2,700,000.
 */
const degree = 60_000;
/**
 * Drawings count positions out of this number, cells from 0 to 1: 0.75 there is 75,000 here.
 */
const whole = 100_000;

function drawn(color: Color | null, usual: number): CUniColor {
  // Only a missing colour takes the usual one; black is 0 and stays. For 0xFFFF00 the shifts give
  // 255, 255 and 0.
  const rgb = color?.rgb ?? usual;
  return CreateUniColorRGB((rgb >> 16) & 255, (rgb >> 8) & 255, rgb & 255);
}

function patternOf({ patternType, fgColor, bgColor }: PatternFill): CPattFill {
  const pattern = new CPattFill();
  // The brush holds the place of the pattern's name in the list, so the name has to be translated
  // to the drawing's wording first.
  pattern.ftype = patternNames.indexOf(hatchFromExcelToWord(patternType ?? c_oKwePatternType.None) as PatternName);
  pattern.fgClr = drawn(fgColor, black);
  pattern.bgClr = drawn(bgColor, white);
  return pattern;
}

function gradientOf({ type, degree: angle, left, right, top, bottom, stop }: GradientFill): CGradFill {
  const gradient = new CGradFill();
  gradient.colors = stop.map(({ position, color }) =>
    Object.assign(new CGs(), { pos: Math.round((position ?? 0) * whole), color: drawn(color, white) }),
  );
  if (type === c_oSerGradientType.path) {
    // The sides are shares of the cell and become percentages, 0.5 turning into 50. The order
    // changes too: left, top, right, bottom is what the rectangle takes.
    const [l, t, r, b] = [left, top, right, bottom].map((share) => (share ?? 0) * 100);
    gradient.path = Object.assign(new GradPath(), { path: GradPathKind.rect, rect: new CSrcRect(l, t, r, b) });
  } else gradient.lin = Object.assign(new GradLin(), { angle: (angle ?? 0) * degree, scale: false });
  return gradient;
}

/** The fill as a drawing has it; null for none. */
export function brushOf(fill: Fill | null | undefined): CUniFill | null {
  if (!fill?.notEmpty()) return null;
  const { patternFill, gradientFill } = fill;
  const brush = new CUniFill();
  // A pattern wins where a fill has both. The gradient is taken as given here because an empty
  // fill has already returned. A solid fill is a pattern as well, but without a colour it is
  // painted white, not black.
  if (!patternFill) brush.fill = gradientOf(gradientFill!);
  else if (patternFill.isSolid())
    brush.fill = Object.assign(new CSolidFill(), { color: drawn(patternFill.fgColor, white) });
  else brush.fill = patternOf(patternFill);
  return brush;
}

/** A color that somebody chose. One that stays the same stays a color of the theme. */
function chosenColor(color: kwe_CColor | null | undefined, known: readonly (Color | null)[]): Color | null {
  // The panel knows only red, green and blue, so a match by rgb returns the old colour object with
  // its tie to the theme. Choosing a new colour that happens to equal an old one has the same
  // effect.
  const chosen = CorrectKweColor(color);
  return known.find((one) => one && one.rgb === chosen?.rgb) ?? chosen;
}

/** A part of a pattern or a gradient takes its place in the one that there is. */
function completed({ type, fill }: kwe_CShapeFill, old: Fill | null): InterfaceFill | null {
  const shown = CreateKweFill(brushOf(old));
  // Nothing can be carried over from no fill or from one of another kind, so the panel's choice
  // stands alone.
  if (!fill || !shown.fill || shown.type !== type) return fill;
  // Null marks what the panel left alone. If only the line colour is sent, the pattern type and
  // the background come from the old fill.
  const chosen = Object.entries(fill).filter(([, value]) => value !== null);
  // Assigning onto the shown fill keeps its class, which the instanceof checks in fillOfInterface
  // rely on.
  return Object.assign(shown.fill, Object.fromEntries(chosen));
}

/** The fill that somebody chose in a panel, in place of another one. */
export function fillOfInterface(settings: kwe_CShapeFill, old: Fill | null): Fill | null {
  const { type } = settings;
  const chosen = completed(settings, old);
  const { patternFill, gradientFill } = old ?? {};
  // Colours of both kinds of old fill are candidates, so a theme colour survives even a change
  // from a pattern to a gradient.
  const known = [patternFill?.fgColor, patternFill?.bgColor, ...(gradientFill?.stop.map(({ color }) => color) ?? [])];
  const colorOf = (color: kwe_CColor | null | undefined): Color | null =>
    chosenColor(
      color,
      known.map((one) => one ?? null),
    );
  const result = new Fill();
  // Type and class must both fit. If no branch does, the result stays empty and null is returned
  // at the end.
  if (type === c_oKweFill.FILL_TYPE_SOLID && chosen instanceof kwe_CFillSolid) result.fromColor(colorOf(chosen.color));
  else if (type === c_oKweFill.FILL_TYPE_PATT && chosen instanceof kwe_CFillHatch) {
    result.patternFill = new PatternFill();
    result.patternFill.kwe_setType(chosen.PatternType ?? -1);
    result.patternFill.fgColor = colorOf(chosen.fgClr);
    result.patternFill.bgColor = colorOf(chosen.bgClr);
  } else if (type === c_oKweFill.FILL_TYPE_GRAD && chosen instanceof kwe_CFillGrad) {
    const gradient = new GradientFill();
    // Positions are matched to colours by place, and a colour without one goes to 0.
    gradient.stop = (chosen.Colors ?? []).map((color, place) =>
      Object.assign(new GradientStop(), { position: (chosen.Positions?.[place] ?? 0) / whole, color: colorOf(color) }),
    );
    if (chosen.GradType === c_oKweFillGradType.GRAD_PATH) {
      gradient.type = c_oSerGradientType.path;
      // A panel has no say about the sides, so those of an old path gradient are kept. A new one
      // gets 0.5 on each side, which puts its centre in the middle of the cell.
      const isPath = gradientFill?.type === c_oSerGradientType.path;
      for (const side of ['left', 'right', 'top', 'bottom'] as const)
        gradient[side] = isPath ? gradientFill[side] : 0.5;
    } else gradient.degree = (chosen.LinearAngle ?? 0) / degree;
    result.gradientFill = gradient;
  }
  return result.notEmpty() ? result : null;
}
