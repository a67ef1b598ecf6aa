import { c_oserct, st_dispblanksas, st_pagesetuporientation } from '#pravik/common/base/codes/binary/chartBinary.ts';
import { GraphicFrameChild } from '#pravik/common/base/codes/binary/presentationBinary.ts';
import { items } from '#pravik/common/base/memory/itemFraming.ts';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import { List } from '../../binary/List.ts';
import { within } from '../../binary/Record.ts';
import type { Body } from '../../binary/state.ts';
import { choice, double, long, onOff, unsigned } from '../../xml/scalars.ts';
import { type XmlElement, xml } from '../../xml/XmlElement.ts';
import { colorMap, themeOverride } from '../theme.ts';
import { dataWorkbook } from './dataWorkbook.ts';
import { label, legend, marker, pictureOptions, title } from './formats.ts';
import {
  attributesOf,
  count,
  flag,
  letters,
  list,
  listOf,
  looks,
  membersOf,
  oneOf,
  whole,
  word,
  words,
} from './members.ts';
import { ownPart, sourcesOfLooks, workbook } from './parts.ts';
import { plotArea } from './plot.ts';
import { userShapes } from './userShapes.ts';

// Charts of the kinds that all programs know: columns, lines, pies and so on.

const T = c_oserct;

const wall = list(listOf(T.surface, { thickness: whole, spPr: looks, pictureOptions }));
const view = listOf(T.view3d, {
  rotX: whole,
  hPercent: whole,
  rotY: whole,
  depthPercent: whole,
  rAngAx: flag,
  perspective: whole,
});
const pivotFormat = listOf(T.pivotfmt, { idx: count, spPr: looks, txPr: words, marker, dLbl: label });
const plot = listOf(T.chart, {
  title,
  autoTitleDeleted: flag,
  pivotFmts: list(listOf(T.pivotfmts, { pivotFmt: list(pivotFormat) })),
  view3D: list(view),
  floor: wall,
  sideWall: wall,
  backWall: wall,
  plotArea,
  legend,
  plotVisOnly: flag,
  dispBlanksAs: oneOf(st_dispblanksas),
  showDLblsOverMax: flag,
});

const headerAndFooter = new List(items, [
  ...attributesOf(T.headerfooter, { alignWithMargins: onOff, differentOddEven: onOff, differentFirst: onOff }),
  ...membersOf(T.headerfooter, {
    oddHeader: letters,
    oddFooter: letters,
    evenHeader: letters,
    evenFooter: letters,
    firstHeader: letters,
    firstFooter: letters,
  }),
]);
const margins = new List(
  items,
  attributesOf(T.pagemargins, { l: double, r: double, t: double, b: double, header: double, footer: double }),
);
const pageSetup = new List(
  items,
  attributesOf(T.pagesetup, {
    paperSize: unsigned,
    firstPageNumber: unsigned,
    orientation: choice(st_pagesetuporientation),
    blackAndWhite: onOff,
    draft: onOff,
    useFirstPageNumber: onOff,
    horizontalDpi: long,
    verticalDpi: long,
    copies: unsigned,
  }),
);
const printSettings = listOf(T.printsettings, {
  headerFooter: list(headerAndFooter),
  pageMargins: list(margins),
  pageSetup: list(pageSetup),
});

const protection = listOf(T.protection, {
  chartObject: flag,
  data: flag,
  formatting: flag,
  selection: flag,
  userInterface: flag,
});

const chartSpace = new List(items, [
  ...membersOf(T.chartspace, {
    date1904: flag,
    lang: word,
    roundedCorners: flag,
    style: whole,
    clrMapOvr: list(within(0, colorMap)),
    pivotSource: list(listOf(T.pivotsource, { name: letters, fmtId: count })),
    protection: list(protection),
    chart: list(plot),
    spPr: looks,
    txPr: words,
  }),
  workbook('c:externalData'),
  ...membersOf(T.chartspace, { printSettings: list(printSettings) }),
  ownPart(T.chartspace.userShapes, Types.chartDrawing, 'c:userShapes', userShapes, 'c:userShapes'),
  ...sourcesOfLooks(T.chartspace),
  ownPart(T.chartspace.themeOverride, Types.themeOverride, 'a:themeOverride', themeOverride),
]);

const behindData: readonly string[] = ['c:printSettings', 'c:userShapes', 'c:extLst'];

/**
 * A stock chart has three series or four: other programs refuse a file where somebody has taken one away. Lines with the
 * same bars show the same.
 */
function mendStocks(space: XmlElement): void {
  const plots = space.find('c:chart', 'c:plotArea');
  if (!plots) return;
  plots.children = plots.children.map((plot) => {
    const series = plot.children.filter(({ name }) => name === 'c:ser').length;
    if (plot.name !== 'c:stockChart' || series === 3 || series === 4) return plot;
    return xml('c:lineChart', {}, xml('c:grouping', { val: 'standard' }), plot.children);
  });
}

/** Some programs leave out the number of a series, without which others refuse the file. */
function numberSeries(space: XmlElement): void {
  const plots = space.find('c:chart', 'c:plotArea')?.children ?? [];
  for (const [place, series] of plots.flatMap((plot) => plot.all('c:ser')).entries())
    if (!series.child('c:idx'))
      series.children.unshift(xml('c:idx', { val: series.child('c:order')?.get('val') ?? place }));
}

const no: readonly unknown[] = ['0', 'false'];

/** The name of the only series is the title of its chart, unless somebody has taken it away. Answers what has no other title. */
function namedAfterSeries(space: XmlElement): XmlElement | null {
  const plot = space.child('c:chart');
  const removed = plot?.child('c:autoTitleDeleted');
  if (!plot || plot.child('c:title') || (removed && !no.includes(removed.get('val')))) return null;
  const [kind, ...others] = plot.child('c:plotArea')?.children.filter(({ name }) => name.endsWith('Chart')) ?? [];
  const [series, next] = kind?.all('c:ser') ?? [];
  const name = series?.child('c:tx');
  // An empty cell names nothing.
  const cache = name?.find('c:strRef', 'c:strCache');
  const hasName = name && (!cache || cache.find('c:pt', 'c:v')?.text);
  return !others.length && !next && hasName ? plot : null;
}

/** Files don't mention such a title. */
const addTitle = (space: XmlElement): void =>
  void namedAfterSeries(space)?.children.unshift(xml('c:title', {}, xml('c:overlay', { val: 0 })));

/** A chart that has lost all series but one has no title for that. */
function refuseTitle(space: XmlElement): void {
  const plot = namedAfterSeries(space);
  if (!plot) return;
  const others = plot.children.filter(({ name }) => name !== 'c:autoTitleDeleted');
  plot.children = [xml('c:autoTitleDeleted', { val: 1 }), ...others];
}

/** A chart in a text or on a slide brings its data along, so that other programs can change them. */
const chartWithData: Body = {
  framing: chartSpace.framing,
  encode(out, from) {
    addTitle(from);
    chartSpace.encode(out, from);
  },
  decode(input, length, into) {
    chartSpace.decode(input, length, into);
    mendStocks(into);
    numberSeries(into);
    refuseTitle(into);
    if (input.part.isOfWorkbook || into.child('c:externalData')) return;
    const bytes = dataWorkbook(into);
    if (!bytes) return;
    const id = input.part.add(Types.package, () => bytes);
    const next = into.children.findIndex(({ name }) => behindData.includes(name));
    const data = xml('c:externalData', { 'r:id': id }, xml('c:autoUpdate', { val: 0 }));
    into.children.splice(next < 0 ? into.children.length : next, 0, data);
  },
};

/** A chart as the content of a graphic frame. */
export const chart = ownPart(GraphicFrameChild.Chart, Types.chart, 'c:chartSpace', chartWithData, 'c:chart');
