import type { Slide } from '../../../slide/model/Slide.ts';
import { CompareUnifillBool } from '../../format/fills/CUniFill.ts';
import { TextListStyle } from '../../format/text/TextListStyle.ts';
import { CParaPr } from '../../formatting/paragraph/CParaPr.ts';
import { CTextPr } from '../../formatting/text/CTextPr.ts';
import { CGraphicFrame } from '../objects/CGraphicFrame.ts';
import type { CGraphicObjectBase } from '../objects/CGraphicObjectBase.ts';
import { CGroupShape } from '../objects/CGroupShape.ts';
import { CShape } from '../objects/CShape.ts';

type Keep = (own: CTextPr, from: CTextPr, to: CTextPr | undefined) => boolean;

/** What a text says of its levels, with what it keeps of its former presentation; null where that says nothing else. */
function withKept(
  list: TextListStyle | null | undefined,
  from: TextListStyle,
  to: TextListStyle | null,
  keep: Keep,
): TextListStyle | null {
  const own = list?.createDuplicate() ?? new TextListStyle();
  let isChanged = false;
  for (const [level, usual] of from.levels.entries()) {
    const look = own.levels[level]?.DefaultRunPr ?? new CTextPr();
    if (!usual?.DefaultRunPr || !keep(look, usual.DefaultRunPr, to?.levels[level]?.DefaultRunPr)) continue;
    own.levels[level] ??= new CParaPr();
    own.levels[level].DefaultRunPr = look;
    isChanged = true;
  }
  return isChanged ? own : null;
}

/** Text that looked as is usual in its presentation keeps something of that in one where another look is usual. */
function keepUsual(
  drawings: readonly CGraphicObjectBase[],
  from: TextListStyle,
  to: TextListStyle | null,
  keep: Keep,
): void {
  for (const drawing of drawings) {
    if (drawing instanceof CGroupShape) keepUsual(drawing.spTree, from, to, keep);
    // Tables have fonts and colours from their styles, over which other programs would put these.
    if (drawing instanceof CGraphicFrame && keep === keepSize)
      for (const cell of drawing.graphicObject?.allCells() ?? [])
        cell.lstStyle = withKept(cell.lstStyle, from, to, keep) ?? cell.lstStyle;
    if (!(drawing instanceof CShape) || !drawing.txBody || drawing.isPlaceholder()) continue;
    const kept = withKept(drawing.txBody.lstStyle, from, to, keep);
    if (kept) drawing.txBody.setLstStyle(kept);
  }
}

const keepSize: Keep = (own, { FontSize: size }, to) => {
  if (size === undefined || size === to?.FontSize || own.FontSize !== undefined) return false;
  own.FontSize = size;
  return true;
};
const keepFonts: Keep = (own, { RFonts: fonts }, to) => {
  if (!fonts.Ascii || fonts.Ascii.Name === to?.RFonts.Ascii?.Name || own.RFonts.Ascii) return false;
  own.RFonts.Merge(fonts);
  return true;
};

const keepColor: Keep = (own, { Unifill: fill }, to) => {
  if (!fill || own.Unifill || CompareUnifillBool(fill, to?.Unifill)) return false;
  own.Unifill = fill.createDuplicate();
  return true;
};

export const keepUsualSizes = (
  drawings: readonly CGraphicObjectBase[],
  from: TextListStyle,
  to: TextListStyle | null,
): void => keepUsual(drawings, from, to, keepSize);

/** What looks as it did elsewhere has the fonts and colours from there: its ground is that of there, too. */
export function keepUsualLooks(
  drawings: readonly CGraphicObjectBase[],
  from: TextListStyle,
  to: TextListStyle | null,
): void {
  for (const keep of [keepFonts, keepColor]) keepUsual(drawings, from, to, keep);
}

/** What the presentations of slides that came from elsewhere say of all their texts. */
export const usualTexts = new WeakMap<Slide, TextListStyle>();
