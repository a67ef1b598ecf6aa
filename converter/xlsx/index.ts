import { FORMAT } from '#pravik/common/base/codes/fileFormats.ts';
import { beginBinary, endBinary } from '#pravik/common/base/memory/binaryEnvelope.ts';
import { CMemory } from '#pravik/common/base/memory/CMemory.ts';
import { Types } from '#pravik/common/xml/package/partTypes.ts';
import { binaryReader, binaryToFile, fileToBinary } from '../package/conversions.ts';
import { DamagedFileError, type MediaStore, SourcePackage } from '../package/SourcePackage.ts';
import { makeWorkbook } from './lostWorkbook.ts';
import { type ReadyRows, WorkbookReader } from './WorkbookReader.ts';
import { WorkbookWriter } from './WorkbookWriter.ts';

const signature = 'XLSY';

/** A spreadsheet as the binary that the editor opens. */
export function xlsxToBinary(
  bytes: Uint8Array,
  media: MediaStore,
  log: (line: string) => void,
  ready?: ReadyRows,
): Uint8Array {
  const file = new SourcePackage(bytes, media, log);
  const main = file.mainPart(Types.workbook, makeWorkbook);
  if (!main) throw new DamagedFileError('the package holds no workbook');
  const memory = new CMemory(true);
  // Records are shorter than the elements that they come from, which are packed in the file.
  memory.Init(bytes.length * 4 + (ready?.records.length ?? 0) + 65_536);
  beginBinary(signature, memory);
  new WorkbookReader(file, main, memory, log).read(ready);
  endBinary(signature, memory);
  return memory.GetDataUint8();
}

/** The file of a spreadsheet that an editor has written. */
export const binaryToXlsx = binaryReader({ signature, kind: 'spreadsheet', folder: '/xl' }, (file, stream) =>
  new WorkbookWriter(file, stream).write(),
);

export const xlsxToXlsy = fileToBinary(FORMAT.xlsx, FORMAT.xlsy, xlsxToBinary);
export const xlsyToXlsx = binaryToFile(FORMAT.xlsy, FORMAT.xlsx, binaryToXlsx);
