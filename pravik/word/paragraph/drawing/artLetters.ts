import { c_oSerProp_rPrType } from '../../../common/base/codes/binary/documentProperties.ts';
import { isKeptOn } from '../../../common/base/records/keptItems.ts';
import type { ClrMap } from '../../../common/format/colors/ClrMap.ts';
import { CreateUniColorRGB } from '../../../common/format/colors/CUniColor.ts';
import { CEffectLst } from '../../../common/format/effects/CEffectLst.ts';
import { COuterShdw } from '../../../common/format/effects/effects.ts';
import { CreateNoFillUniFill, CreateSolidFillRGBA } from '../../../common/format/fills/createFill.ts';
import { CLn } from '../../../common/format/lines/CLn.ts';
import type { CTheme } from '../../../common/format/theme/CTheme.ts';
import type { CTextPr } from '../../../common/formatting/text/CTextPr.ts';
import type { CGraphicsBase } from '../../../common/graphics/CGraphicsBase.ts';
import type { CMatrix } from '../../../common/graphics/CMatrix.ts';
import {
  CLineStructure_DrawType_Content,
  DRAW_COMMAND_CONTENT,
  DRAW_COMMAND_LINE,
  DRAW_COMMAND_PARAGRAPH,
} from '../../../common/graphics/constants.ts';
import { CTextDrawer, outlineOf, richFillOf } from '../../../common/shapes/wordart/CTextDrawer.ts';

type Color = readonly [r: number, g: number, b: number, a: number];

const emuPerPoint = 12_700;
/** The line of hollow letters, in parts of their size. */
const hollowLine = 1 / 32;

/** The plain shadow of letters: so far away in parts of their size, to the right and below. */
const shadowDistance = 1 / 20;
const toTheRightAndBelow = 2_700_000;
const shadowGrey = 160;

const isHollow = (textPr: CTextPr): boolean => isKeptOn(textPr, c_oSerProp_rPrType.Outline);

/** By the size of the letters: what is painted is kept for as long as its effects are the same. */
const shadows = new Map<number, CEffectLst>();

/** The shadow that older documents give to letters with one word; newer ones describe theirs. */
export function plainShadowOf(textPr: CTextPr): CEffectLst | null {
  if (!isKeptOn(textPr, c_oSerProp_rPrType.Shadow)) return null;
  const size = textPr.FontSize ?? 0;
  let effects = shadows.get(size);
  if (!effects) {
    effects = new CEffectLst();
    effects.outerShdw = new COuterShdw();
    effects.outerShdw.color = CreateUniColorRGB(shadowGrey, shadowGrey, shadowGrey);
    effects.outerShdw.dir = toTheRightAndBelow;
    effects.outerShdw.dist = Math.round(size * shadowDistance * emuPerPoint);
    shadows.set(size, effects);
  }
  return effects;
}

/** The formatting of letters that have a line or a fill of several colours; null for plain ones. */
export function artLookOf(textPr: CTextPr, color: Color): CTextPr | null {
  if (isHollow(textPr)) {
    const look = textPr.Copy();
    const line = new CLn();
    line.Fill = CreateSolidFillRGBA(...color);
    line.w = Math.round((textPr.FontSize ?? 0) * hollowLine * emuPerPoint);
    look.TextOutline = line;
    look.TextFill = CreateNoFillUniFill();
    return look;
  }
  return outlineOf(textPr) || richFillOf(textPr) ? textPr : null;
}

/** A stretch of letters, and the frame that their fill spreads over. */
interface ArtFrame {
  readonly extX: number;
  readonly extY: number;
  readonly transform: CMatrix;
}

/** Paints letters as shapes. Readers of a PDF find the words themselves behind them, unseen. */
export function drawArtLetters(
  graphics: CGraphicsBase,
  { extX, extY, transform }: ArtFrame,
  look: CTextPr,
  color: Color,
  theme: CTheme | null,
  colorMap: ClrMap | null,
  /** Draws the letters within their frame. */
  drawLetters: (graphics: CGraphicsBase) => void,
): void {
  const drawer = new CTextDrawer(extX, extY, theme, colorMap);
  drawer.Start_Command(DRAW_COMMAND_CONTENT);
  drawer.Start_Command(DRAW_COMMAND_PARAGRAPH, look);
  drawer.Start_Command(DRAW_COMMAND_LINE, look, 0, CLineStructure_DrawType_Content);
  drawer.SetTextPr(look, theme);
  drawer.b_color1(...color);
  drawLetters(drawer);
  for (let open = 0; open < 3; open++) drawer.End_Command();
  drawer.m_oDocContentStructure?.draw(graphics, transform);
  if (!graphics.isPdf()) return;
  const { globalAlpha } = graphics;
  graphics.SaveGrState();
  graphics.transform3(transform);
  graphics.put_GlobalAlpha?.(true, 0);
  drawLetters(graphics);
  graphics.put_GlobalAlpha?.(true, globalAlpha);
  graphics.RestoreGrState();
}
