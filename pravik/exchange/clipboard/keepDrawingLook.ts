import { CChartSpace } from '../../common/charts/model/CChartSpace.ts';
import type { CUniFill } from '../../common/format/fills/CUniFill.ts';
import type { CLn } from '../../common/format/lines/CLn.ts';
import type { CTheme } from '../../common/format/theme/CTheme.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { withMembers } from '../../common/shapes/objects/CGroupShape.ts';
import { CShape } from '../../common/shapes/objects/CShape.ts';
import type { ParentObjects } from '../../common/shapes/objects/types.ts';
import { SmartArt } from '../../common/smartart/SmartArt.ts';
import type { ParaDrawing } from '../../word/drawing/ParaDrawing.ts';
import type { ThemeChange } from './keepThemeLook.ts';

interface Look {
  readonly fill: CUniFill | undefined;
  readonly line: CLn | undefined;
}

/** Fill and outline as the drawing has them now, with colours of their own. */
function lookOf(drawing: CGraphicObjectBase): Look {
  drawing.recalculateBrush();
  drawing.recalculatePen();
  const { brush, pen } = drawing;
  return { fill: brush?.fill ? brush.saveSourceFormatting() : undefined, line: pen?.createDuplicate(true) };
}

/** The letters of a shape are coloured by its style, unless they say otherwise. */
function keepLetterColor({ style }: CShape, { from, colorMap }: ThemeChange): void {
  const color = style?.fontRef?.Color;
  if (!color) return;
  const own = style.fontRef!.createDuplicate();
  color.check(from, colorMap);
  own.Color = color.saveSourceFormatting();
  style.setFontRef(own);
}

/** Drawings that come to another theme keep the fills, outlines and letters that they had from theirs. */
export function keepDrawingLook(holders: readonly ParaDrawing[], change: ThemeChange): void {
  const { from, to, colorMap } = change;
  for (const holder of holders) {
    const { GraphicObj: drawing } = holder;
    if (!drawing) continue;
    const put = (theme: CTheme): void => {
      const getParentObjects = (): ParentObjects => ({ theme, colorMap, slide: null, layout: null, master: null });
      drawing.setParent({ getParentObjects });
    };
    put(from);
    // Nobody may have seen it yet.
    if (drawing instanceof SmartArt) drawing.makeNamedParts();
    const all = withMembers(drawing);
    const own = all.map(lookOf);
    put(to);
    const other = all.map(lookOf);
    drawing.setParent(holder);
    for (const [index, one] of all.entries()) {
      const { fill, line } = own[index]!;
      if (one instanceof CChartSpace && !one.themeOverride) one.keepTheme(from, colorMap);
      if (one instanceof CShape) keepLetterColor(one, change);
      if (fill && !fill.IsIdentical(other[index]!.fill)) one.spPr?.setFill(fill);
      if (line && !line.IsIdentical(other[index]!.line)) one.spPr?.setLn(line);
    }
  }
}
