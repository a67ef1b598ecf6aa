/*
 * Checks charts from their files to the commands of their model. Most tests build a chart from
 * short XML with chartOf and compare what textsOf writes, or look at the model in between; the
 * tests of single parts send them through the binary writer and reader instead. The helpers at the
 * top put together texts that come back letter for letter, so the order of elements in them
 * matters. Fonts are prepared once for the whole file, and the history before each test, as many
 * tests change a model.
 */
import { beforeAll, beforeEach, describe, expect, it, test } from 'vitest';
import '../../word/index.ts';
import { edit, useHistory } from '../../../tests/editing.ts';
import { useFontPack } from '../../../tests/fontPack.ts';
import { c_oserct } from '../base/codes/binary/chartBinary.ts';
import { c_oKweChartLegendShowSettings } from '../base/codes/charts.ts';
import { c_oKweChartTypeSettings } from '../base/codes/chartTypes.ts';
import { g_clr_accent1 } from '../base/codes/schemeColors.ts';
import { CMemory } from '../base/memory/CMemory.ts';
import { FT_Stream2 } from '../base/memory/FT_Stream2.ts';
import { items } from '../base/memory/itemFraming.ts';
import { keepItem, keptOf } from '../base/records/keptItems.ts';
import { CColorModifiers } from '../format/colors/CColorModifiers.ts';
import { CreateUniColorRGB } from '../format/colors/CUniColor.ts';
import { CreateSolidFillRGBA } from '../format/fills/createFill.ts';
import type { CSolidFill } from '../format/fills/fillKinds.ts';
import { CSpPr } from '../format/shape/CSpPr.ts';
import { GenerateDefaultTheme } from '../format/theme/defaultTheme.ts';
import { BinaryChartReader } from './binary/BinaryChartReader.ts';
import { BinaryChartWriter } from './binary/BinaryChartWriter.ts';
import { kwe_CChartBinary } from './kwe_CChartBinary.ts';
import { CValAx } from './model/axes.ts';
import { CChartColors } from './model/CChartColors.ts';
import { CPlotArea } from './model/CPlotArea.ts';
import { TRENDLINE_TYPE_LINEAR, TRENDLINE_TYPE_MOVING_AVG } from './model/constants.ts';
import { CCat, CNumLit, CStrCache, CStrRef } from './model/data.ts';
import { CTrendLine } from './model/formats.ts';
import { CLineSeries } from './model/series.ts';
import { CDLbl, CDLbls, CLegend } from './model/texts.ts';
import { CLineChart } from './model/typedCharts.ts';
import { fGenerateScriptMap, g_oChartStyleCache } from './presets/CChartStyleCache.ts';
import { CreatePieChart } from './presets/createChart.ts';
import { g_oChartStyles } from './presets/presetTables.ts';
import { chartOf, textsOf } from './testing/chartFiles.ts';

beforeAll(useFontPack);
beforeEach(useHistory);

/**
 * The count and the indexes come from the values themselves: two values give a ptCount of 2 and
 * points with idx 0 and 1.
 */
const points = (...values: (number | string)[]): string =>
  `<c:ptCount val="${values.length}"/>${values.map((value, index) => `<c:pt idx="${index}"><c:v>${value}</c:v></c:pt>`).join('')}`;
/**
 * A reference to cells together with the cache of their values, so the tests need no workbook.
 */
const numbers = (f: string, ...values: number[]): string =>
  `<c:numRef><c:f>${f}</c:f><c:numCache><c:formatCode>0.0</c:formatCode>${points(...values)}</c:numCache></c:numRef>`;
const strings = (f: string, ...values: string[]): string =>
  `<c:strRef><c:f>${f}</c:f><c:strCache>${points(...values)}</c:strCache></c:strRef>`;
const red = '<c:spPr><a:solidFill><a:srgbClr val="FF0000"/></a:solidFill></c:spPr>';
/**
 * The axis names itself by id and the one it crosses by other, so a pair must be built with the
 * two swapped. What is in rest goes between the position and the tick marks, and own goes to the
 * end, where the elements of one kind of axis belong.
 */
const axis = (kind: string, id: number, other: number, position: string, rest: string, own: string): string =>
  `<c:${kind}><c:axId val="${id}"/><c:scaling><c:orientation val="minMax"/></c:scaling><c:delete val="0"/><c:axPos val="${position}"/>${rest}<c:majorTickMark val="out"/><c:minorTickMark val="none"/><c:tickLblPos val="nextTo"/><c:crossAx val="${other}"/><c:crosses val="autoZero"/>${own}</c:${kind}>`;
const title =
  '<c:title><c:tx><c:rich><a:bodyPr/><a:lstStyle/><a:p><a:pPr/><a:r><a:rPr/><a:t>Sales</a:t></a:r></a:p></c:rich></c:tx><c:layout><c:manualLayout><c:xMode val="edge"/><c:x val="0.25"/></c:manualLayout></c:layout><c:overlay val="0"/></c:title>';
/**
 * One series with many optional parts at once: a point of its own, a trend line, error bars with
 * custom values, a negative number, and labels from cells in an extension. Each would be missing
 * from the text if reading or writing lost it.
 */
const bars = `<c:barChart><c:barDir val="col"/><c:grouping val="clustered"/><c:varyColors val="0"/><c:ser><c:idx val="0"/><c:order val="0"/><c:tx>${strings('Sheet1!$B$1', 'North')}</c:tx>${red}<c:invertIfNegative val="0"/><c:dPt><c:idx val="1"/><c:explosion val="0"/></c:dPt><c:trendline><c:trendlineType val="poly"/><c:order val="3"/><c:dispRSqr val="1"/></c:trendline><c:errBars><c:errBarType val="both"/><c:errValType val="cust"/><c:plus>${numbers('Sheet1!$D$2', 1)}</c:plus></c:errBars><c:cat>${strings('Sheet1!$A$2:$A$3', 'May', 'June')}</c:cat><c:val>${numbers('Sheet1!$B$2:$B$3', 4.3, -2.5)}</c:val><c:extLst><c:ext uri="{02D57815-91ED-43cb-92C2-25804820EDAC}"><c15:datalabelsRange><c15:f>Sheet1!$C$2</c15:f><c15:dlblRangeCache>${points('top')}</c15:dlblRangeCache></c15:datalabelsRange></c:ext></c:extLst></c:ser><c:gapWidth val="150"/><c:overlap val="-10"/><c:axId val="1"/><c:axId val="2"/></c:barChart>`;
/**
 * Uses the axes 1 and 2 of the columns too, so the two charts share one pair of axes.
 */
const line = `<c:lineChart><c:grouping val="standard"/><c:ser><c:idx val="1"/><c:order val="1"/><c:marker><c:symbol val="star"/><c:size val="7"/></c:marker><c:val>${numbers('Sheet1!$C$2:$C$3', 1, 2)}</c:val><c:smooth val="0"/></c:ser><c:dropLines/><c:marker val="1"/><c:axId val="1"/><c:axId val="2"/></c:lineChart>`;
/**
 * Values that equal a default are spelled out as well, because the text is compared whole with
 * what is written.
 */
const combined = `<c:chartSpace><c:date1904 val="0"/><c:lang val="en-GB"/><c:roundedCorners val="0"/><c:style val="10"/><c:protection><c:data val="0"/></c:protection><c:chart>${title}<c:autoTitleDeleted val="0"/><c:view3D><c:rotX val="-15"/><c:rAngAx val="0"/></c:view3D><c:plotArea>${bars}${line}${axis('catAx', 1, 2, 'b', '', '<c:lblOffset val="100"/>')}${axis('valAx', 2, 1, 'l', '<c:majorGridlines/><c:numFmt formatCode="0%" sourceLinked="0"/>', '<c:crossBetween val="between"/>')}</c:plotArea><c:legend><c:legendPos val="r"/><c:legendEntry><c:idx val="1"/><c:delete val="1"/></c:legendEntry><c:layout/><c:overlay val="1"/></c:legend><c:plotVisOnly val="1"/><c:dispBlanksAs val="gap"/></c:chart>${red}<c:printSettings><c:headerFooter/><c:pageMargins l="0.7" r="0.7" t="0.75" b="0.75" header="0.3" footer="0.3"/></c:printSettings></c:chartSpace>`;

/**
 * Data of the newer kind of charts, where ptCount again follows from the number of values.
 */
const block = (kind: string, type: string, ...values: (string | number)[]): string =>
  `<cx:${kind} type="${type}"><cx:f dir="row">A1</cx:f><cx:lvl ptCount="${values.length}">${values.map((value, index) => `<cx:pt idx="${index}">${value}</cx:pt>`).join('')}</cx:lvl></cx:${kind}>`;
/**
 * The limits appear both as a word and as a number: underflow is auto while overflow is 9.5, and
 * max is auto while min is 0. Both forms have to survive.
 */
const histogram = `<cx:chartSpace><cx:chartData><cx:data id="0">${block('strDim', 'cat', 'a', 'b')}${block('numDim', 'val', 1.5, 2)}</cx:data></cx:chartData><cx:chart><cx:title pos="t" align="ctr" overlay="0"><cx:tx><cx:txData><cx:v>Ages</cx:v></cx:txData></cx:tx></cx:title><cx:plotArea><cx:plotAreaRegion><cx:series layoutId="clusteredColumn" uniqueId="{1}"><cx:dataLabels pos="outEnd"><cx:visibility seriesName="0" value="1"/></cx:dataLabels><cx:dataId val="0"/><cx:layoutPr><cx:binning intervalClosed="r" underflow="auto" overflow="9.5"><cx:binCount val="5"/></cx:binning></cx:layoutPr></cx:series></cx:plotAreaRegion><cx:axis id="0" hidden="0"><cx:catScaling gapWidth="0"/><cx:tickLabels/></cx:axis><cx:axis id="1" hidden="0"><cx:valScaling max="auto" min="0"/><cx:majorGridlines/><cx:majorTickMarks type="out"/></cx:axis></cx:plotArea></cx:chart></cx:chartSpace>`;

describe('files', () => {
  test.each([
    ['a chart of columns and a line', combined],
    ['a histogram', histogram],
  ])('%s keeps all that it says', (_name, text) => {
    const space = chartOf(text);
    // The first text is that of the chart itself; further ones belong to files beside it, such as
    // a theme or drawings.
    expect(textsOf(space)[0]).toBe(text);
    // Only the numbers of its axes are the copy's own.
    const withoutIds = (one: string): string => one.replace(/(axId|crossAx|axis) (val|id)="\d+"/g, '$1');
    // Both sides lose these numbers before they are compared: axId val="1" becomes axId, as does
    // an axId with any other number. The rest of the copy must be the same to the letter.
    expect(withoutIds(textsOf(space.copy())[0]!)).toBe(withoutIds(text));
  });

  it('a theme of its own colours a chart, and stays with it', () => {
    const color = (name: string, value: string): string => `<a:${name}><a:srgbClr val="${value}"/></a:${name}>`;
    const own = `<a:themeOverride><a:clrScheme name="Own">${color('dk1', '000000')}${color('accent1', '12AB34')}</a:clrScheme></a:themeOverride>`;
    // The theme overrides only two colours, and accent1 is the one that is looked up again below.
    const space = chartOf(combined, { themeOverride: own });
    const accent = space.Get_Theme()!.themeElements.clrScheme.colors[g_clr_accent1]!.color;
    expect(accent?.RGBA).toMatchObject({ R: 0x12, G: 0xab, B: 0x34 });
    // Both ways to copy a chart must take its theme along.
    for (const copy of [space.copy(), space.getCopyWithSourceFormatting()]) {
      // Themes of documents have names.
      copy.themeOverride!.setName('Office');
      expect(textsOf(copy)[1]).toContain(color('accent1', '12AB34'));
    }
    // The theme of a document says more, which no chart may.
    const theme = GenerateDefaultTheme();
    // Puts an extra item on the theme of the document, to see that keepTheme doesn't carry it over
    // to the chart.
    keepItem(theme, 1, new Uint8Array());
    space.keepTheme(theme, null);
    expect(keptOf(space.themeOverride!)).toEqual([]);
  });

  it('the drawings on a chart keep their places', () => {
    // Both anchors start at the same point, so they differ just in their kind, their end and the
    // name of their shape.
    const anchor = (kind: string, end: string, name: string): string =>
      `<cdr:${kind}><cdr:from><cdr:x>0.25</cdr:x><cdr:y>0.5</cdr:y></cdr:from>${end}<cdr:sp macro="" textlink=""><cdr:nvSpPr><cdr:cNvPr id="2" name="${name}"/><cdr:cNvSpPr/></cdr:nvSpPr><cdr:spPr><a:prstGeom prst="ellipse"><a:avLst/></a:prstGeom></cdr:spPr></cdr:sp></cdr:${kind}>`;
    const drawings = `<c:userShapes>${anchor('relSizeAnchor', '<cdr:to><cdr:x>1</cdr:x><cdr:y>1</cdr:y></cdr:to>', 'one')}${anchor('absSizeAnchor', '<cdr:ext cx="360000" cy="720000"/>', 'two')}</c:userShapes>`;
    const space = chartOf('<c:chartSpace><c:chart/><c:userShapes r:id="drawings"/></c:chartSpace>', { drawings });
    // Reduces each anchor to its four numbers and the name of its drawing, which also shows that
    // the drawing stayed with its own anchor.
    const placesOf = ({ userShapes }: typeof space): unknown[] =>
      userShapes.map(({ fromX, fromY, toX, toY, object }) => [fromX, fromY, toX, toY, object?.getCNvProps()?.name]);
    // A size is given in EMU and kept in millimetres, with 36000 to one millimetre: 360000 and
    // 720000 become 10 and 20. The ends of a relative anchor are parts of the chart and stay as
    // they are.
    const places = [
      [0.25, 0.5, 1, 1, 'one'],
      [0.25, 0.5, 10, 20, 'two'],
    ];
    expect(placesOf(space)).toEqual(places);
    expect(placesOf(space.copy())).toEqual(places);
    // In the written file the size is in EMU again, and the anchors follow each other in their old
    // order.
    expect(textsOf(space)[1]).toMatch(/relSizeAnchor.*name="one".*absSizeAnchor.*cx="360000" cy="720000".*name="two"/);
  });
});

/** A part after it was written and read. */
function again<Name extends 'Legend' | 'AxDataSource' | 'DLbls' | 'Trendline'>(
  name: Name,
  part: Parameters<BinaryChartWriter[`WriteCT_${Name}`]>[0],
): typeof part {
  // The position of the memory after writing is the length to read. The part is read into a new
  // object of the same class, so nothing in the result can come from the old one.
  const memory = new CMemory();
  new BinaryChartWriter(memory).writeElement(name, part);
  const reader = new BinaryChartReader(new FT_Stream2(memory.GetDataUint8()));
  return reader.readElement(name, memory.pos, new (part.constructor as new () => never)()) as typeof part;
}

describe('parts', () => {
  const { left, leftOverlay, topRight, none } = c_oKweChartLegendShowSettings;
  // The binary form of a legend's place doesn't tell an overlay from a plain place: left with
  // overlay comes back as left. No legend comes back as null.
  test.each([
    [leftOverlay, left],
    [topRight, topRight],
    [none, null],
  ])('a legend at place %i is read at %s', (place, read) => {
    const legend = new CLegend();
    legend.setLegendPos(place);
    expect(again('Legend', legend).legendPos).toBe(read);
  });

  it('of two sources of categories the one with its own values is kept', () => {
    // The reference has no cache and so no values, while the literal has one. Both are set on the
    // source, and only the literal may come back.
    const source = new CCat();
    source.setStrRef(new CStrRef());
    source.setStrLit(new CStrCache());
    source.strLit!.addStringPoint(0, 'one');
    const { strRef, strLit } = again('AxDataSource', source);
    expect([strRef, strLit?.getValues()]).toEqual([null, ['one']]);
  });

  // A moving average can't do without a period, so a missing one is written as 2, and a given 5
  // stays. A linear trend line has no use for one and keeps null.
  test.each([
    [TRENDLINE_TYPE_MOVING_AVG, null, 2],
    [TRENDLINE_TYPE_MOVING_AVG, 5, 5],
    [TRENDLINE_TYPE_LINEAR, null, null],
  ])('a trend line of type %i with the period %s is written with %s', (type, period, written) => {
    const trend = new CTrendLine();
    trend.setTrendlineType(type);
    trend.setPeriod(period);
    expect(again('Trendline', trend).period).toBe(written);
  });

  it('a point keeps one label, and a label that is there hides what it does not show', () => {
    const labels = new CDLbls();
    // Both labels are for point 3. The later one wins, so the separator read back is b and no
    // other label remains.
    for (const separator of ['a', 'b']) {
      const label = new CDLbl();
      label.setIdx(3);
      label.setSeparator(separator);
      labels.addDLbl(label);
    }
    const [label, ...others] = again('DLbls', labels).dLbl;
    // Nothing set showVal on the label, yet it is read as false and not as null, so the label
    // doesn't leave the question open.
    expect([label?.separator, label?.showVal, others]).toEqual(['b', false, []]);
  });

  it('items that nobody knows are skipped, and numbers are read as far as they go', () => {
    const { numdata, numval } = c_oserct;
    const memory = new CMemory();
    // An item with a number that means nothing to the reader comes first; if it weren't passed
    // over by its length, the points after it would be lost.
    items.long(memory, 200, 7);
    for (const [index, text] of ['  3.25 m', '', '-Infinity'].entries()) {
      // The points are written by hand, since the texts in them are ones that a writer of numbers
      // wouldn't produce. Their indexes are 0, 2 and 4, so a wrong index can't pass for a mere
      // position.
      const mark = items.open(memory, numdata.pt);
      items.text(memory, numval.v, text);
      items.long(memory, numval.idx, index * 2);
      const end = memory.pos;
      // The length of the item belongs in the four bytes before its content, and is known only
      // now. Afterwards the position must return to the end, or the next point would overwrite
      // this one.
      memory.pos = mark - 4;
      memory.WriteLong(end - mark);
      memory.pos = end;
    }
    const read = new BinaryChartReader(new FT_Stream2(memory.GetDataUint8())).readElement(
      'NumData',
      memory.pos,
      new CNumLit(),
    );
    // Leading blanks and the unit after 3.25 don't matter, an empty text counts as 0, and an
    // infinite value is kept.
    expect(read.pts.map(({ idx, val }) => [idx, val])).toEqual([
      [0, 3.25],
      [2, 0],
      [4, -Infinity],
    ]);
  });
});

describe('the model', () => {
  it('can take changes back', () => {
    const space = chartOf(combined);
    const area = space.chart!.plotArea!;
    const state = (): string => textsOf(space)[0]!;
    // The first function makes the change and the second reads the state; what edit returns is the
    // state with the change in it, so each expectation looks for its trace.
    expect(edit(() => area.charts[0]!.series[0]!.setOrder(5), state)).toContain('<c:order val="5"/>');
    // Position 1 is the line chart, which comes after the columns in the text.
    expect(edit(() => area.removeChartByPos(1), state)).not.toContain('lineChart');
    expect(
      edit(() => {
        const looks = new CSpPr();
        looks.setFill(CreateSolidFillRGBA(0, 0, 255, 255));
        area.setSpPr(looks);
      }, state),
    ).toContain('0000FF');
    // Without a chart there is no text worth comparing, so the state here is just whether the
    // space has charts.
    expect(
      edit(
        () => space.setChart(null),
        () => space.hasCharts(),
      ),
    ).toBe(false);
  });

  it('a chart that goes takes the axes along that no other has', () => {
    const area = new CPlotArea();
    const [shared, own] = [new CValAx(), new CValAx()];
    // The first chart has one axis and the second has that one and another, so removing the second
    // must leave the shared axis in place and take only the other.
    for (const axes of [[shared], [shared, own]]) {
      const chart = new CLineChart();
      chart.addSer(new CLineSeries());
      for (const one of axes) chart.addAxId(one);
      area.addChart(chart);
    }
    // The area keeps its own list of axes beside those of the charts, and both axes have to be in
    // it before the removal can show anything.
    area.addAxis(shared);
    area.addAxis(own);
    area.removeChartByPos(1);
    expect(area.axId).toEqual([shared]);
  });

  it('tells blanks and formats of numbers apart', () => {
    const cache = new CNumLit();
    cache.setFormatCode('0.0');
    cache.addNumericPoint(0, 1);
    // Index 3 leaves a gap of two points, which count as blanks.
    cache.addNumericPoint(3, 2);
    cache.pts[1]!.setFormatCode('0.00');
    // The second point has a format of its own and gives 2.00, the first takes that of the cache
    // and gives 1.0. The gaps at 1 and 2 are empty texts. A count of 2 cuts the list after the
    // first gap.
    expect([cache.getValues(), cache.getValues(2)]).toEqual([
      ['1.0', '', '', '2.00'],
      ['1.0', ''],
    ]);
  });

  it('colours come again with the next variation', () => {
    const colors = new CChartColors();
    // Two colours and two variations make four combinations, and asking for five shows that they
    // start again.
    for (const red of [10, 20]) colors.addItem(CreateUniColorRGB(red, 0, 0));
    for (const amount of [1, 2]) {
      const variation = new CColorModifiers();
      variation.addMod('tint', amount);
      colors.addItem(variation);
    }
    // Place i takes colour i % 2 and variation floor(i / 2) % 2: place 3 has 20 with 2, and place
    // 4 is back at 10 with 1.
    const seen = colors.generateColors(5).map(({ color, Mods }) => [color?.RGBA.R, Mods?.Mods[0]?.val]);
    expect(seen).toEqual([
      [10, 1],
      [20, 1],
      [10, 2],
      [20, 2],
      [10, 1],
    ]);
  });

  it('takes its looks from a style: series have a colour each, and in a pie the slices', () => {
    const entry = (name: string, fill: string): string =>
      `<cs:${name}><cs:lnRef idx="0"/><cs:fillRef idx="1"><cs:styleClr val="auto"/></cs:fillRef><cs:effectRef idx="0"/><cs:fontRef idx="minor"/><cs:spPr>${fill}</cs:spPr></cs:${name}>`;
    // The colour phClr is a placeholder that the style leaves open; the colour of the series or
    // slice goes there.
    const placeholder = '<a:solidFill><a:schemeClr val="phClr"/></a:solidFill>';
    const looks = {
      chartStyle: `<cs:chartStyle id="201">${entry('dataPoint', placeholder)}</cs:chartStyle>`,
      chartColorStyle: `<cs:colorStyle meth="cycle" id="10">${[1, 2, 3].map((red) => `<a:srgbClr val="0${red}0000"/>`).join('')}</cs:colorStyle>`,
    };
    // Three values in each series, so a pie of one series has three slices.
    const ser = (index: number): string =>
      `<c:ser><c:idx val="${index}"/><c:order val="${index}"/><c:val>${numbers('A1', 1, 2, 3)}</c:val></c:ser>`;
    const redsOf = (chart: string): unknown[] => {
      const space = chartOf(`<c:chartSpace><c:chart><c:plotArea>${chart}</c:plotArea></c:chart></c:chartSpace>`, looks);
      // The style is applied to the finished chart, and all colours that are read below come from
      // it, as the text sets none.
      space.chart!.applyChartStyle(space.chartStyle!, space.chartColors!);
      const { series } = space.chart!.plotArea!.charts[0]!;
      // A slice that comes later isn't to look like the first one.
      if (series.length === 1) expect(series[0]!.spPr!.Fill).toBe(null);
      // With several series the colours are on the series; with one they are on its points.
      const parts = series.length > 1 ? series : series[0]!.dPt;
      return parts.map(({ spPr }) => (spPr!.Fill!.fill as CSolidFill).color?.color?.RGBA.R);
    };
    // The reds 01, 02 and 03 of the colour style show which colour went where: two series of bars
    // take the first two, three slices take all three.
    expect(redsOf(`<c:barChart>${ser(0)}${ser(1)}</c:barChart>`)).toEqual([1, 2]);
    expect(redsOf(`<c:pieChart><c:varyColors val="1"/>${ser(0)}</c:pieChart>`)).toEqual([1, 2, 3]);
  });

  it('gives the slices of a pie that says nothing colours of their own, but not the bars of one series', () => {
    // The text has no varyColors, so the answer depends on the kind of chart alone.
    const varies = (kind: string): boolean => {
      const ser = `<c:ser><c:idx val="0"/><c:order val="0"/><c:val>${numbers('A1', 1, 2)}</c:val></c:ser>`;
      const plot = `<c:plotArea><c:${kind}>${ser}</c:${kind}></c:plotArea>`;
      const { chart } = chartOf(`<c:chartSpace><c:chart>${plot}</c:chart></c:chartSpace>`);
      return chart!.plotArea!.charts[0]!.series[0]!.isVaryColors();
    };
    expect(['pieChart', 'doughnutChart', 'barChart'].map(varies)).toEqual([true, true, false]);
  });

  it('travels to other editors as a text', () => {
    for (const text of [combined, histogram]) {
      const binary = new kwe_CChartBinary(chartOf(text));
      // The text must survive the way into the binary wrapper and out again, for both families of
      // charts.
      expect(textsOf(binary.getChartSpace())[0]).toBe(text);
      // Only the newer kind has chart data of its own, here with one block; for the other the
      // result is undefined.
      expect(binary.getChartData()?.data.length).toBe(binary.IsChartEx ? 1 : undefined);
    }
  });

  it('a new chart keeps the cells that it shows, and new series get free numbers', () => {
    // Gives all cells the same format, once for the whole range and once for each cell.
    const cells = (formatCode: string, ...values: (string | number)[]) => ({
      Formula: 'Sheet1!A1',
      formatCode,
      NumCache: values.map((val) => ({ val, numFormatStr: formatCode })),
    });
    // The years are numbers in the General format and are meant as names of categories, not as
    // amounts.
    const source = { Val: cells('0.0', 1, 2), Cat: cells('General', 2024, 2025), TxCache: cells('General', 'Sum') };
    // The second series differs in its categories alone, which have a format of dates.
    const space = CreatePieChart([source, { ...source, Cat: cells('dd/mm/yyyy', 45000, 45001) }], false, true);
    const [first, second] = space.getAllSeries();
    // General categories become texts, so there is a strRef with both years in its cache, and the
    // one at index 1 is 2025.
    expect([first!.getSeriesName(), first!.getCatName(1), first!.cat?.strRef?.strCache?.ptCount]).toEqual([
      'Sum',
      '2025',
      2,
    ]);
    // Dates stay numbers: the category is a numRef that holds 45001 itself and not its formatted
    // text.
    expect(second!.cat?.numRef?.numCache?.pts[1]?.val).toBe(45001);
    // Moves the second series from its idx to 3, which leaves a gap after 0.
    second!.setIdx(3);
    const added = new CLineSeries();
    space.setNewSeriesIdxAndOrder(added);
    // The lowest free idx is 1, since 0 and 3 are taken, while the order goes on after the last
    // series and becomes 2.
    expect([added.idx, added.order]).toEqual([1, 2]);
  });

  it('every preset of the gallery has all its parts, and is found again by its style', () => {
    for (const [type, rows] of Object.entries(g_oChartStyles)) {
      // Takes the second row of each type, and getStyleIdx must answer 2 for it, as it counts from
      // one.
      const style = g_oChartStyleCache.getStyleObject(rows[1])?.[0];
      expect(style?.getStyleEntries()).not.toContain(null);
      expect(g_oChartStyleCache.getStyleIdx(Number(type), style?.id)).toBe(2);
      expect(g_oChartStyleCache.getAdditionalData(Number(type), style?.id)?.legend).not.toBeNull();
    }
    // A type and a style that have no preset together give null and don't fail.
    expect(g_oChartStyleCache.getAdditionalData(0, 1)).toBeNull();
    // Keys with equal values share one assignment, as 1 and 2 do here, and a list is written
    // without quotes.
    expect(fGenerateScriptMap('table', { 1: 'a b', 2: 'a b', 3: [1, 2] })).toBe(
      'table = {};\ntable[1] = table[2] = "a b";\ntable[3] = [1, 2];\n\n',
    );
  });

  // A series without values is enough here, since the kind is told from settings and looks.
  const seriesWith = (inner: string): string => `<c:ser><c:idx val="0"/><c:order val="0"/>${inner}</c:ser>`;
  const noMarker = '<c:marker><c:symbol val="none"/></c:marker>';
  const noLine = '<c:spPr><a:ln><a:noFill/></a:ln></c:spPr>';
  const Kind = c_oKweChartTypeSettings;
  // The kind depends on more than the element: grouping, direction, markers and lines all count. A
  // standard grouping is a normal bar chart when flat but one with perspective in 3D, and a
  // scatter chart whose series has no line is told from one that has.
  test.each([
    ['barNormal', `<c:barChart><c:grouping val="standard"/>${seriesWith('')}</c:barChart>`],
    ['hBarStackedPer', '<c:barChart><c:barDir val="bar"/><c:grouping val="percentStacked"/></c:barChart>'],
    ['barNormal3dPerspective', '<c:bar3DChart><c:grouping val="standard"/></c:bar3DChart>'],
    ['lineNormalMarker', `<c:lineChart><c:marker val="1"/>${seriesWith('')}</c:lineChart>`],
    ['lineStacked', `<c:lineChart><c:grouping val="stacked"/>${seriesWith(noMarker)}</c:lineChart>`],
    ['scatter', `<c:scatterChart><c:scatterStyle val="lineMarker"/>${seriesWith(noLine)}</c:scatterChart>`],
    ['scatterLine', `<c:scatterChart><c:scatterStyle val="smooth"/>${seriesWith('')}</c:scatterChart>`],
    ['radarFilled', '<c:radarChart><c:radarStyle val="filled"/></c:radarChart>'],
    ['pie3d', '<c:pie3DChart/>'],
    ['comboBarLine', `<c:barChart/><c:lineChart>${seriesWith(noMarker)}</c:lineChart>`],
    ['comboCustom', '<c:lineChart/><c:barChart/>'],
  ] as const)('knows the kind %s', (kind, charts) => {
    const space = chartOf(`<c:chartSpace><c:chart><c:plotArea>${charts}</c:plotArea></c:chart></c:chartSpace>`);
    // The test names a kind by its key, and the number to expect is looked up in the table.
    expect(space.chart!.plotArea!.getChartType()).toBe(Kind[kind]);
  });
});
