import { g_dKoef_emu_to_mm } from '../../common/base/units.ts';
import {
  argument,
  called,
  flag,
  length,
  list,
  oneOf,
  text,
  whole,
  wrapped,
  written,
} from '../../common/builder/arguments.ts';
import { ApiFill, ApiStroke } from '../../common/builder/fills.ts';
import { methodFor } from '../../common/builder/wrapper.ts';
import '../../common/charts/commands/chartCommands.ts';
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

const fill = wrapped([ApiFill]);
const stroke = wrapped([ApiStroke]);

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
    [fill],
    ({ Drawing }, { UniFill }) => {
      Drawing.spPr?.setFill(UniFill.createDuplicate());
      return true;
    },
    refused,
  ),
  Stroke: drawing(
    [stroke],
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
const series = called('series', whole(0));
const point = called('point', whole(0));
const inAll = called('inAll', flag(false));
const numberFormat = called('format', text());

/** Series and points are told by their numbers, from 0 on. */
export const chartMethods = {
  SetValuesToDataPoints: chart(
    [list(), series],
    ({ Drawing }, values, at) => Drawing.SetValuesToDataPoints(values, at),
    refused,
  ),
  SetXValuesToDataPoints: chart([list()], ({ Drawing }, values) => Drawing.SetXValuesToDataPoints(values), refused),
  SetSeriaName: chart([written(), series], ({ Drawing }, name, at) => Drawing.SetSeriaName(name, at), refused),
  SetCatName: chart([written(), point], ({ Drawing }, name, at) => Drawing.SetCatName(name, at), refused),
  SetSeriesFill: chart(
    [fill, series, inAll],
    ({ Drawing }, { UniFill }, at, isAll) => Drawing.SetSeriesFill(UniFill.createDuplicate(), at, isAll),
    refused,
  ),
  SetSeriesOutLine: chart(
    [stroke, series, inAll],
    ({ Drawing }, { Ln }, at, isAll) => Drawing.SetSeriesOutLine(Ln.createDuplicate(), at, isAll),
    refused,
  ),
  SetDataPointFill: chart(
    [fill, series, point, inAll],
    ({ Drawing }, { UniFill }, at, index, isAll) =>
      Drawing.SetDataPointFill(UniFill.createDuplicate(), at, index, isAll),
    refused,
  ),
  SetDataPointOutLine: chart(
    [stroke, series, point, inAll],
    ({ Drawing }, { Ln }, at, index, isAll) => Drawing.SetDataPointOutLine(Ln.createDuplicate(), at, index, isAll),
    refused,
  ),
  SetMarkerFill: chart(
    [fill, series, point, inAll],
    ({ Drawing }, { UniFill }, at, index, isAll) => Drawing.SetMarkerFill(UniFill.createDuplicate(), at, index, isAll),
    refused,
  ),
  SetMarkerOutLine: chart(
    [stroke, series, point, inAll],
    ({ Drawing }, { Ln }, at, index, isAll) => Drawing.SetMarkerOutLine(Ln.createDuplicate(), at, index, isAll),
    refused,
  ),
  SetSeriaNumFormat: chart(
    [numberFormat, series],
    ({ Drawing }, format, at) => Drawing.SetSeriaNumFormat(format, at),
    refused,
  ),
  SetDataPointNumFormat: chart(
    [numberFormat, series, point, inAll],
    ({ Drawing }, format, at, index, isAll) => Drawing.SetDataPointNumFormat(format, at, index, isAll),
    refused,
  ),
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
