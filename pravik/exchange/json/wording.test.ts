/*
 * Sends JSON through ReaderFromJSON and back through WriterToJSON and compares the result with
 * what went in. Small named nodes are checked first, from a table that picks the method pair by
 * name; charts, drawings, sections and paragraph properties follow. The constants at the top of
 * each part are building blocks that larger nodes reuse. Numbers that are given anew on reading
 * are taken out before comparing, or the check only asks that the expected keys are present. The
 * editor and the fonts must be set up before any test runs.
 */
import { beforeAll, expect, test } from 'vitest';
import { makeDocx } from '#converter/docx/testing/makeDocx.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { open } from '../../../tests/savedDocument.ts';
import '../../word/builder/index.ts';
import { setEditor } from '../../common/base/globals.ts';
import { SectPr } from '../../word/sections/SectPr.ts';
import '../../common/index.ts';
import { isObject } from './base/node.ts';
import { ReaderFromJSON, WriterToJSON } from './index.ts';
import type { NamedReading } from './namedNodes.ts';

// What hosts have stored comes back in the very words: a key or a word that nobody knows would be missing.

beforeAll(async () => {
  // Awaited first, so that the fonts are there when the document is opened.
  await useFontPack();
  setEditor({ logicDocument: open(makeDocx({ body: '<w:p/>' })), sendEvent() {} } as never);
});

/**
 * This and the following pieces are used by reference in many nodes. Treat them as read-only: a
 * change to one of them shifts the input and the expectation of every test that contains it.
 */
const color = { color: { val: 'FF0000', type: 'srgbClr' }, mods: [], type: 'uniColor' };
/**
 * The simplest complete fill. It stands for itself under Fill and serves lines, shape properties,
 * shading, borders and tables below.
 */
const solid = { fill: { color, type: 'solid' }, transparent: 255, type: 'fill', fillType: 'solid' };
const rectangle = { b: 0, l: 1, r: 2, t: 3 };
const ref = { idx: 2, color };
/**
 * The words here are picked from different lists, such as two unlike line ends, so that a head
 * written as a tail would be noticed.
 */
const line = {
  fill: solid,
  lineJoin: { type: 'miter', lim: 800_000 },
  algn: 'in',
  cap: 'sq',
  cmpd: 'thinThick',
  w: 12_700,
  headEnd: { type: 'stealth', len: 'lg', w: 'sm' },
  tailEnd: { type: 'oval', len: 'med', w: 'med' },
  prstDash: 'sysDashDotDot',
  type: 'stroke',
};
const spPr = { ln: line, fill: solid, bwMode: 3 };
const style = { lnRef: ref, fillRef: ref, effectRef: ref, fontRef: { idx: 'minor', color } };
/**
 * Numbers the names from 1: lengths('x', 'y', 'z') is { x: 1, y: 2, z: 3 }. As no two values in a
 * call are equal, a reader that mixes up two keys fails, and starting at 1 keeps a value from
 * looking like a missing one.
 */
const lengths = (...names: string[]): object => Object.fromEntries(names.map((name, place) => [name, place + 1]));
/**
 * Alternates from true: flags('a', 'b', 'c') is { a: true, b: false, c: true }. Swapped neighbours
 * are noticed, and the false entries check that false is written out and not left away. Names two
 * places apart have equal values.
 */
const flags = (...names: string[]): object => Object.fromEntries(names.map((name, place) => [name, place % 2 === 0]));

/**
 * The allowed keys are worked out from NamedReading: each name that ends in FromJSON, without that
 * ending, so FillFromJSON allows Fill. A misspelt key is a compile error, while Partial lets a
 * reader go without a case here. Each key needs a matching method that starts with Ser, which the
 * types do not check.
 */
const nodes: Partial<
  Record<keyof { [Name in keyof NamedReading as Name extends `${infer N}FromJSON` ? N : never]: 1 }, readonly object[]>
> = {
  Fill: [
    solid,
    { fill: null, type: 'fill', fillType: 'none' },
    {
      fill: {
        gsLst: [{ color, pos: 0 }],
        lin: { ang: 5_400_000, scaled: true },
        path: { path: 'rect', fillToRect: rectangle },
        rotWithShape: true,
        type: 'gradFill',
      },
      type: 'fill',
      fillType: 'grad',
    },
    { fill: { fgClr: color, bgClr: color, prst: 'pct5', type: 'pattFill' }, type: 'fill', fillType: 'patt' },
    {
      fill: {
        blip: [],
        srcRect: rectangle,
        tile: { algn: 'ctr', flip: 1, sx: 50_000, sy: 50_000, tx: 3, ty: 4 },
        stretch: { fillRect: rectangle },
        rotWithShape: false,
        rasterImageId: 'image1.png',
        type: 'blipFill',
      },
      type: 'fill',
      fillType: 'blip',
    },
    { fill: { type: 'noFill' }, type: 'fill', fillType: 'noFill' },
    { fill: { type: 'grp' }, type: 'fill', fillType: 'grp' },
  ],
  SpPr: [
    {
      ...spPr,
      xfrm: { ext: { cx: 360_000, cy: 36_000 }, off: { x: 0, y: 72_000 }, flipH: true, flipV: false, rot: 1.5 },
    },
  ],
  SpStyle: [style],
  TextFit: [
    { type: 'normAutoFit', fontScale: 90_000, lnSpcReduction: 10_000 },
    { type: 'noAutoFit' },
    { type: 'autoFit' },
  ],
  Sp3D: [
    {
      bevelB: { prst: 'softRound' },
      bevelT: { prst: 'artDeco' },
      contourClr: color,
      extrusionClr: color,
      ...lengths('contourW', 'extrusionH'),
      prstMaterial: 'softmetal',
      z: 3,
    },
  ],
  Scene3d: [
    {
      backdrop: { anchor: lengths('x', 'y', 'z'), norm: lengths('dx', 'dy', 'dz'), up: lengths('dx', 'dy', 'dz') },
      camera: { rot: {}, fov: 5, prst: 'orthographicFront', zoom: 7 },
      lightRig: { rot: {}, dir: 'tl', rig: 'threePt' },
    },
  ],
  DefSpDefinition: [{ bodyPr: {}, spPr, style }],
  Bullet: [
    {
      bulletColor: { type: 'clr', color },
      bulletSize: { type: 'pct', val: 50_000 },
      bulletTypeface: { type: 'bufont', typeface: 'Arial' },
      bulletType: { type: 'blip', buBlip: { blip: { fill: { type: 'noFill' }, type: 'fill', fillType: 'noFill' } } },
    },
  ],
  Shd: [
    {
      val: 'pct10',
      color: { auto: false, r: 1, g: 2, b: 3 },
      fill: { auto: true, r: 0, g: 0, b: 0 },
      fillRef: ref,
      themeColor: solid,
      themeFill: solid,
    },
  ],
  DocBorder: [
    { color: { auto: false, r: 1, g: 2, b: 3 }, lineRef: ref, sz: 4, space: 1, themeColor: solid, value: 'single' },
  ],
  TableRowPr: [
    {
      cantSplit: true,
      ...lengths('gridAfter', 'gridBefore'),
      jc: 'end',
      tblCellSpacing: 20,
      tblHeader: true,
      trHeight: { val: 300, hRule: 'exact' },
      trPrChange: { tblCellSpacing: null, type: 'tableRowPr' },
      wAfter: { type: 'dxa', w: 100 },
      wBefore: { type: 'pct', w: 50 },
      type: 'tableRowPr',
    },
  ],
  ChartColors: [{ id: 10, items: [color], meth: null }],
  PrintSettings: [
    {
      headerFooter: {
        ...{ evenFooter: 'a', evenHeader: 'b', firstFooter: 'c', firstHeader: 'd', oddFooter: 'e', oddHeader: 'f' },
        ...flags('alignWithMargins', 'differentFirst', 'differentOddEven'),
      },
      pageMargins: lengths('b', 'footer', 'header', 'l', 'r', 't'),
      pageSetup: {
        ...flags('blackAndWhite', 'draft', 'useFirstPageNumb'),
        ...lengths(
          'copies',
          'firstPageNumber',
          'horizontalDpi',
          'paperHeight',
          'paperSize',
          'paperWidth',
          'verticalDpi',
        ),
        orientation: 'landscape',
      },
    },
  ],
  Protection: [flags('chartObject', 'data', 'formatting', 'selection', 'userInterface')],
  PtPrSet: [
    {
      ...flags('coherent3DOff', 'custFlipHor', 'custFlipVert', 'custT', 'phldr'),
      ...{ csCatId: 'a', csTypeId: 'b', loCatId: 'c', loTypeId: 'd', phldrT: 'e', presAssocID: 'f', presName: 'g' },
      ...{ presStyleLbl: 'h', qsCatId: 'i', qsTypeId: 'j' },
      ...lengths('custAng', 'custLinFactNeighborX', 'custLinFactNeighborY', 'custLinFactX', 'custLinFactY'),
      ...lengths('custRadScaleInc', 'custRadScaleRad', 'custScaleX', 'custScaleY', 'custSzX', 'custSzY'),
      ...lengths('presStyleCnt', 'presStyleIdx'),
      presLayoutVars: {
        animLvl: { type: 'animLvl', val: 'lvl' },
        animOne: { type: 'animOne', val: 'branch' },
        bulletEnabled: { type: 'bulletEnabled', val: true },
        chMax: { type: 'chMax', val: 0 },
        chPref: { type: 'chPref', val: 3 },
        dir: { type: 'dir', val: 'rev' },
        hierBranch: { type: 'hierBranch', val: 'hang' },
        orgChart: { type: 'orgChart', val: false },
        resizeHandles: { type: 'resizeHandles', val: 'rel' },
        objType: 'varLst',
      },
    },
  ],
  Cxn: [
    {
      ...{ destId: 'a', modelId: 'b', parTransId: 'c', presId: 'd', sibTransId: 'e', srcId: 'f' },
      ...lengths('destOrd', 'srcOrd'),
      type: 'unknownRelationShip',
    },
  ],
  Choose: [
    {
      if: [
        {
          axis: [{ type: 'axie', val: 'precedSib' }],
          cnt: [1],
          hideLastTrans: [false],
          ptType: [{ type: 'element', val: 'nonAsst' }],
          st: [1],
          step: [1],
          list: [{ list: [], name: 'n', chOrder: 't', moveWith: 'm', styleLbl: 's', objType: 'layoutNode' }],
          alg: { param: [], rev: 1, type: 'hierRoot', objType: 'alg' },
          shape: {
            ...{ blip: 'b', type: 'rect', objType: 'sshape' },
            ...flags('blipPhldr', 'hideGeom', 'lkTxEntry'),
            ...lengths('rot', 'zOrderOff'),
          },
          constrLst: {
            list: [
              {
                ...{ fact: 2, for: 'des', forName: 'a', op: 'gte', refFor: 'ch', refForName: 'b', refType: 'w' },
                ptType: { type: 'element', val: 'all' },
                refPtType: { type: 'element', val: 'doc' },
                ...{ type: 'primFontSz', val: 3, objType: 'constrLst' },
              },
            ],
            objType: 'constrLst',
          },
          ruleLst: {
            list: [
              {
                ...{ fact: 'Nan', for: 'self', forName: 'a', max: 'Nan', type: 'h', val: 5 },
                ptType: { type: 'element', val: 'all' },
              },
            ],
            objType: 'ruleLst',
          },
          ...{ func: 'maxDepth', name: 'i', op: 'neq', val: '2' },
        },
      ],
      else: { list: [], name: 'e' },
      name: 'c',
      objType: 'choose',
    },
  ],
  ColorDefStyleLbl: [{ txLinClrLst: { type: 'txLinClrLst', hueDir: 'ccw', meth: 'cycle', list: [color] }, name: 'n' }],
};

// Makes one test for each key. Its cases run in one loop, so the first that fails ends the test
// for that name.
test.each(Object.entries(nodes))('%s', (name, cases) => {
  // The callback hands addresses back unchanged, so names such as image1.png come out as they went
  // in. The cast allows methods to be looked up by a composed name.
  const reading = new ReaderFromJSON((address) => address) as unknown as Record<string, (json: unknown) => unknown>;
  const writing = new WriterToJSON() as unknown as Record<string, (value: unknown) => unknown>;
  // For Fill this calls FillFromJSON and then SerFill. Passing through JSON text leaves what a
  // host would really store: keys with undefined disappear and only plain data remains. toEqual
  // then fails on a lost key as well as on an extra one.
  for (const json of cases)
    expect(JSON.parse(JSON.stringify(writing[`Ser${name}`]!(reading[`${name}FromJSON`]!(json))))).toEqual(json);
});

/** Other numbers than those of the text: new objects have their own. */
const unnumbered = (json: unknown): unknown => {
  // Lists are cleaned entry by entry and keep their order and length. Anything that is neither a
  // list nor an object is returned as it is.
  if (Array.isArray(json)) return json.map(unnumbered);
  if (!isObject(json)) return json;
  // The names with an underscore are taken out only to be dropped. axId and crossAx are kept
  // aside, because something of them is put back below.
  const { id: _id, axId, crossAx, catAx: _c, valAx: _v, dateAx: _d, serAx: _s, ...rest } = json;
  // axId has two meanings. In a plot it is a list of numbers, [1, 2], and is dropped; in the plot
  // area it is a list of whole axes and must stay to be compared. The type of the first entry
  // decides. An axis's own axId is a plain number and is dropped too.
  const axes = Array.isArray(axId) && isObject(axId[0]) ? { axId: unnumbered(axId) } : {};
  // crossAx becomes true, so the test still sees whether an axis crosses another, though not which
  // one. Axes pass through the cleaning twice, once above and once here, which does no harm: the
  // numbers are already gone and true stays true.
  return Object.fromEntries(
    Object.entries({ ...rest, ...axes, ...(crossAx ? { crossAx: true } : {}) }).map(([key, value]) => [
      key,
      unnumbered(value),
    ]),
  );
};

/**
 * The modes alternate between edge and factor, so that a mode written under its neighbour's key is
 * noticed.
 */
const layout = {
  ...lengths('h', 'w', 'x', 'y'),
  hMode: 'edge',
  wMode: 'factor',
  xMode: 'edge',
  yMode: 'factor',
  layoutTarget: 'inner',
};
const numFmt = { formatCode: '0.0', sourceLinked: false };
/**
 * Spread into a single label and into the labels of a whole series, which have the same six
 * switches.
 */
const shown = flags('showBubbleSize', 'showCatName', 'showLegendKey', 'showPercent', 'showSerName', 'showVal');
/**
 * Also serves as the label of a trendline, of the display units of an axis and of a pivot format,
 * so one change here touches all of these.
 */
const dLbl = { delete: false, dLblPos: 'inEnd', idx: 1, layout, numFmt, separator: ';', ...shown, spPr };
/**
 * Labels of a series, with one label of their own inside. Position and separator differ from those
 * of dLbl, so the inner values cannot pass for the outer ones.
 */
const dLbls = {
  delete: false,
  dLbl: [dLbl],
  dLblPos: 'bestFit',
  leaderLines: spPr,
  numFmt,
  separator: ',',
  ...shown,
  showLeaderLines: true,
  spPr,
};
const marker = { size: 7, spPr, symbol: 'triangle' };
const pictureOptions = {
  ...flags('applyToEnd', 'applyToFront', 'applyToSides'),
  ...lengths('pictureFormat', 'pictureStackUnit'),
};
/**
 * One point of a series with everything that may be set on it; the plots below share it whatever
 * their kind.
 */
const dPt = [{ bubble3D: false, explosion: 5, idx: 0, invertIfNegative: true, marker, pictureOptions, spPr }];
/**
 * One point, but a count of 3: the count must be kept as given and not worked out from the points.
 * The null formatCode of the point must come back as null, although the list has a format of its
 * own.
 */
const numLit = { formatCode: 'General', pt: [{ v: 1.5, formatCode: null, idx: 0 }], ptCount: 3 };
/**
 * Categories of several levels with a formula and its cache. The two counts are separate keys, one
 * for the level and one for the whole.
 */
const cat = {
  multiLvlStrRef: { f: 'A1', multiLvlStrCache: { lvl: [{ pt: [{ v: 'a', idx: 0 }], ptCount: 1 }], ptCount: 1 } },
};
/**
 * Values given as literal numbers, in contrast to cat, which refers to cells.
 */
const val = { numLit };
const trendlines = [
  {
    ...lengths('backward', 'forward', 'intercept', 'order', 'period'),
    dispEq: true,
    dispRSqr: false,
    name: 't',
    spPr,
    trendlineLbl: dLbl,
    trendlineType: 'movingAvg',
  },
];
const errBars = [
  {
    errBarType: 'plus',
    errDir: 'x',
    errValType: 'stdDev',
    minus: { numLit },
    noEndCap: true,
    plus: { numLit },
    spPr,
    val: 5,
  },
];
const upDownBars = { downBars: spPr, gapWidth: 10, upBars: spPr };
/**
 * Series are built up in three steps: common holds what each one has, whole adds labels, points,
 * error bars and trendlines, and points adds the x and y values of scatter and bubble charts.
 */
const common = { idx: 0, order: 1, spPr };
const whole = { ...common, dLbls, dPt, errBars, trendlines };
const points = { ...whole, xVal: cat, yVal: val };
/**
 * The plots name their axes by these numbers, which are the axId values of the first two entries
 * of axes. Keep the two in step when editing.
 */
const axId = [1, 2];
/**
 * One entry for each kind of chart, with the settings of that kind. The pie and doughnut charts
 * have no axId. Keys with null, like the shape of the bar chart, check that null is written back
 * and not dropped.
 */
const plots = [
  {
    b3D: true,
    axId,
    barDir: 'col',
    dLbls,
    gapWidth: 1,
    grouping: 'percentStacked',
    overlap: 2,
    serLines: spPr,
    ser: [{ ...whole, cat, invertIfNegative: true, pictureOptions, shape: 'coneToMax', val }],
    varyColors: true,
    shape: null,
    type: 'barChart',
  },
  {
    axId,
    dLbls,
    dropLines: spPr,
    grouping: 'stacked',
    hiLowLines: spPr,
    marker: true,
    ser: [{ ...whole, cat, marker, smooth: true, val }],
    smooth: false,
    upDownBars,
    varyColors: false,
    type: 'lineChart',
  },
  {
    firstSliceAng: 90,
    dLbls,
    ser: [{ ...common, dLbls, dPt, cat, explosion: 3, val }],
    varyColors: true,
    type: 'pieChart',
  },
  {
    firstSliceAng: 90,
    holeSize: 50,
    dLbls,
    ser: [{ ...common, dLbls, dPt, cat, explosion: 3, val }],
    varyColors: true,
    type: 'doughnutChart',
  },
  {
    axId,
    dLbls,
    dropLines: spPr,
    grouping: 'standard',
    ser: [{ ...whole, cat, pictureOptions, val }],
    varyColors: true,
    type: 'areaChart',
  },
  {
    axId,
    dLbls,
    dropLines: spPr,
    hiLowLines: spPr,
    ser: [{ ...whole, cat, marker, smooth: null, val }],
    upDownBars,
    type: 'stockChart',
  },
  { axId, dLbls, scatterStyle: 'smoothMarker', ser: [{ ...points, marker, smooth: true }], type: 'scatterChart' },
  {
    axId,
    bubble3D: true,
    bubbleScale: 100,
    dLbls,
    ser: [{ ...points, bubble3D: true, bubbleSize: val, invertIfNegative: false }],
    showNegBubbles: true,
    sizeRepresents: 'w',
    varyColors: true,
    type: 'bubbleChart',
  },
  { axId, bandFmts: [{ idx: 0, spPr }], ser: [{ ...common, cat, val }], wireframe: true, type: 'surfaceChart' },
  {
    axId,
    dLbls,
    radarStyle: 'filled',
    ser: [{ ...common, dPt, cat, marker, val }],
    varyColors: true,
    type: 'radarChart',
  },
];
/**
 * Used for the chart and for each axis.
 */
const title = { overlay: true, layout, spPr };
/**
 * What the four axes have in common. Each entry of axes spreads it first and then adds its number,
 * its side and the settings of its kind.
 */
const axis = {
  crosses: 'autoZero',
  crossesAt: 5,
  delete: true,
  majorGridlines: spPr,
  minorGridlines: spPr,
  majorTickMark: 'cross',
  minorTickMark: 'in',
  numFmt,
  scaling: { logBase: 10, max: 5, min: 1, orientation: 'maxMin' },
  spPr,
  tickLblPos: 'nextTo',
  title,
};
/**
 * One axis of each type. The first two cross each other, and the third and fourth both cross axis
 * 2, so the reader has to resolve a crossAx that points forward as well as ones that point back.
 */
const axes = [
  {
    ...axis,
    axId: 1,
    crossAx: 2,
    axPos: 'b',
    auto: true,
    lblAlgn: 'ctr',
    lblOffset: 100,
    noMultiLvlLbl: true,
    tickLblSkip: 2,
    tickMarkSkip: 3,
    type: 'catAx',
  },
  {
    ...axis,
    axId: 2,
    crossAx: 1,
    axPos: 'l',
    crossBetween: 'midCat',
    dispUnits: { builtInUnit: 'custom', custUnit: 250, dispUnitsLbl: dLbl },
    majorUnit: 5,
    minorUnit: 1,
    type: 'valAx',
  },
  {
    ...axis,
    axId: 3,
    crossAx: 2,
    axPos: 't',
    auto: false,
    baseTimeUnit: 'days',
    lblOffset: 1,
    majorTimeUnit: 'months',
    majorUnit: 1,
    minorTimeUnit: 'years',
    minorUnit: 2,
    type: 'dateAx',
  },
  { ...axis, axId: 4, crossAx: 2, axPos: 'r', tickLblSkip: 2, tickMarkSkip: 3, type: 'serAx' },
];
/**
 * The same node stands for the back wall, the floor and the side wall; the test shows that each is
 * kept, not that they are told apart.
 */
const wall = { pictureOptions, spPr, thickness: 5 };
/**
 * Here plotArea.axId holds the axes themselves, whereas axId inside each entry of charts holds
 * their numbers.
 */
const chart = {
  autoTitleDeleted: true,
  backWall: wall,
  dispBlanksAs: 'span',
  floor: wall,
  sideWall: wall,
  plotVisOnly: true,
  showDLblsOverMax: false,
  title,
  legend: { layout, legendEntry: [{ delete: true, idx: 1 }], legendPos: 'tr', overlay: false, spPr },
  pivotFmts: [{ idx: 0, dLbl, marker, spPr }],
  view3D: { ...lengths('depthPercent', 'hPercent', 'perspective', 'rotX', 'rotY'), rAngAx: true },
  plotArea: {
    axId: axes,
    charts: plots,
    dTable: { ...flags('showHorzBorder', 'showKeys', 'showOutline', 'showVertBorder'), spPr },
    layout,
    spPr,
  },
};

/**
 * Reads one drawing with a fresh reader and writes it with a fresh writer, so tests share no state
 * through them. The result is plain parsed JSON, ready to be compared.
 */
function travelled(json: unknown): unknown {
  const reader = new ReaderFromJSON((address) => address);
  const object = reader.GraphicObjFromJSON(json)!;
  // Has to come after the whole tree is read. A connector may name a shape by its stored number,
  // and only now do the shapes that it can be joined to exist.
  reader.joinConnectors();
  return JSON.parse(JSON.stringify(new WriterToJSON().SerGraphicObject(object)));
}

/**
 * Maps each of the eight names to itself, to complete the colour map of the chart below, in which
 * only backgrounds and texts are assigned by hand.
 */
const same = Object.fromEntries(
  ['accent1', 'accent2', 'accent3', 'accent4', 'accent5', 'accent6', 'hlink', 'folHlink'].map((name) => [name, name]),
);

test('a chart of every kind', () => {
  // A small shape drawn on top of the chart. It has no id of its own here, and the one the writer
  // may add is removed by unnumbered.
  const shape = { extX: 0, extY: 0, spPr, content: null, type: 'shape' };
  const json = {
    extX: 0,
    extY: 0,
    chart,
    clrMapOvr: { bg1: 'lt1', tx1: 'dk1', bg2: 'lt2', tx2: 'dk2', ...same },
    date1904: true,
    lang: 'en-US',
    pivotSource: { fmtId: 1, name: 'p' },
    roundedCorners: true,
    spPr,
    style: 5,
    userShapes: [{ fromX: 13.5, fromY: 720, object: shape, toX: 0.5, toY: 0.25, type: 'relSizeAnchor' }],
    type: 'chartSpace',
  };
  // Both sides are cleaned in the same way. After that the comparison is strict, so an extra or
  // missing key anywhere in the chart still fails.
  expect(unnumbered(travelled(json))).toEqual(unnumbered(json));
});

test('drawings of every kind', () => {
  // Each drawing gets another number, from 5 to 9, so they cannot be confused. These numbers are
  // part of the expectation and must come back, unlike the id that each written drawing has on its
  // own node. The id inside hlinkClick is a text and has nothing to do with them.
  const cNvPr = (id: number): object => ({
    ...{ id, name: 'n', hidden: false, descr: 'd', title: 't' },
    hlinkClick: {
      ...{ id: 'a', invalidUrl: 'b', action: 'c', tgtFrame: 'd', tooltip: 'e' },
      ...flags('history', 'highlightClick', 'endSnd'),
    },
  });
  // idx is a text, not a number, and sz is null; both must come back in that form.
  const ph = { hasCustomPrompt: true, idx: '3', orient: 'horz', sz: null, type: 'sPhType' };
  const nvPr = { isPhoto: false, ph, userDrawn: true, audio: 'sound.mp3' };
  // The same frame serves as xfrm of the drawings and as the text frame of the shape. The group
  // takes it too and adds the offset and extent of its children.
  const locked = { ext: { cx: 360_000, cy: 36_000 }, off: { x: 0, y: 0 } };
  const frame = { ...spPr, xfrm: locked };
  const size = { extX: 0, extY: 0 };
  const shape = {
    ...{ ...size, bWordShape: true, spPr: frame, style, bodyPr: {}, content: null, modelId: '{1}', txXfrm: locked },
    nvSpPr: {
      cNvPr: cNvPr(5),
      nvPr,
      cNvSpPr: { spLocks: { noAdjustHandles: true, noMove: false, noTextEdit: true }, txBox: true },
    },
    type: 'shape',
  };
  // Has the index of its connection point but not the number of the joined shape, because that
  // number is not the same after the journey. It is added to the input further down and checked
  // apart.
  const connector = {
    ...{ ...size, spPr: frame, content: null },
    nvCxnSpPr: { cNvPr: cNvPr(6), nvPr: {}, cNvCxnSpPr: { locks: 0, stCnxIdx: 1 } },
    type: 'connectShape',
  };
  const blipFill = {
    blip: [],
    srcRect: rectangle,
    tile: null,
    stretch: null,
    rasterImageId: 'image1.png',
    type: 'blipFill',
  };
  // Left without a type, since it serves both as an image and as the picture of an oleObject,
  // which adds its own data.
  const picture = {
    ...size,
    blipFill,
    nvPicPr: { cNvPr: cNvPr(7), nvPr: {}, cNvPicPr: { picLocks: { noCrop: true } } },
    spPr: frame,
    style,
  };
  // The least that a cell must bring back: properties, and a content with one paragraph that is
  // not of a document. The writer adds more to the paragraph, such as its own content, which the
  // loose comparison allows.
  const cell = {
    tcPr: {},
    content: { bPresentation: true, content: [{ bFromDocument: false, type: 'paragraph' }], type: 'docContent' },
    type: 'tblCell',
  };
  // Two rows by two columns, covered by a single merged cell. All four places are listed: the cell
  // itself, an empty place beside it, the continuation below with vMerge, and an empty place that
  // also has vMerge. rowSpan stands only in the first row, so reading and writing must agree on
  // where the merge begins.
  const table = {
    bPresentation: true,
    tblGrid: [
      { w: 360_000, type: 'gridCol' },
      { w: 720_000, type: 'gridCol' },
    ],
    tblPr: { ...flags('firstRow', 'firstCol', 'lastRow', 'lastCol', 'bandRow', 'bandCol'), fill: solid },
    content: [
      { content: [{ ...cell, gridSpan: 2, rowSpan: 2 }, { type: 'cellEmpty' }], h: 180_000, type: 'tblRow' },
      {
        content: [
          { ...cell, gridSpan: 2, vMerge: true },
          { vMerge: true, type: 'cellEmpty' },
        ],
        h: 180_000,
        type: 'tblRow',
      },
    ],
    type: 'table',
  };
  // A group with one child of each kind. The order matters: the checks at the end find the shape
  // at index 0 and the connector at index 1.
  const json = {
    spTree: [
      shape,
      connector,
      { ...picture, type: 'image' },
      {
        ...picture,
        appId: 'a',
        data: 'd',
        dxaOrig: 1440,
        dyaOrig: 720,
        objFile: 'f',
        binaryData: 'AQID',
        type: 'oleObject',
      },
      {
        nvGraphicFramePr: {
          cNvPr: cNvPr(8),
          nvPr: {},
          cNvGraphicFramePr: { graphicFrameLocks: { noDrilldown: true } },
        },
        spPr: frame,
        graphic: table,
        type: 'graphicFrame',
      },
    ],
    spPr: { xfrm: { ...locked, chOffX: 36_000, chOffY: 36_000, chExtX: 72_000, chExtY: 72_000 } },
    nvGrpSpPr: { cNvPr: cNvPr(9), nvPr: {}, cNvGrpSpPr: { grpSpLocks: { noUngrp: true } } },
    type: 'groupShape',
  };
  // A deep copy, so that the number added next goes only into the input and json stays usable as
  // the expectation.
  const given = structuredClone(json);
  // A connector names the shapes that it joins by their numbers.
  Object.assign(given.spTree[1]!, { nvCxnSpPr: { ...connector.nvCxnSpPr, cNvCxnSpPr: { stCnxIdx: 1, stCnxId: 5 } } });
  // Only the parts that the last check needs are typed: the new id of each child and the
  // connection of a connector.
  const result = travelled(given) as { spTree: { id: string; nvCxnSpPr: { cNvCxnSpPr: object } }[] };
  // Allows keys that json does not name, such as the new ids, but lists must have the same length,
  // so a lost or doubled child fails.
  expect(result).toMatchObject(json);
  // The input named the shape by 5, the number in its cNvPr. The output must name it by the id
  // that the shape got on its written node, which shows that joinConnectors found the right one.
  expect(result.spTree[1]!.nvCxnSpPr.cNvCxnSpPr).toMatchObject({ stCnxIdx: 1, stCnxId: result.spTree[0]!.id });
});

test('the pages and paragraphs of a document', () => {
  // Used for the four sides of the page, which are therefore checked for presence and not for
  // order.
  const border = { color: { auto: false, r: 1, g: 2, b: 3 }, sz: 4, space: 1, value: 'single' };
  // Values differ within each group, so that exchanged margins or notes are noticed. The second
  // column has a space of 0, which must be written and not treated as missing. Footnotes and
  // endnotes use different words for format, restart and position.
  const section = {
    pgSz: { h: 11_900, orinet: 'landscape', w: 16_838 },
    pgMar: { bottom: 1, footer: 2, gutter: 3, header: 4, left: 500, right: 600, top: 700 },
    cols: {
      col: [
        { w: 4000, space: 700 },
        { w: 5000, space: 0 },
      ],
      equalWidth: false,
      num: 2,
      sep: true,
      space: 708,
    },
    pgBorders: {
      bottom: border,
      left: border,
      right: border,
      top: border,
      display: 'notFirstPage',
      offsetFrom: 'text',
      zOrder: 'back',
    },
    footnotePr: { numFmt: 'lowerRoman', numRestart: 'eachSect', numStart: 5, pos: 'beneathText' },
    endnotePr: { numFmt: 'upperLetter', numRestart: 'continuous', numStart: 6, pos: 'sectEnd' },
    lnNumType: { countBy: 5, distance: 200, start: 2, restart: 'newSection' },
  };
  // The first reader is made only for its document, which SectPr needs; another one does the
  // reading. The callback gives null, as no addresses occur in this test.
  const { document } = new ReaderFromJSON(() => null);
  const read = new ReaderFromJSON(() => null).SectionPrFromJSON(section, new SectPr(document));
  // The loose comparison is used because the writer may add keys to a section that the input did
  // not name.
  expect(new WriterToJSON().SerSectionPr(read)).toMatchObject(section);

  // One automatic spacing is off and the other on, so both words are checked and neither can stand
  // in for the other.
  const spacing = {
    before: 200,
    beforeAutoSpacing: 'off',
    after: 100,
    afterAutoSpacing: 'on',
    lineRule: 'auto',
    line: 276,
  };
  const paraPr = { spacing, tabs: [{ val: 'decimal', pos: 1440, leader: 'middleDot' }] };
  // Strict, in contrast to the section: a paragraph with only spacing and tabs must not come back
  // with further keys.
  expect(new WriterToJSON().SerParaPr(new ReaderFromJSON(() => null).ParaPrFromJSON(paraPr))).toEqual(paraPr);
  // Paragraph properties in the form of drawings, with other keys than those of documents. Spacing
  // occurs both as a percentage and in points, and the second tab has algn l together with
  // decimal, so that flag must survive beside the alignment.
  const ofDrawing = {
    lnSpc: { spcPct: 150_000 },
    spcBef: { spcPts: 1200 },
    spcAft: { spcPct: 20_000 },
    tabLst: [
      { algn: 'ctr', pos: 360_000 },
      { algn: 'l', pos: 720_000, decimal: true },
    ],
  };
  // The false tells the reader to expect the form of drawings instead of that of documents.
  const drawn = new ReaderFromJSON(() => null).ParaPrFromJSON(ofDrawing, false);
  // Looks at the model between reading and writing. The JSON counts thousandths of a percent, so
  // 20_000 must become 20; the round trip alone would also pass if both directions used the same
  // wrong scale.
  expect(drawn.Spacing.AfterPct).toBe(20);
  expect(new WriterToJSON().SerParaPrDrawing(drawn)).toEqual(ofDrawing);
});
