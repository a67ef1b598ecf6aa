/*
 * Supplies sample data sets and turns them into the series that a given kind of chart expects.
 * Each set names its points and series; the values are computed from row and column numbers, so
 * they are the same on every run. Stock charts get four price series instead of the sample's own,
 * scatter kinds get numbers in place of categories, and bubbles also get sizes.
 */
import { c_oKweChartTypeSettings as Kind } from '../../base/codes/chartTypes.ts';
import type { SourceCells } from '../model/data.ts';
import type { SourceSeries } from '../model/series.ts';

// Data with which any kind of chart must be readable: few and many points and series, with short and long names.

const months = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];
const regions = ['North', 'South', 'East', 'West'];
const departments = [
  'Customer relations and after-sales service',
  'Research of new materials and components',
  'Purchase of goods from other countries',
  'Maintenance of buildings and of vehicles',
];
const countries =
  'Argentina,Australia,Austria,Belgium,Brazil,Canada,Chile,Denmark,Finland,France,Germany,Greece,India,Ireland,Italy,Japan,Mexico,Norway,Poland,Portugal,Spain,Sweden'.split(
    ',',
  );

interface Sample {
  readonly points: readonly string[];
  readonly series: readonly string[];
}

export const chartSamples: Readonly<Record<string, Sample>> = {
  few: { points: regions, series: ['2023', '2024', '2025'] },
  long: { points: departments, series: departments.slice(0, 3).map((name) => `${name}, 2025`) },
  months: { points: months.map((month) => `${month} 24`), series: regions },
  many: { points: countries, series: countries.slice(0, 12) },
  manyLong: {
    points: months.map((month, index) => `${month}: ${departments[index % departments.length]}`),
    series: countries.slice(0, 10).map((name, index) => `${name}: ${departments[index % departments.length]}`),
  },
};

/**
 * Relies on the codes of the scatter kinds forming one unbroken range that ends with bubble.
 */
const isScatter = (type: number): boolean => type >= Kind.scatter && type <= Kind.bubble;

/** The series of a sample, as a kind of chart can show them. */
export function sampleSeries(type: number, { points, series }: Sample): SourceSeries[] {
  // Column 0 is A and the data begins in row 2, below the names. Three values in column 1 give the
  // formula Sheet1!$B$2:$B$4.
  const cells = (column: number, values: readonly (string | number)[]): SourceCells => ({
    Formula: `Sheet1!$${String.fromCharCode(65 + column)}$2:$${String.fromCharCode(65 + column)}$${values.length + 1}`,
    NumCache: values.map((val) => ({ val, numFormatStr: 'General' })),
  });
  // Scattered but repeatable values from 500 to 12045.8. Row 1, point 2 gives 127 % 29 = 11, and
  // 11 * 412.35 + 500 = 5035.85.
  const number = (row: number, point: number): number => ((point * 37 + row * 53) % 29) * 412.35 + 500;
  const names = type === Kind.stock ? ['Open', 'High', 'Low', 'Close'] : series;
  // The row picks the offset for open, high, low or close, so only rows 0 to 3 are valid. Closing
  // moves by -3, 0 or 3 and thus stays between low and high. Point 5 has the base 32 and gives 32,
  // 40, 26 and 35.
  const price = (row: number, point: number): number => 30 + ((point * 7) % 11) + [0, 8, -6, (point % 3) * 3 - 3][row]!;
  return names.map((name, row) => ({
    Val: cells(
      row + 1,
      points.map((_point, at) => (type === Kind.stock ? price(row, at) : number(row, at))),
    ),
    Cat: isScatter(type)
      ? {
          ...cells(
            0,
            points.map((_point, at) => at + 1),
          ),
          arePlaces: true,
        }
      : cells(0, points),
    TxCache: { Formula: `Sheet1!$${String.fromCharCode(66 + row)}$1`, NumCache: [{ val: name }] },
    Sizes:
      type === Kind.bubble
        ? cells(
            row + 2,
            points.map((_point, at) => at + 1),
          )
        : null,
  }));
}
