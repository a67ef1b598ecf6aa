import { workbookOf } from '#converter/drawingml/charts/dataWorkbook.ts';
import { isSameBytes } from '#pravik/common/base/memory/isSameBytes.ts';
import { checkOOXMLSignature } from '#pravik/common/base/zip/checkOOXMLSignature.ts';
import type { ChartData, EditedChartData } from '#pravik/common/charts/commands/chartData.ts';
import type { SourceSeries } from '#pravik/common/charts/model/series.ts';
import { errorText } from '../errors.ts';
import { log, open } from '../state.ts';
import { convertWorkbook, editNestedWorkbook } from './nestedWorkbook.ts';

// The data of a chart in a text or on a slide are a workbook within the document.

/** What the editor of the workbook can say of it. */
interface WorkbookApi {
  kwe_getEditorBinary(): Uint8Array;
  kwe_startChartData(series: ChartData['series'], beside: ChartData['beside'], isWithHidden: boolean): void;
  kwe_readChartSeries(): SourceSeries[];
  kwe_readCellsBeside(): EditedChartData['beside'];
}

/** A chart that was copied from a sheet has the workbook as the editor of that wrote it. */
const asFile = async (workbook: Uint8Array): Promise<Uint8Array> =>
  checkOOXMLSignature(workbook) ? workbook : convertWorkbook('input.xlsy', workbook, 'output.xlsx');

/** The workbook as editors read it. Where it is damaged, the data begin from what the chart shows. */
async function openWorkbook({ workbook, cells }: ChartData): Promise<Uint8Array<ArrayBuffer> | null> {
  const shown = (): Uint8Array | null => workbookOf(cells);
  const file = workbook ?? shown();
  if (!file) return null;
  try {
    return await convertWorkbook('input.xlsx', await asFile(file), 'editor.bin');
  } catch (error) {
    const instead = workbook && shown();
    if (!instead || open.work.signal.aborted) throw error;
    log(`chart data: the workbook is damaged: ${errorText(error)}`);
    return convertWorkbook('input.xlsx', instead, 'editor.bin');
  }
}

/** Lets the person edit the workbook of a chart; null when they leave it as it was. */
export const editChartData = (data: ChartData, dataNow: () => ChartData | null): Promise<EditedChartData | null> =>
  editNestedWorkbook<WorkbookApi, EditedChartData | null>({
    id: 'chart-data',
    title: 'Chart data',
    file: 'Chart data.xlsx',
    failure: 'The data of the chart could not be opened:',
    open: () => openWorkbook(data),
    async openNow() {
      const now = dataNow();
      const isSame = !now || (now.workbook ? isSameBytes(now.workbook, data.workbook ?? undefined) : !data.workbook);
      return isSame ? null : openWorkbook(now);
    },
    start: (api) => api.kwe_startChartData(data.series, data.beside, data.isWithHidden),
    async read(api, takeNews) {
      if (!api.kwe_readChartSeries().length) return null;
      await takeNews?.();
      const series = api.kwe_readChartSeries();
      const beside = api.kwe_readCellsBeside();
      const asWritten = api.kwe_getEditorBinary();
      // A page that goes has no time: the workbook becomes a file with the document.
      const workbook = takeNews ? await convertWorkbook('input.xlsy', asWritten, 'output.xlsx') : asWritten;
      return { workbook, series, beside };
    },
  });
