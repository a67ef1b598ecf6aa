// Charts of tests and boards, written briefly.

type Value = number | null;

const points = (values: readonly (number | string | null)[]): string =>
  `<c:ptCount val="${values.length}"/>${values
    .map((value, index) => (value === null ? '' : `<c:pt idx="${index}"><c:v>${value}</c:v></c:pt>`))
    .join('')}`;
const numbers = (values: readonly Value[]): string =>
  `<c:numLit><c:formatCode>General</c:formatCode>${points(values)}</c:numLit>`;

export interface SeriesText {
  readonly name?: string;
  readonly values: readonly Value[];
  /** The first coordinates, in place of categories. */
  readonly across?: readonly Value[];
  readonly categories?: readonly string[];
  /** What stands before the data: looks, markers, labels, trend lines, error bars. */
  readonly own?: string;
}

export const seriesText = (
  { name = 'Series', values, across, categories, own = '' }: SeriesText,
  index: number,
): string => {
  const names = categories ? `<c:cat><c:strLit>${points(categories)}</c:strLit></c:cat>` : '';
  const data = across
    ? `<c:xVal>${numbers(across)}</c:xVal><c:yVal>${numbers(values)}</c:yVal>`
    : `${names}<c:val>${numbers(values)}</c:val>`;
  return `<c:ser><c:idx val="${index}"/><c:order val="${index}"/><c:tx><c:v>${name}</c:v></c:tx>${own}${data}</c:ser>`;
};

const axis = (kind: string, id: number, position: string, own: string, scaling = ''): string =>
  `<c:${kind}><c:axId val="${id}"/><c:scaling>${scaling}<c:orientation val="minMax"/></c:scaling><c:delete val="0"/><c:axPos val="${position}"/>${own}<c:majorTickMark val="out"/><c:minorTickMark val="none"/><c:tickLblPos val="nextTo"/><c:crossAx val="${3 - id}"/><c:crosses val="autoZero"/></c:${kind}>`;

export interface ChartText {
  /** The element of the chart, such as `barChart`, and what it says before its series. */
  readonly kind: string;
  readonly settings?: string;
  readonly series: readonly SeriesText[];
  /** What it says behind them. */
  readonly behind?: string;
  /** Kinds of the two axes: the first for the categories. Pies have none. */
  readonly axes?: readonly [kind: string, position: string][];
  /** What the scaling of the axis of values says. */
  readonly scaling?: string;
  readonly title?: string;
  readonly legend?: string;
  readonly view?: string;
}

/** The root of a chart's part. */
export function chartText(chart: ChartText): string {
  const { kind, settings = '', series, behind = '', scaling = '', title, legend, view = '' } = chart;
  const axes = chart.axes ?? [
    ['catAx', 'b'],
    ['valAx', 'l'],
  ];
  const ids = axes.map((_axis, index) => `<c:axId val="${index + 1}"/>`).join('');
  const heading = title
    ? `<c:title><c:tx><c:rich><a:bodyPr/><a:p><a:r><a:rPr/><a:t>${title}</a:t></a:r></a:p></c:rich></c:tx><c:overlay val="0"/></c:title>`
    : '<c:autoTitleDeleted val="1"/>';
  const around = axes
    .map(([one, position], index) =>
      axis(one, index + 1, position, index ? '<c:majorGridlines/>' : '', index ? scaling : ''),
    )
    .join('');
  const names = legend ? `<c:legend><c:legendPos val="${legend}"/><c:overlay val="0"/></c:legend>` : '';
  return `<c:chartSpace><c:style val="2"/><c:chart>${heading}${view}<c:plotArea><c:${kind}>${settings}${series.map(seriesText).join('')}${behind}${ids}</c:${kind}>${around}</c:plotArea>${names}</c:chart></c:chartSpace>`;
}
