import { bench, describe } from 'vitest';
import { binaryToXlsx, xlsxToBinary } from './index.ts';
import { makeXlsx } from './testing/makeXlsx.ts';

// A sheet can have a million cells. On a desk, 100,000 are read in some 80 ms; saving them takes 250 ms, of which packing the
// file takes most.

const row = (number: number): string => {
  const cells = ['A', 'B', 'C', 'D', 'E', 'F', 'G'].map(
    (column) => `<c r="${column}${number}" s="1"><v>${number / 4}</v></c>`,
  );
  cells.push(`<c r="H${number}" t="s"><v>0</v></c>`, `<c r="I${number}"/>`);
  cells.push(`<c r="J${number}"><f>SUM(A${number}:G${number})</f><v>${number}</v></c>`);
  return `<row r="${number}" spans="1:10">${cells.join('')}</row>`;
};
const sheet = Array.from({ length: 10_000 }, (_none, index) => row(index + 1)).join('');
const file = makeXlsx({ sheet, strings: '<si><t>text</t></si>', styles: '<cellXfs><xf/><xf/></cellXfs>' });
const store = { has: () => false, write: () => undefined };
const binary = xlsxToBinary(file, store, () => undefined);

describe('100,000 cells', () => {
  bench('from a file', () => void xlsxToBinary(file, store, () => undefined));
  bench(
    'into a file',
    () =>
      void binaryToXlsx(
        binary,
        () => undefined,
        () => undefined,
      ),
  );
});
