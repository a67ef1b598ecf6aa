import { FORMAT, type FormatCode } from '#pravik/common/base/codes/fileFormats.ts';
import { decodeText, guessCodePage, isBinary } from '#pravik/common/textImport/codePages.ts';
import { guessSeparators } from '#pravik/common/textImport/guessSeparators.ts';
import { kwe_CTextOptions } from '#pravik/common/textImport/kwe_CTextOptions.ts';
import { guessDelimiter, readRows } from '#pravik/common/textImport/readRows.ts';
import { docxToBinary } from '../docx/index.ts';
import type { Conversion } from '../index.ts';
import { fileToBinary, fileToFile } from '../package/conversions.ts';
import { throughPackage } from '../package/foreignFile.ts';
import { DamagedFileError } from '../package/SourcePackage.ts';
import type { TextChoice } from '../parameters.ts';
import { xlsxToBinary } from '../xlsx/index.ts';
import { csvToPackage } from './csvToPackage.ts';
import { txtToPackage } from './txtToPackage.ts';

/** The first bytes tell what the others are. */
const sampleSize = 0x10000;

/** The text of a file, and how its columns stand apart: as somebody has said, or as it looks. */
function readText(bytes: Uint8Array, known?: TextChoice): { text: string; options: kwe_CTextOptions } {
  const sample = bytes.subarray(0, sampleSize);
  const codePage = known?.codePage ?? guessCodePage(sample, '').codePage;
  if (isBinary(sample, codePage)) throw new DamagedFileError('the file holds no text');
  const text = decodeText(bytes, codePage);
  const start = text.slice(0, sampleSize);
  const options = new kwe_CTextOptions({ codePage, delimiters: known?.delimiters ?? guessDelimiter(start), ...known });
  if (!known) Object.assign(options, guessSeparators(readRows(start, options)));
  return { text, options };
}

type ToPackage = (bytes: Uint8Array, log: (line: string) => void, known?: TextChoice) => Uint8Array;

export const csvFileToPackage: ToPackage = (bytes, log, known) => {
  const { text, options } = readText(bytes, known);
  return csvToPackage(text, options, log);
};
export const txtFileToPackage: ToPackage = (bytes, log, known) => txtToPackage(readText(bytes, known).text, log);

const roads = (
  from: FormatCode,
  [binary, toBinary]: [FormatCode, Parameters<typeof throughPackage>[1]],
  file: FormatCode,
  toPackage: ToPackage,
): readonly Conversion[] => [
  {
    from: [from],
    to: [binary],
    run: (job) =>
      fileToBinary(
        from,
        binary,
        throughPackage((bytes, log) => toPackage(bytes, log, job.parameters.text), toBinary),
      ).run(job),
  },
  {
    from: [from],
    to: [file],
    run: (job) => fileToFile(from, file, (bytes, log) => toPackage(bytes, log, job.parameters.text)).run(job),
  },
];

export const csvRoads = roads(FORMAT.csv, [FORMAT.xlsy, xlsxToBinary], FORMAT.xlsx, csvFileToPackage);
export const txtRoads = roads(FORMAT.txt, [FORMAT.docy, docxToBinary], FORMAT.docx, txtFileToPackage);
