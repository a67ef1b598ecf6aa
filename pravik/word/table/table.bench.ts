/*
 * Times the full layout of a table of 1,000 rows and 10 columns, once with fixed columns and once
 * without that setting. Fonts and both documents are prepared once beforehand, so the timings
 * leave them out.
 */
import { beforeAll, bench } from 'vitest';
import { useFontPack } from '../../../tests/fontPack.ts';
import { table } from '../../../tests/tables.ts';
import { doc } from '../../../tests/wordDocument.ts';
import { tbllayout_Fixed } from '../../common/base/codes/textFormatting.ts';
import type { CDocument } from '../document/CDocument.ts';
import type { CTable } from './CTable.ts';

const widths = new Array<number>(10).fill(17);
const rows = Array.from({ length: 1000 }, (_, row) => widths.map((_width, cell) => `${row}.${cell} text`));
let fixed: CDocument;
let fitted: CDocument;

beforeAll(async () => {
  await useFontPack();
  fixed = doc(
    [180, 250],
    table(widths, rows, (made) => made.Set_TableLayout(tbllayout_Fixed)),
  );
  fitted = doc([180, 250], table(widths, rows));
});

/**
 * With no minimum time, the count of three runs decides when to stop.
 */
const options = { iterations: 3, time: 0, warmupIterations: 1, warmupTime: 0 };

function layOut(document: CDocument): void {
  document.RecalculateAllAtOnce(true);
  // Keeps a layout that ends early from passing as a fast one.
  if ((document.Content[0] as CTable).Pages.length < 10) throw new Error('too few pages');
}

bench('lay out a table of 1,000 rows and 10 columns', () => layOut(fixed), options);
bench('the same with columns that fit their texts', () => layOut(fitted), options);
