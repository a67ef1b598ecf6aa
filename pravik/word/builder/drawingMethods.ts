import { g_dKoef_emu_to_mm } from '../../common/base/units.ts';
import { argument, length, oneOf, text } from '../../common/builder/arguments.ts';
import { ApiFill, ApiStroke } from '../../common/builder/fills.ts';
import { methodFor } from '../../common/builder/wrapper.ts';
import { AX_POS_B, AX_POS_L, AX_POS_R, AX_POS_T } from '../../common/charts/model/constants.ts';
import { builder_SetChartLegendPos } from '../../common/format/builder/charts.ts';
import type { CGraphicObjectBase } from '../../common/shapes/objects/CGraphicObjectBase.ts';
import { CShape } from '../../common/shapes/objects/CShape.ts';
import type { ApiChart, ApiShape } from './drawingClasses.ts';
import { ApiDocumentContent, type ApiDrawing } from './frame.ts';

// What scripts do with drawings wherever these stand.

const refused = { refused: false };

export const emus = length('Emus', (value) => value * g_dKoef_emu_to_mm);
/** A length that something can have. */
export const size = argument('Emus', (value) =>
  typeof value === 'number' && Number.isFinite(value) && value > 0 ? value * g_dKoef_emu_to_mm : undefined,
);
export const factor = argument('number', (value) =>
  typeof value === 'number' && Number.isFinite(value) && value > 0 ? value : undefined,
);

const drawing = methodFor<ApiDrawing>();

/** A name belongs to one drawing among all that there are: whoever had it before loses it. */
export const commonDrawing = (all: () => readonly CGraphicObjectBase[]) => ({
  GetInternalId: drawing([], ({ Drawing }) => Drawing.Id),
  GetName: drawing([], ({ Drawing }) => Drawing.getOwnName() ?? ''),
  SetName: drawing(
    [text()],
    ({ Drawing }, name) => {
      if (!name) return false;
      for (const other of all()) if (other !== Drawing && other.getOwnName() === name) other.getCNvProps()?.setName('');
      Drawing.getCNvProps()?.setName(name);
      return true;
    },
    refused,
  ),
  SetTitle: drawing(
    [text()],
    ({ Drawing }, title) => {
      Drawing.getCNvProps()?.setTitle(title);
      return true;
    },
    refused,
  ),
  Fill: drawing(
    [argument('ApiFill', (one) => (one instanceof ApiFill ? one : undefined))],
    ({ Drawing }, { UniFill }) => {
      Drawing.spPr?.setFill(UniFill.createDuplicate());
      return true;
    },
    refused,
  ),
  Stroke: drawing(
    [argument('ApiStroke', (one) => (one instanceof ApiStroke ? one : undefined))],
    ({ Drawing }, { Ln }) => {
      Drawing.spPr?.setLn(Ln.createDuplicate());
      return true;
    },
    refused,
  ),
});

const shape = methodFor<ApiShape>();
const padding = argument(
  'Emus',
  (value) => (typeof value === 'number' && Number.isFinite(value) ? value * g_dKoef_emu_to_mm : undefined),
  undefined as number | undefined,
);
export const shapeMethods = {
  /** The text in a shape, which gets one with the first question for it. */
  GetDocContent: shape([], ({ Drawing }) => {
    if (Drawing instanceof CShape && !Drawing.getDocContent()) Drawing.needText();
    const content = Drawing.getDocContent?.();
    return content ? new ApiDocumentContent(content) : null;
  }),
  SetPaddings: shape([padding, padding, padding, padding], ({ Drawing }, lIns, tIns, rIns, bIns) => {
    if (!(Drawing instanceof CShape)) return false;
    Drawing.setPaddings({ Left: lIns ?? null, Top: tIns ?? null, Right: rIns ?? null, Bottom: bIns ?? null });
    return true;
  }),
};

const chart = methodFor<ApiChart>();
export const chartMethods = {
  SetLegendPos: chart(
    [
      argument('string', (place) =>
        ['left', 'top', 'right', 'bottom', 'none'].includes(place as string) ? (place as string) : undefined,
      ),
    ],
    ({ Drawing }, place) => {
      builder_SetChartLegendPos(Drawing as never, place);
      return true;
    },
    refused,
  ),
  SetAxieNumFormat: chart(
    [text(), oneOf<number>({ bottom: AX_POS_B, left: AX_POS_L, right: AX_POS_R, top: AX_POS_T })],
    ({ Drawing }, format, place) => Drawing.SetAxieNumFormat(format, place),
    refused,
  ),
};
