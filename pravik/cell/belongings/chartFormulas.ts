import {
  c_oserct as C,
  c_oserct_chartFiltering,
  c_oserct_filteredSeries,
} from '../../common/base/codes/binary/chartBinary.ts';
import { GraphicFrameChild, GraphicObjectType, ShapeChild } from '../../common/base/codes/binary/presentationBinary.ts';
import { g_nodeAttributeEnd, g_nodeAttributeStart } from '../../common/format/base/ppty.ts';
import { behind, drawingsWith, type Follow, firstText, listOf, type Parts } from './drawnFrames.ts';
import { changeText, readLong } from './itemBytes.ts';

// The charts among the drawings of a sheet take their texts and numbers from cells, shapes may show the text of one, and
// any drawing can lead to one. Drawings are kept in bytes: here stands where these have such formulas.

/** A list by the names of its items. */
const named = <Names extends string>(
  numbers: Readonly<Record<Names, number>>,
  parts: { readonly [Name in NoInfer<Names>]?: Follow },
): Follow =>
  listOf(
    Object.fromEntries(Object.entries<Follow>(parts as never).map(([name, part]) => [numbers[name as Names], part])),
  );

const formula: Follow = (value, change) => changeText(change)(value) ?? value;

const strRef = named(C.strref, { f: formula });
const numRef = named(C.numref, { f: formula });
const categories = named(C.axdatasource, { strRef, numRef, multiLvlStrRef: named(C.multilvlstrref, { f: formula }) });
const values = named(C.numdatasource, { numRef });
const tx = named(C.tx, { strRef });
const title = named(C.title, { tx });
const dLbls = named(C.dlbls, { dLbl: named(C.dlbl, { tx }) });
const filtering = named(C.chartfiltering, { datalabelsRange: named(C.datalabelsrange, { f: formula }) });
const seriesParts = {
  tx: named(C.sertx, { strRef }),
  cat: categories,
  val: values,
  xVal: categories,
  yVal: values,
  bubbleSize: values,
  errBars: named(C.errbars, { plus: values, minus: values }),
  dLbls,
};
const seriesItems: Parts = {
  [c_oserct_chartFiltering]: filtering,
  ...Object.fromEntries(
    Object.entries(seriesParts).map(([name, part]) => [C.ser[name as keyof typeof seriesParts], part]),
  ),
};
const allOfSeries = listOf(seriesItems);
const numbersOfSeries = listOf({ [C.ser.val]: values, [C.ser.yVal]: values });

const noCells = /^[^(),]+!#REF!$/;
/** A series goes with its cells. */
const ser: Parts[number] = (value, change) => {
  let isGone = false;
  numbersOfSeries(value, (text) => {
    isGone ||= !noCells.test(text) && noCells.test(change(text));
    return text;
  });
  return isGone ? null : allOfSeries(value, change);
};
const hidden = named(C.filteredseries, { series: named(C.filteredser, { ser: allOfSeries }) });

const axes = { valAx: C.valax, catAx: C.catax, dateAx: C.dateax, serAx: C.serax } as const;
const plotArea = listOf(
  Object.fromEntries(
    Object.entries(C.plotarea).flatMap(([name, item]): [number, Follow][] => {
      const axis = axes[name as keyof typeof axes];
      if (axis) return [[item, listOf({ [axis.title]: title })]];
      if (!name.endsWith('Chart')) return [];
      const members = C[name.toLowerCase() as 'barchart'];
      // Prices are shown together, or not at all.
      const series = name === 'stockChart' ? allOfSeries : ser;
      return [[item, listOf({ [members.ser]: series, [members.dLbls]: dLbls, [c_oserct_filteredSeries]: hidden })]];
    }),
  ),
);
const chart = named(C.chartspace, { chart: named(C.chart, { title, plotArea }) });

const dimension = named(C.chartexdimension, {
  f: named(C.chartexformula, { CONTENT: formula }),
  nf: named(C.chartexformula, { CONTENT: formula }),
});
const extendedChart = named(C.chartexspace, {
  chartData: named(C.chartexdata, { data: named(C.chartexdatablock, { numDim: dimension, strDim: dimension }) }),
});

/** Of the attributes that name a drawing, the first is a number; these are texts, and all others flags. */
const textsOfName: readonly number[] = [1, 3, 4];
const longSize = 4;

function endOfName(value: Uint8Array): number {
  let at = 1;
  while (at < value.length && value[at] !== g_nodeAttributeEnd) {
    const attribute = value[at++]!;
    if (textsOfName.includes(attribute)) at += longSize + readLong(value.subarray(at, at + longSize));
    else at += attribute === 0 ? longSize : 1;
  }
  return at + 1;
}

/** A place in the workbook is an address that begins with "#". */
const target: Follow = (value, change) =>
  firstText(value, (address) => {
    const place = address.startsWith('#') ? change(address.slice(1)) : '#REF!';
    return place.includes('#REF!') ? address : `#${place}`;
  });
const linkOfName: Follow = (value, change) =>
  value[0] === g_nodeAttributeStart
    ? behind(endOfName(value), value, (rest) => listOf({ 0: target })(rest, change))
    : value;
const linked = { 0: listOf({ 0: linkOfName }) };

const textLink = { [ShapeChild.TextLink]: firstText };
const charts = { [GraphicFrameChild.Chart]: chart, [GraphicFrameChild.ChartEx]: extendedChart };
const drawings = drawingsWith(
  {
    ...Object.fromEntries(Object.values(GraphicObjectType).map((kind) => [kind, listOf(linked)])),
    [GraphicObjectType.Shape]: listOf({ ...linked, ...textLink }),
    [GraphicObjectType.GraphicFrame]: listOf({ ...linked, ...charts }),
  },
  linked,
);
const shapes = drawingsWith({ [GraphicObjectType.Shape]: listOf(textLink) });

/** Changes the formulas of a drawing in the two records that embed it. */
export const drawnFormulas = (value: Uint8Array, change: (formula: string) => string): Uint8Array =>
  drawings(value, change);

/** The same for shapes alone. */
export const drawnLinks = (value: Uint8Array, change: (link: string) => string): Uint8Array => shapes(value, change);
