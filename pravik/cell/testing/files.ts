import { binaryToXlsx, xlsxToBinary } from '#converter/xlsx/index.ts';
import { makeXlsx, type XlsxParts } from '#converter/xlsx/testing/makeXlsx.ts';
import { ZipArchive } from '../../common/base/zip/ZipArchive.ts';
import { BinaryFileReader } from '../binary/BinaryFileReader.ts';
import { BinaryFileWriter } from '../binary/BinaryFileWriter.ts';
import { Workbook } from '../workbook/Workbook.ts';

// For tests: workbooks from the parts of a file, and the parts that they become.

const noPictures = { has: () => false, write() {} };
const nothing = (): undefined => undefined;

export const openXlsx = (parts: XlsxParts): Workbook => openFile(makeXlsx(parts));

export function openFile(file: Uint8Array): Workbook {
  const workbook = new Workbook();
  if (!new BinaryFileReader().Read(xlsxToBinary(file, noPictures, nothing), workbook)) throw new Error('no binary');
  return workbook;
}

const saved = (workbook: Workbook): Uint8Array =>
  binaryToXlsx(new BinaryFileWriter(workbook).Write(), nothing, nothing);

/** The workbook after it was saved as a file and opened again. */
export const savedAndOpened = (workbook: Workbook): Workbook => openFile(saved(workbook));

/** A part of the file that the workbook becomes, without its root. */
export function savedPart(workbook: Workbook, name = 'xl/worksheets/sheet1.xml'): string {
  const file = ZipArchive.open(saved(workbook))!;
  const text = new TextDecoder().decode(file.getFile(name) ?? undefined);
  return text.replace(/^.*?<(\w+) [^>]*xmlns[^>]*>(.*)<\/\1>$/s, '$2').replace(/<dimension[^>]*>/, '');
}
