import { FORMAT, formatOfExtension } from '#pravik/common/base/codes/fileFormats.ts';
import { docToDocy, docToPackage } from './doc/index.ts';
import { docxToDocy, docyToDocx } from './docx/index.ts';
import { MemoryFileSystem } from './FileSystem.ts';
import { type ConverterModule, type ConverterOptions, ExitCode } from './module.ts';
import { odpToPackage, odpToPpty, odsToPackage, odsToXlsy, odtToDocy, odtToPackage } from './odf/index.ts';
import { fileToFile } from './package/conversions.ts';
import { type ConverterParameters, readParameters } from './parameters.ts';
import { pptToPptx, pptToPpty } from './ppt/index.ts';
import { pptxToPpty, pptyToPptx } from './pptx/index.ts';
import { printToPdf } from './print/index.ts';
import { rtfToDocx, rtfToDocy } from './rtf/index.ts';
import { xlsToXlsx, xlsToXlsy } from './xls/index.ts';
import { xlsxToXlsy, xlsyToXlsx } from './xlsx/index.ts';

export type { ConverterFileSystem } from './FileSystem.ts';
export { type ConverterModule, type ConverterOptions, ExitCode } from './module.ts';

export interface ConversionJob {
  FS: MemoryFileSystem;
  parameters: ConverterParameters;
  print(line: string): void;
  /** Says in a plain sentence what the result lacks. */
  lose(sentence: string): void;
}

/** One road from format to format; it answers with an exit code. */
export interface Conversion {
  from: readonly (number | undefined)[];
  to: readonly number[];
  run(job: ConversionJob): number | Promise<number>;
}

/** A file that lacks more than this is damaged all over: nobody reads on. */
const mostLosses = 100;

const conversions: readonly Conversion[] = [
  printToPdf,
  docxToDocy,
  docyToDocx,
  docToDocy,
  rtfToDocy,
  xlsToXlsy,
  xlsToXlsx,
  rtfToDocx,
  xlsxToXlsy,
  xlsyToXlsx,
  pptxToPpty,
  pptyToPptx,
  odtToDocy,
  odsToXlsy,
  odpToPpty,
  pptToPpty,
  pptToPptx,
  fileToFile(FORMAT.doc, FORMAT.docx, docToPackage),
  fileToFile(FORMAT.odt, FORMAT.docx, odtToPackage),
  fileToFile(FORMAT.ods, FORMAT.xlsx, odsToPackage),
  fileToFile(FORMAT.odp, FORMAT.pptx, odpToPackage),
  fileToFile(FORMAT.docx, FORMAT.docx),
  fileToFile(FORMAT.xlsx, FORMAT.xlsx),
  fileToFile(FORMAT.pptx, FORMAT.pptx),
];

export async function createConverter({ print }: ConverterOptions): Promise<ConverterModule> {
  const FS = new MemoryFileSystem();
  const losses: string[] = [];
  const lose = (sentence: string): void => {
    if (losses.includes(sentence)) return;
    print(sentence);
    if (losses.length < mostLosses) losses.push(sentence);
  };
  return {
    FS,
    losses,
    async main1(paramsPath) {
      losses.length = 0;
      let parameters: ConverterParameters;
      try {
        parameters = readParameters(new TextDecoder().decode(FS.read(paramsPath)));
      } catch (error) {
        print(String(error));
        return ExitCode.badParameters;
      }
      const { input, formatTo } = parameters;
      if (!FS.exists(input)) {
        print(`there is no input file ${input}`);
        return ExitCode.noInput;
      }
      const extension = input.slice(input.lastIndexOf('.') + 1);
      const from = formatOfExtension(extension);
      const conversion = conversions.find((road) => road.from.includes(from) && road.to.includes(formatTo));
      if (!conversion) {
        const name = Object.entries(FORMAT).find(([, code]) => code === formatTo)?.[0] ?? formatTo;
        print(`no conversion from "${extension}" to "${name}"`);
        return ExitCode.unknownFormat;
      }
      return conversion.run({ FS, parameters, print, lose });
    },
  };
}
