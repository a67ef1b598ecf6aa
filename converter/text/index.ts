import { FORMAT, type FormatCode } from '#pravik/common/base/codes/fileFormats.ts';
import { decodeText, guessCodePage, isBinary } from '#pravik/common/textImport/codePages.ts';
import { guessSeparators } from '#pravik/common/textImport/guessSeparators.ts';
import { kwe_CTextOptions } from '#pravik/common/textImport/kwe_CTextOptions.ts';
import { guessDelimiter, readRows } from '#pravik/common/textImport/readRows.ts';
import { docxToBinary } from '../docx/opening.ts';
import type { Conversion } from '../index.ts';
import { fileToBinary, fileToFile } from '../package/conversions.ts';
import { throughPackage } from '../package/foreignFile.ts';
import { DamagedFileError, type MediaStore } from '../package/SourcePackage.ts';
import type { TextChoice } from '../parameters.ts';
import { binaryToXlsx } from '../xlsx/index.ts';
import { csvToBinary } from './csvToBinary.ts';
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
  if (!known) Object.assign(options, guessSeparators(readRows(start, options), options.delimiters));
  return { text, options };
}

type Log = (line: string) => void;

const csvFileToBinary = (bytes: Uint8Array, log: Log, known?: TextChoice): Uint8Array => {
  const { text, options } = readText(bytes, known);
  return csvToBinary(text, options, log);
};
export const csvFileToPackage = (bytes: Uint8Array, log: Log, known?: TextChoice): Uint8Array =>
  binaryToXlsx(csvFileToBinary(bytes, log, known), () => undefined, log);
export const txtFileToPackage = (bytes: Uint8Array, log: Log, known?: TextChoice): Uint8Array =>
  txtToPackage(readText(bytes, known).text, log);

type Convert = typeof txtFileToPackage;

/** The roads of a kind of text to a binary and to a file, by what somebody has said of it. */
const roads = (
  from: FormatCode,
  binary: FormatCode,
  toBinary: (choice: TextChoice | undefined) => (bytes: Uint8Array, media: MediaStore, log: Log) => Uint8Array,
  file: FormatCode,
  toPackage: Convert,
): readonly Conversion[] => [
  { from: [from], to: [binary], run: (job) => fileToBinary(from, binary, toBinary(job.parameters.text)).run(job) },
  {
    from: [from],
    to: [file],
    run: (job) => fileToFile(from, file, (bytes, log) => toPackage(bytes, log, job.parameters.text)).run(job),
  },
];

export const csvRoads = roads(
  FORMAT.csv,
  FORMAT.xlsy,
  (choice) => (bytes, _media, log) => csvFileToBinary(bytes, log, choice),
  FORMAT.xlsx,
  csvFileToPackage,
);
export const txtRoads = roads(
  FORMAT.txt,
  FORMAT.docy,
  (choice) => throughPackage((bytes, log) => txtFileToPackage(bytes, log, choice), docxToBinary),
  FORMAT.docx,
  txtFileToPackage,
);
