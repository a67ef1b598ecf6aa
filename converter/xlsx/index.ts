import { FORMAT } from '#pravik/common/base/codes/fileFormats.ts';
import { beginBinary, endBinary, unpack } from '#pravik/common/base/memory/binaryEnvelope.ts';
import { CMemory } from '#pravik/common/base/memory/CMemory.ts';
import { binaryToFile, fileToBinary } from '../package/conversions.ts';
import { DamagedFileError, type MediaStore, SourcePackage } from '../package/SourcePackage.ts';
import { type PictureSource, TargetPackage } from '../package/TargetPackage.ts';
import { WorkbookReader } from './WorkbookReader.ts';
import { WorkbookWriter } from './WorkbookWriter.ts';

const signature = 'XLSY';

/** A spreadsheet as the binary that the editor opens. */
export function xlsxToBinary(bytes: Uint8Array, media: MediaStore, log: (line: string) => void): Uint8Array {
  const file = new SourcePackage(bytes, media, log);
  const main = file.related(file.parts.getRootPart(), 'officeDocument') ?? file.parts.getPart('/xl/workbook.xml');
  if (!main) throw new DamagedFileError('the package holds no workbook');
  const memory = new CMemory(true);
  // Records are shorter than the elements that they come from, which are packed in the file.
  memory.Init(bytes.length * 4 + 65_536);
  beginBinary(signature, memory);
  new WorkbookReader(file, main, memory, log).write();
  endBinary(signature, memory);
  return memory.GetDataUint8();
}

/** The file of a spreadsheet that an editor has written. */
export function binaryToXlsx(
  bytes: Uint8Array,
  pictures: PictureSource,
  log: (line: string) => void,
  hasMacros = false,
): Uint8Array {
  const stream = unpack(signature, bytes);
  if (!stream) throw new DamagedFileError('the input is no binary of a spreadsheet');
  const file = new TargetPackage('/xl', pictures, log);
  file.hasMacros = hasMacros;
  new WorkbookWriter(file, stream).write();
  return file.savePacked();
}

export const xlsxToXlsy = fileToBinary(FORMAT.xlsx, FORMAT.xlsy, xlsxToBinary);
export const xlsyToXlsx = binaryToFile(FORMAT.xlsy, FORMAT.xlsx, binaryToXlsx);
