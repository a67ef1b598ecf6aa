import { editorFormats, FORMAT, formatOfExtension } from '#pravik/common/base/codes/fileFormats.ts';
import { waitAlive } from '#pravik/common/base/signOfLife.ts';
import { MemoryFileSystem } from './FileSystem.ts';
import { type ConverterModule, type ConverterOptions, ExitCode, FormatNotLoaded, type MoreInput } from './module.ts';
import { type ConverterParameters, readParameters } from './parameters.ts';

export type { ConverterFileSystem } from './FileSystem.ts';
export { type ConverterModule, type ConverterOptions, ExitCode } from './module.ts';

export interface ConversionJob {
  FS: MemoryFileSystem;
  parameters: ConverterParameters;
  /** The rest of a print stream. */
  more?: MoreInput | undefined;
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

const packages = () => import('./package/conversions.ts');

/** The roads from and to the files of a format. Each format is loaded when a file of it comes. */
const roads: Readonly<Record<string, () => Promise<readonly Conversion[]>>> = {
  async pdf() {
    const [{ printToPdf }, { loadSubsetter }] = await Promise.all([
      import('./print/index.ts'),
      import('./fonts/Subsetter.ts'),
    ]);
    // It comes while pages are drawn, and is there when the network is not. Who needs it says what is wrong.
    loadSubsetter().catch(() => undefined);
    return [printToPdf];
  },
  async docx() {
    const [{ docxToDocy }, { fileToFile }] = await Promise.all([import('./docx/opening.ts'), packages()]);
    return [docxToDocy, fileToFile(FORMAT.docx, FORMAT.docx)];
  },
  // Saving takes much that nobody needs to read: workbooks for charts, too.
  async docy() {
    const { docyToDocx } = await import('./docx/index.ts');
    return [docyToDocx];
  },
  async xlsx() {
    const [{ xlsxToXlsy, xlsyToXlsx }, { fileToFile }] = await Promise.all([import('./xlsx/index.ts'), packages()]);
    return [xlsxToXlsy, xlsyToXlsx, fileToFile(FORMAT.xlsx, FORMAT.xlsx)];
  },
  async pptx() {
    const [{ pptxToPpty }, { fileToFile }] = await Promise.all([import('./pptx/opening.ts'), packages()]);
    return [pptxToPpty, fileToFile(FORMAT.pptx, FORMAT.pptx)];
  },
  async ppty() {
    const { pptyToPptx } = await import('./pptx/index.ts');
    return [pptyToPptx];
  },
  async doc() {
    const [{ docToDocy, docToPackage }, { fileToFile }] = await Promise.all([import('./doc/index.ts'), packages()]);
    return [docToDocy, fileToFile(FORMAT.doc, FORMAT.docx, docToPackage)];
  },
  async xls() {
    const { xlsToXlsy, xlsToXlsx } = await import('./xls/index.ts');
    return [xlsToXlsy, xlsToXlsx];
  },
  async ppt() {
    const { pptToPpty, pptToPptx } = await import('./ppt/index.ts');
    return [pptToPpty, pptToPptx];
  },
  async rtf() {
    const { rtfToDocy, rtfToDocx } = await import('./rtf/index.ts');
    return [rtfToDocy, rtfToDocx];
  },
  async csv() {
    const { csvRoads } = await import('./text/index.ts');
    return csvRoads;
  },
  async txt() {
    const { txtRoads } = await import('./text/index.ts');
    return txtRoads;
  },
  async docpage() {
    const { pageRoads } = await import('./html/roads.ts');
    return pageRoads;
  },
  async xlspage() {
    const { tableRoads } = await import('./html/roads.ts');
    return tableRoads;
  },
  async xmlbook() {
    const { xmlBookRoads } = await import('./xmlbook/index.ts');
    return xmlBookRoads;
  },
  async odt() {
    const [{ odtToDocy, odtToPackage }, { fileToFile }] = await Promise.all([import('./odf/index.ts'), packages()]);
    return [odtToDocy, fileToFile(FORMAT.odt, FORMAT.docx, odtToPackage)];
  },
  async ods() {
    const [{ odsToXlsy, odsToPackage }, { fileToFile }] = await Promise.all([import('./odf/index.ts'), packages()]);
    return [odsToXlsy, fileToFile(FORMAT.ods, FORMAT.xlsx, odsToPackage)];
  },
  async odp() {
    const [{ odpToPpty, odpToPackage }, { fileToFile }] = await Promise.all([import('./odf/index.ts'), packages()]);
    return [odpToPpty, fileToFile(FORMAT.odp, FORMAT.pptx, odpToPackage)];
  },
};

/**
 * Loads formats that no file has asked for yet, so that they are there at once, and when the network is not. One comes
 * after another, each when nobody needs the thread or the network more urgently, as far as `untilFree` tells.
 */
export async function loadFormats(
  names: readonly string[] = Object.keys(roads),
  untilFree?: () => Promise<unknown>,
): Promise<void> {
  for (const name of names) {
    await untilFree?.();
    await roads[name]!().catch(() => undefined);
  }
}

const nameOf = (format: number | undefined): string | undefined =>
  Object.entries(FORMAT).find(([, code]) => code === format)?.[0];

const binaries: readonly (number | undefined)[] = Object.values(editorFormats);

async function findConversion(from: number | undefined, to: number): Promise<Conversion | undefined> {
  const file = to === FORMAT.pdf || binaries.includes(from) ? to : from;
  for (const name of new Set([nameOf(file), nameOf(from)])) {
    if (name === undefined || !Object.hasOwn(roads, name)) continue;
    const found = await waitAlive(roads[name]!()).catch((cause: unknown) => {
      throw new FormatNotLoaded(`the parts for ${name} files could not be loaded`, { cause });
    });
    const road = found.find((one) => one.from.includes(from) && one.to.includes(to));
    if (road) return road;
  }
  return undefined;
}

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
    async main1(paramsPath, more) {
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
      const conversion = await findConversion(from, formatTo);
      if (!conversion) {
        print(`no conversion from "${extension}" to "${nameOf(formatTo) ?? formatTo}"`);
        return ExitCode.unknownFormat;
      }
      return conversion.run({ FS, parameters, more, print, lose });
    },
  };
}
