import { BinaryFileWriter } from '../binary/BinaryFileWriter.ts';
import type { Workbook } from '../workbook/Workbook.ts';

/** Fills an empty workbook with some of what most have, and gives its binary. */
export function writeSample(workbook: Workbook): Uint8Array {
  const sheet = workbook.createWorksheet();
  for (let row = 1; row <= 5; row++) {
    sheet.getRange2(`A${row}`)!.setValue(`Item ${row}`);
    sheet.getRange2(`B${row}`)!.setValue(String(1234.5 * row));
    sheet.getRange2(`C${row}`)!.setValue(`=SUM(B$1:B${row})`);
  }
  return new BinaryFileWriter(workbook).Write();
}
