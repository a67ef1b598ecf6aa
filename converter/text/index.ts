import { FORMAT, type FormatCode } from '#pravik/common/base/codes/fileFormats.ts';
import { decodeText, guessCodePage, isBinary } from '#pravik/common/textImport/codePages.ts';
import { kwe_CTextOptions } from '#pravik/common/textImport/kwe_CTextOptions.ts';
import { guessDelimiter } from '#pravik/common/textImport/readRows.ts';
import { docxToBinary } from '../docx/index.ts';
import type { Conversion, ConversionJob } from '../index.ts';
import { fileToBinary, fileToFile } from '../package/conversions.ts';
import { throughPackage } from '../package/foreignFile.ts';
import { DamagedFileError } from '../package/SourcePackage.ts';
import { xlsxToBinary } from '../xlsx/index.ts';
import { csvToPackage } from './csvToPackage.ts';
import { txtToPackage } from './txtToPackage.ts';

/** The first bytes tell what the others are. */
const sampleSize = 0x10000;

/** The text of a file, and how its columns stand apart: as somebody has said, or as it looks. */
function readText(bytes: Uint8Array, { parameters }: ConversionJob): { text: string; options: kwe_CTextOptions } {
  const sample = bytes.subarray(0, sampleSize);
  const known = parameters.text;
  const codePage = known?.codePage ?? guessCodePage(sample, '').codePage;
  if (isBinary(sample, codePage)) throw new DamagedFileError('the file holds no text');
  const text = decodeText(bytes, codePage);
  const delimiters = known?.delimiters ?? guessDelimiter(text.slice(0, sampleSize));
  return { text, options: new kwe_CTextOptions({ codePage, delimiters, ...known }) };
}

type ToPackage = (bytes: Uint8Array, job: ConversionJob, log: (line: string) => void) => Uint8Array;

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
        throughPackage((bytes, log) => toPackage(bytes, job, log), toBinary),
      ).run(job),
  },
  {
    from: [from],
    to: [file],
    run: (job) => fileToFile(from, file, (bytes, log) => toPackage(bytes, job, log)).run(job),
  },
];

export const csvRoads = roads(FORMAT.csv, [FORMAT.xlsy, xlsxToBinary], FORMAT.xlsx, (bytes, job, log) => {
  const { text, options } = readText(bytes, job);
  return csvToPackage(text, options, log);
});
export const txtRoads = roads(FORMAT.txt, [FORMAT.docy, docxToBinary], FORMAT.docx, (bytes, job, log) =>
  txtToPackage(readText(bytes, job).text, log),
);
