import { binaryToXlsx, xlsxToBinary } from '#converter/xlsx/index.ts';
import { makeXlsx, type XlsxParts } from '#converter/xlsx/testing/makeXlsx.ts';
import { ZipArchive } from '../common/base/zip/ZipArchive.ts';
import { BinaryFileReader } from './binary/BinaryFileReader.ts';
import { BinaryFileWriter } from './binary/BinaryFileWriter.ts';
import { Workbook } from './workbook/Workbook.ts';

// For tests: workbooks from the parts of a file, and the parts that they become.

const noPictures = { has: () => false, write() {} };
const nothing = (): undefined => undefined;

export function openXlsx(parts: XlsxParts): Workbook {
  const workbook = new Workbook();
  if (!new BinaryFileReader().Read(xlsxToBinary(makeXlsx(parts), noPictures, nothing), workbook))
    throw new Error('no binary');
  return workbook;
}

/** A part of the file that the workbook becomes, without its root. */
export function savedPart(workbook: Workbook, name = 'xl/worksheets/sheet1.xml'): string {
  const file = ZipArchive.open(binaryToXlsx(new BinaryFileWriter(workbook).Write(), nothing, nothing))!;
  const text = new TextDecoder().decode(file.getFile(name) ?? undefined);
  return text.replace(/^.*?<(\w+) [^>]*xmlns[^>]*>(.*)<\/\1>$/s, '$2').replace(/<dimension[^>]*>/, '');
}
