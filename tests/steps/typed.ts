import { makeWorkbook } from '#pravik/cell/testing/workbooks.ts';
import { setCurrentCultureInfo } from '#pravik/common/numbers/culture.ts';
import { g_aCultureInfos } from '#pravik/common/numbers/cultureTable.ts';
import '#pravik/common/index.ts';
import '#pravik/cell/index.ts';

// Numbers and dates in the ways of all cultures: what a cell shows to be edited, and what people read in it, is the same value
// when somebody types it.

type Random = (count: number) => number;
interface Step {
  readonly culture: number;
  readonly value: number;
  readonly format: string;
}

const cultures = Object.keys(g_aCultureInfos).map(Number);
const plain = ['General', '0.00', '#,##0.00', '0%', '0.00%', '0.00E+00', '@'];
/** Which people type: the whole value is to be read. */
const dates = ['m/d/yyyy', 'd-mmm-yy', 'm/d/yyyy h:mm'];
const times = ['h:mm', 'h:mm:ss', 'h:mm AM/PM', '[h]:mm:ss'];

export function anyStep(random: Random): Step {
  const any = <T>(...list: T[]): T => list[random(list.length)]!;
  const sign = any(1, 1, 1, -1);
  const kind = random(3);
  const day = 30_000 + random(17_000);
  const minutes = random(1440) / 1440;
  const number = sign * any(random(100), random(1e7) / 100, random(1e9) / 1e6, 1 / (1 + random(50)), random(2e9) * 1e6);
  const [value, format] =
    kind === 0 ? [number, any(...plain)] : kind === 1 ? [day, any(...dates)] : [minutes, any(...times)];
  return { culture: any(...cultures), value: format === 'm/d/yyyy h:mm' ? day + minutes : value, format };
}

export function run(steps: readonly Step[]): string | undefined {
  for (const { culture, value, format } of steps) {
    setCurrentCultureInfo(culture);
    const { ws } = makeWorkbook();
    const cell = ws.getCell3(0, 0);
    cell.setNumFormat(format);
    cell.ofFirstCell((one) => one.setValueNumberInternal(value));
    const edited = cell.getValueForEdit();
    // The same cell has its format already, an empty one takes what the text brings along.
    const [again, anew, read] = [cell, ws.getCell3(1, 0), ws.getCell3(2, 0)];
    again.setValue(edited);
    anew.setValue(edited);
    const shown = anew.getValue();
    read.setValue(shown);
    const name = `${g_aCultureInfos[culture]!.Name} ${format} ${value}`;
    const isSame = (one: typeof cell): boolean =>
      Math.abs((one.ofFirstCell((own) => own.getNumberValue()) ?? Number.NaN) - value) <= Math.abs(value) * 1e-9 + 1e-9;
    if (format !== '@' && !isSame(again))
      return `edited: ${name} is edited as "${edited}", which gives ${again.getValue()}`;
    const { TimeSeparator, DateSeparator } = g_aCultureInfos[culture]!;
    // With points in both, only the cell can tell that it is a time.
    if (plain.includes(format) || (times.includes(format) && TimeSeparator === DateSeparator)) continue;
    if (!isSame(anew)) return `anew: ${name} is edited as "${edited}", which gives ${shown} in an empty cell`;
    if (!isSame(read)) return `read: ${name} is read as "${shown}", which gives ${read.getValue()}`;
  }
  return undefined;
}
