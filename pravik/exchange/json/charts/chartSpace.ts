/*
 * Turns a whole chart, with its plot area, workbook, theme and user shapes, into JSON and back.
 * Tables of rows describe most of the parts, and the methods at the end, which run with the writer
 * or the reader as `this`, add what the tables do not cover. Reading a plot area takes two steps:
 * its parts are made first, and then axes are joined to each other and to the plots by the numbers
 * that the text gives them. A chart space is attached to its parent before it is filled, and its
 * user shapes are added last.
 */
import { fromBase64, toBase64 } from '../../../common/base/codecs/plainBase64.ts';
import { st_dispblanksas } from '../../../common/base/codes/binary/chartBinary.ts';
import { methodsOf } from '../../../common/base/methods.ts';
import type { CAxisBase } from '../../../common/charts/model/axes.ts';
import { CChart } from '../../../common/charts/model/CChart.ts';
import { CChartSpace } from '../../../common/charts/model/CChartSpace.ts';
import { Ax_Counter, CPlotArea } from '../../../common/charts/model/CPlotArea.ts';
import type { CTheme } from '../../../common/format/theme/CTheme.ts';
import { CAbsSizeAnchor, CRelSizeAnchor } from '../../../common/shapes/objects/userShapeAnchors.ts';
import type { ParaDrawing } from '../../../word/drawing/ParaDrawing.ts';
import {
  type Codec,
  emu,
  exactTwips,
  flag,
  isObject,
  type JsonObject,
  keptRow,
  keptWith,
  listOf,
  number,
  objectOf,
  type Row,
  rowsOf,
  text,
  words,
} from '../base/node.ts';
import { writeNonVisual } from '../drawings/nonVisual.ts';
import { shapeProperties } from '../drawings/shapeProperties.ts';
import { colorMap } from '../drawings/themes.ts';
import type { ReaderFromJSON } from '../ReaderFromJSON.ts';
import type { WriterToJSON } from '../WriterToJSON.ts';
import { axisNode } from './axes.ts';
import { chartNode, partsOf, textBody } from './chartNode.ts';
import { chartData, plotAreaRegion } from './extended.ts';
import { dataTable, layout, legend, title, view3D, wall } from './parts.ts';
import { namedAxes, plotNode } from './plots.ts';
import {
  chartColors,
  chartStyle,
  externalReference,
  pivotFormat,
  pivotSource,
  printSettings,
  protection,
} from './styles.ts';

const area = rowsOf<CPlotArea>();
/**
 * Gives the number of the axis held under this property, or undefined where there is no axis or no
 * number. Reading does nothing, since the axes themselves come in through the `axId` row.
 */
const current = (key: 'catAx' | 'dateAx' | 'valAx' | 'serAx'): Row<CPlotArea> => ({
  key,
  write: (from) => from[key]?.axId ?? undefined,
  read() {},
});
const areaRows = chartNode(
  () => new CPlotArea(),
  [
    partsOf<CPlotArea>()('axId', 'axId', axisNode),
    partsOf<CPlotArea>()('charts', 'charts', plotNode),
    ...(['catAx', 'dateAx', 'valAx', 'serAx'] as const).map(current),
    area('dTable', 'dTable', dataTable),
    area('layout', 'layout', layout),
    area('plotAreaRegion', 'plotAreaRegion', plotAreaRegion),
    area('spPr', 'spPr', shapeProperties),
  ],
);

/** Axes get new numbers. Those of the text only join them to each other and to what is drawn between them. */
const plotArea: Codec<CPlotArea> = {
  write: areaRows.write,
  // Reads the parts, then joins them by the numbers of the text. New numbers have to come after
  // the map is built, because its keys are the old ones. With the counter at 10, two axes get 11
  // and 12, and the counter stays at 12. A plot area with a plotAreaRegion skips this numbering
  // and calls initializeChartAxes instead.
  read(json, reader) {
    const made = areaRows.read(json, reader);
    if (!made) return undefined;
    const { axId } = objectOf(json);
    const axes = new Map<unknown, CAxisBase>(made.axId.map((axis) => [axis.axId, axis]));
    // The JSON is gone through a second time because an axis can cross one that stands later in
    // the list. With axis 1 crossing 2 and axis 2 crossing 1, each ends up holding the other. A
    // crossAx that matches no axis gives null.
    for (const one of listOf(axId)) {
      const { axId: own, crossAx } = objectOf(one);
      axes.get(own)?.setCrossAx(axes.get(crossAx) ?? null);
    }
    for (const one of made.charts)
      for (const id of namedAxes.get(one) ?? []) {
        // The map compares keys without converting them, so the text "5" does not find axis 5. A
        // number without an axis is passed over.
        const axis = axes.get(id);
        if (axis) one.addAxId(axis);
      }
    // Series of newer charts know their axes by the numbers that these have.
    if (made.plotAreaRegion) made.initializeChartAxes();
    else for (const axis of made.axId) axis.setAxId(++Ax_Counter.GLOBAL_AX_ID_COUNTER);
    return made;
  },
};

const chart = rowsOf<CChart>();
const chartCodec = chartNode(
  () => new CChart(),
  [
    ...(['autoTitleDeleted', 'plotVisOnly', 'showDLblsOverMax'] as const).map((name) => chart(name, name, flag)),
    ...(['backWall', 'floor', 'sideWall'] as const).map((name) => chart(name, name, wall)),
    chart('dispBlanksAs', 'dispBlanksAs', words(st_dispblanksas)),
    chart('legend', 'legend', legend),
    partsOf<CChart>()('pivotFmts', 'pivotFmts', pivotFormat),
    chart('plotArea', 'plotArea', plotArea),
    chart('title', 'title', title),
    chart('view3D', 'view3D', view3D),
  ],
);

/** The workbook that the chart has with it. */
const workbook: Row<CChartSpace> = {
  key: 'externalData',
  // An empty workbook counts as none and gives undefined.
  write: ({ XLSX }) => (XLSX?.length ? toBase64(XLSX) : undefined),
  read(json, into) {
    // Anything but a string leaves XLSX as it was, as does a string for which fromBase64 returns
    // nothing.
    const bytes = typeof json === 'string' && fromBase64(json);
    if (bytes) into.setXLSX(bytes);
  },
};
/** Colours and fonts of its own, as those of another document. */
const themeNode: Codec<CTheme> = {
  // The writer does the work here, so without one the result is undefined.
  write: (theme, writer) => writer?.SerTheme(theme),
  read: (json, reader) => (isObject(json) ? reader?.ThemeFromJSON(json) : undefined),
};
const space = rowsOf<CChartSpace>();
/**
 * The methods below call write and fill of this table, not read: a chart space being read already
 * exists and is attached by the time its rows are filled.
 */
const spaceRows = chartNode(
  () => new CChartSpace(),
  [
    space('chart', 'chart', chartCodec),
    space('chartData', 'chartData', chartData),
    space('chartColors', 'chartColors', chartColors),
    space('chartStyle', 'chartStyle', chartStyle),
    space('clrMapOvr', 'clrMapOvr', colorMap),
    space('date1904', 'date1904', flag),
    workbook,
    space('externalReference', 'externalReference', externalReference),
    space('lang', 'lang', text),
    space('pivotSource', 'pivotSource', pivotSource),
    space('printSettings', 'printSettings', printSettings),
    space('protection', 'protection', protection),
    space('roundedCorners', 'roundedCorners', flag),
    space('style', 'style', number),
    space('themeOverride', 'themeOverride', themeNode),
    space('txPr', 'txPr', textBody),
  ],
);

export const chartWriting = methodsOf<WriterToJSON>()({
  SerChartSpace(chartSpace: CChartSpace): JsonObject {
    // These fields have no row in spaceRows, so each is written by hand below.
    const { extX, extY, spPr, nvGraphicFramePr, locks, userShapes } = chartSpace;
    return {
      extX: emu.write(extX, this),
      extY: emu.write(extY, this),
      ...(spaceRows.write(chartSpace, this) as object),
      ...(spPr && { spPr: shapeProperties.write(spPr, this) }),
      ...(nvGraphicFramePr && {
        nvGraphicFramePr: writeNonVisual(nvGraphicFramePr, locks ?? 0, chartSpace.getObjectType()),
      }),
      userShapes: userShapes.map((anchor) => {
        // The start of an anchor goes through exactTwips and is left out when null, while toX and
        // toY are written as they are. The type follows the kept values in the object, so it wins
        // if they hold the same key.
        const { fromX, fromY, toX, toY, object } = anchor;
        return {
          ...(fromX !== null && { fromX: exactTwips.write(fromX, this) }),
          ...(fromY !== null && { fromY: exactTwips.write(fromY, this) }),
          object: object && this.SerGraphicObject(object),
          toX,
          toY,
          ...keptWith(anchor, this),
          type: anchor instanceof CRelSizeAnchor ? 'relSizeAnchor' : 'absSizeAnchor',
        };
      }),
      type: 'chartSpace',
    };
  },
});

export const chartReading = methodsOf<ReaderFromJSON>()({
  ChartSpaceFromJSON(json: unknown, parent: ParaDrawing | null = null): CChartSpace {
    const made = new CChartSpace();
    this.attach(made, parent);
    spaceRows.fill(json, made, this);
    this.fillObject(made, json, 'nvGraphicFramePr', (own) => made.setNvGraphicFramePr(own));
    for (const one of listOf(objectOf(json)['userShapes'])) {
      const { type, fromX, fromY, toX, toY, object } = objectOf(one);
      // A missing or unknown type gives an absolute anchor, which mirrors the test made in
      // writing.
      const anchor = type === 'relSizeAnchor' ? new CRelSizeAnchor() : new CAbsSizeAnchor();
      const shape = isObject(object) ? this.GraphicObjFromJSON(object) : null;
      // A coordinate that was left out in writing comes back as null, not undefined.
      const from = (value: unknown): number | null => exactTwips.read(value, this) ?? null;
      anchor.setFromTo(from(fromX), from(fromY), number.read(toX, this) ?? null, number.read(toY, this) ?? null);
      anchor.setObject(shape);
      keptRow.read(objectOf(one)['kept'], anchor, this);
      made.addUserShape(undefined, anchor);
    }
    return made;
  },
});
