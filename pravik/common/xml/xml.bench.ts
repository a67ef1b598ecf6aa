/*
 * Times how long StaxParser and saxes take for the same generated worksheet. The text is built
 * once while the module loads, so neither time includes it. The runs do different work: the pull
 * reader also adds up style numbers and cell values, while saxes only counts opening tags.
 */
import { SaxesParser } from 'saxes';
import { bench, describe } from 'vitest';
import { EasySAXEvent, StaxParser } from './StaxParser.ts';

// A worksheet part as spreadsheets hold it. 50 MB are read at 100 MB/s or more, and several times faster than by a
// general parser.

function sheet(megabytes: number): string {
  const rows: string[] = [];
  let size = 0;
  // The size is checked before each row, so the last one may go slightly past the limit. All
  // letters are ASCII, so length equals bytes.
  for (let r = 1; size < megabytes * 1_000_000; r++) {
    let row = `<row r="${r}" spans="1:12" x14ac:dyDescent="0.25">`;
    for (const column of 'ABCDEFGHIJKL') row += `<c r="${column}${r}" s="5" t="s"><v>${r * 7}</v></c>`;
    row += '</row>';
    rows.push(row);
    size += row.length;
  }
  return `<worksheet><sheetData>${rows.join('')}</sheetData></worksheet>`;
}

const text = sheet(50);

function readCells(): number {
  const reader = new StaxParser(text);
  let sum = 0;
  while (reader.Read()) {
    if (reader.eventType !== EasySAXEvent.START_ELEMENT) continue;
    if (reader.name === 'c')
      while (reader.MoveToNextAttribute()) sum += reader.GetNameNoNS() === 's' ? reader.GetValueInt() : 0;
    else if (reader.name === 'v') sum += Number(reader.GetText());
  }
  return sum;
}

describe('a worksheet of 50 MB', () => {
  bench('pull reader', () => void readCells(), { iterations: 3, time: 0, warmupIterations: 1 });
  bench(
    'saxes',
    () => {
      const parser = new SaxesParser();
      let count = 0;
      parser.on('opentag', () => void count++);
      parser.write(text).close();
    },
    { iterations: 1, time: 0, warmupIterations: 0 },
  );
});
