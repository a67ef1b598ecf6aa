/*
 * Adds the table, row and cell methods that scripts use on slides. The shared method sets from the
 * word builder are spread in first, so a member written after them replaces one of the same name.
 * Shading of tables and of cells goes through shadingOf, and so the same arguments mean the same
 * in both places.
 */
import { c_oKweShd, linerule_AtLeast } from '../../common/base/codes/textFormatting.ts';
import { argument, whole } from '../../common/builder/arguments.ts';
import { ApiFill } from '../../common/builder/fills.ts';
import { addWrapperMethods, methodFor } from '../../common/builder/wrapper.ts';
import { CreateSolidFillRGB } from '../../common/format/fills/createFill.ts';
import { CDocumentColor } from '../../common/formatting/CDocumentColor.ts';
import type { PlainShd } from '../../common/formatting/CDocumentShd.ts';
import { CDocumentShd } from '../../common/formatting/CDocumentShd.ts';
import { CGraphicFrame } from '../../common/shapes/objects/CGraphicFrame.ts';
import { emus } from '../../word/builder/drawingMethods.ts';
import { ApiTableCell, ApiTableRow } from '../../word/builder/frame.ts';
import { cellMethods, published, rowMethods, tableMethods } from '../../word/builder/tableParts.ts';
import type { CDocumentContent } from '../../word/content/CDocumentContent.ts';
import { ApiTable, GetApiDrawing } from './frame.ts';

/**
 * A row whose margins and borders use up the whole asked height still gets this much, as the
 * subtraction may come to zero or less.
 */
const leastHeight = 1;
const component = whole(0, 255, 0);
const shadingArguments = [
  argument('"nil" | "clear" | ApiFill', (value) => value, null as unknown),
  component,
  component,
  component,
] as const;

/** A ground as a script gives it; anything that is none takes away the one that there is. */
function shadingOf(given: unknown, r: number, g: number, b: number): PlainShd | null {
  if (given === 'nil') return { Value: c_oKweShd.Nil };
  if (given === 'clear')
    return { Value: c_oKweShd.Clear, Color: new CDocumentColor(r, g, b), Unifill: CreateSolidFillRGB(r, g, b) };
  // The fill is duplicated, so the shading doesn't share an object with the script's ApiFill.
  return given instanceof ApiFill ? { Value: c_oKweShd.Clear, Unifill: given.UniFill.createDuplicate() } : null;
}

// A table on a slide lies in a content whose parent is the graphic frame. Where the parent is
// anything else, or is absent, there is no drawing to give back.
published.wrapTable = ({ Parent: content }) => {
  const frame = (content as CDocumentContent | null)?.Parent as object | null | undefined;
  return frame instanceof CGraphicFrame ? GetApiDrawing(frame) : null;
};

const table = methodFor<ApiTable>();
addWrapperMethods('ApiTable', ApiTable, 'table', {
  ...tableMethods,
  SetShd: table(shadingArguments, ({ Table }, ...given) => {
    const next = Table.Pr.Copy();
    const shading = shadingOf(...given);
    // Without a shading Shd becomes undefined, and the optional call below is skipped.
    next.Shd = shading ? new CDocumentShd() : undefined;
    next.Shd?.Set_FromObject(shading);
    Table.SetPr(next);
  }),
});

const row = methodFor<ApiTableRow>();
addWrapperMethods('ApiTableRow', ApiTableRow, 'tableRow', {
  ...rowMethods,
  /** The height of a row with all that its cells keep free. */
  SetHeight: row([emus], ({ Row }, height) => {
    // The 0 keeps a row without cells from giving -Infinity.
    const most = (values: readonly number[]): number => Math.max(0, ...values);
    const margins = Row.Content.map((cell) => cell.GetMargins());
    const borders = Row.Content.map((cell) => cell.Get_Borders());
    // With top margins of 1 and 2, bottom margins of 1 and borders of 0.5 above and below, this is
    // 2 + 1 + 0.25 + 0.25 = 3.5, so an asked height of 20 is set as 16.5. Half of each border
    // counts.
    const free =
      most(margins.map(({ Top }) => Top?.W ?? 0)) +
      most(margins.map(({ Bottom }) => Bottom?.W ?? 0)) +
      most(borders.map(({ Top }) => Top.Size ?? 0)) / 2 +
      most(borders.map(({ Bottom }) => Bottom.Size ?? 0)) / 2;
    Row.Set_Height(Math.max(height - free, leastHeight), linerule_AtLeast);
  }),
});

const cell = methodFor<ApiTableCell>();
addWrapperMethods('ApiTableCell', ApiTableCell, 'tableCell', {
  ...cellMethods,
  SetShd: cell(shadingArguments, ({ Cell }, ...given) => Cell.Set_Shd(shadingOf(...given))),
});
