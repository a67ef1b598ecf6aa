/*
 * Gives scripts a wrapper around the formatting of a table, with a setter that puts one look of
 * border on its outer edges and inner lines alike. The argument readers turn the given numbers
 * into lengths, a helper builds the border from them, and the changed formatting then goes to the
 * wrapper's parent where it has one.
 */
import { border_None, border_Single } from '../../common/base/codes/borders.ts';
import { g_dKoef_pt_to_mm } from '../../common/base/units.ts';
import { called, length, text, whole } from '../../common/builder/arguments.ts';
import { addWrapperMethods, methodFor, Wrapper } from '../../common/builder/wrapper.ts';
import { CDocumentBorder } from '../../common/formatting/CDocumentBorder.ts';
import { CDocumentColor } from '../../common/formatting/CDocumentColor.ts';
import type { CTablePr } from '../../common/formatting/table/CTablePr.ts';
import type { Owner } from './values.ts';

/** The formatting of a table. */
export class ApiTablePr extends Wrapper {
  constructor(
    readonly TablePr: CTablePr,
    readonly Parent: Owner<CTablePr> | null = null,
  ) {
    super();
  }
}

/**
 * Sizes count eighths of a point and spaces whole points: a size of 8 gives g_dKoef_pt_to_mm once,
 * a space of 8 gives it eight times.
 */
const eighths = length('EighthsOfPoints', (value) => (value / 8) * g_dKoef_pt_to_mm, 0);
const points = length('Points', (value) => value * g_dKoef_pt_to_mm, 0);
const sides = ['Top', 'Bottom', 'Left', 'Right', 'InsideH', 'InsideV'] as const;

export function private_GetTableBorder(
  kind: string,
  Size: number,
  Space: number,
  r: number,
  g: number,
  b: number,
): CDocumentBorder {
  const border = new CDocumentBorder();
  if (kind === 'none')
    return Object.assign(border, { Value: border_None, Size: 0, Space: 0, Color: new CDocumentColor(0, 0, 0, true) });
  // A kind other than 'none' or 'single' keeps the Value that the new border came with, but still
  // takes size, space and colour.
  return Object.assign(border, {
    ...(kind === 'single' && { Value: border_Single }),
    Size,
    Space,
    Color: new CDocumentColor(r, g, b),
  });
}

const ofTable = methodFor<ApiTablePr>();
addWrapperMethods('ApiTablePr', ApiTablePr, 'tablePr', {
  SetTableBorderAll: ofTable(
    [
      called('kind', text()),
      called('size', eighths),
      called('space', points),
      called('red', whole(0, 255, 0)),
      called('green', whole(0, 255, 0)),
      called('blue', whole(0, 255, 0)),
    ],
    (own, ...border) => {
      // Each side gets a border object of its own, so that changing one in place later leaves the
      // others alone.
      for (const side of sides) own.TablePr.TableBorders[side] = private_GetTableBorder(...border);
      own.Parent?.set(own.TablePr);
      return true;
    },
    { refused: false },
  ),
});
