import { workbookOf } from '#converter/drawingml/charts/dataWorkbook.ts';
import { ExitCode } from '#converter/module.ts';
import { editorFormats } from '#pravik/common/base/codes/fileFormats.ts';
import type { ChartData, EditedChartData } from '#pravik/common/charts/commands/chartData.ts';
import type { SourceSeries } from '#pravik/common/charts/model/series.ts';
import { ownBytes } from './bytes.ts';
import { conversionFailure } from './conversion.ts';
import { converterTurn, kvt } from './converter.ts';
import { errorText } from './errors.ts';
import { showNote } from './notes.ts';
import { StageEditor } from './StageEditor.ts';
import type { SavedFile } from './saving.ts';
import { log, open } from './state.ts';

// The data of a chart in a text or on a slide are a workbook within the document. It is edited in an editor of its own, over
// that of the document.

const name = 'Chart data.xlsx';

/** What the editor of the workbook can say of it. */
interface WorkbookApi {
  kwe_getEditorBinary(): Uint8Array;
  kwe_startChartData(series: ChartData['series']): void;
  kwe_readChartSeries(): SourceSeries[];
}

async function convert(input: string, data: Uint8Array, to: string): Promise<Uint8Array<ArrayBuffer>> {
  const isOpening = to === 'editor.bin';
  const {
    exitCode,
    output,
    log: lines,
  } = await converterTurn(() =>
    kvt.convert({
      name: input,
      data: ownBytes(data),
      to,
      ...(isOpening && { formatTo: editorFormats.cell, prepare: { fonts: false, hasUserFonts: false } }),
      restore: { hasAliases: false },
      signal: open.work.signal,
    }),
  );
  if (exitCode !== ExitCode.success || !output) throw conversionFailure(exitCode, 'xlsx', lines);
  return output;
}

/** The workbook as editors read it. Where it is damaged, the data begin from what the chart shows. */
async function openWorkbook({ workbook, cells }: ChartData): Promise<Uint8Array<ArrayBuffer> | null> {
  const shown = (): Uint8Array | null => workbookOf(cells);
  const file = workbook ?? shown();
  if (!file) return null;
  try {
    return await convert('input.xlsx', file, 'editor.bin');
  } catch (error) {
    const instead = workbook && shown();
    if (!instead || open.work.signal.aborted) throw error;
    log(`chart data: the workbook is damaged: ${errorText(error)}`);
    return convert('input.xlsx', instead, 'editor.bin');
  }
}

/** The window over the document, with its editor. */
function makeWindow(): { element: HTMLElement; stage: HTMLElement; answer: Promise<boolean> } {
  const element = document.createElement('section');
  element.id = 'chart-data';
  element.setAttribute('role', 'dialog');
  element.setAttribute('aria-label', 'Chart data');
  const bar = document.createElement('header');
  const title = document.createElement('h2');
  title.textContent = 'Chart data';
  bar.append(title);
  const stage = document.createElement('div');
  stage.id = 'chart-data-stage';
  element.append(bar, stage);
  const answer = new Promise<boolean>((resolve) => {
    for (const [caption, isDone] of [
      ['Cancel', false],
      ['Done', true],
    ] as const) {
      const button = document.createElement('button');
      button.type = 'button';
      button.textContent = caption;
      button.addEventListener('click', () => resolve(isDone));
      bar.append(button);
      if (isDone) finish = () => resolve(true);
    }
    open.work.signal.addEventListener('abort', () => resolve(false));
  });
  document.body.append(element);
  return { element, stage, answer };
}

/** Ends the editing of chart data that is under way. */
let finish: (() => void) | null = null;

/** Takes over the chart data that somebody edits, in place of saving the document. Null while nobody does. */
export function finishChartData(): SavedFile | null {
  if (!finish) return null;
  finish();
  return { name, isOtherFormat: false };
}

/** Lets the person edit the workbook of a chart; null when they leave it as it was. */
export async function editChartData(data: ChartData): Promise<EditedChartData | null> {
  if (finish) return null;
  const { element, stage, answer } = makeWindow();
  let editor: StageEditor | undefined;
  let url = '';
  try {
    const workbook = await openWorkbook(data);
    if (!workbook) return null;
    url = URL.createObjectURL(new Blob([workbook]));
    editor = new StageEditor('cell', {}, undefined, stage);
    await Promise.race([editor.open({ binUrl: url, name, ext: 'xlsx' }), answer]);
    const api = (editor.editor.frame?.contentWindow as { editor?: WorkbookApi } | null | undefined)?.editor;
    api?.kwe_startChartData(data.series);
    if (!(await answer) || !api) return null;
    const changed = api.kwe_readChartSeries();
    const binary = api.kwe_getEditorBinary();
    return { workbook: await convert('input.xlsy', binary, 'output.xlsx'), series: changed };
  } catch (error) {
    log(`chart data: ${errorText(error)}`);
    showNote('chart-data', `The data of the chart could not be opened: ${errorText(error)}`);
    return null;
  } finally {
    finish = null;
    editor?.remove();
    element.remove();
    URL.revokeObjectURL(url);
    // The keys go back to the document.
    open.editor?.editor.frame?.focus();
  }
}
