/*
 * Updates a linked chart from its workbook. The bytes come from the host or from a file that the
 * person picks, the viewer page converts them, and a part loaded on demand puts them into the
 * chart as a described change. onDone follows a change at once and otherwise serves as the
 * callback of the message.
 */
import { viewerPage } from '#pravik/common/api/viewerPage.ts';
import { historydescription_CommonDrawings_ChangeChart } from '#pravik/common/base/codes/historyDescriptions.ts';
import { loadPart } from '../../component/loadPart.ts';
import { info, warning } from '../../component/messageBoxes.ts';
import { Gateway } from '../../core/Gateway.ts';
import { InternalSettings } from '../../util/InternalSettings.ts';
import { texts } from '../../util/Locale.ts';
import type { PanelApi } from './PanelBase.ts';

/** Milliseconds after which a host counts as one without an answer. */
const patience = 30_000;

const t = texts('Common.Views.LinkedChart', {
  textUnreadable: 'The workbook could not be read. The chart stays as it is.',
  textSame: 'The chart shows already what this workbook holds.',
});

interface Source {
  readonly name: string;
  readonly bytes: Uint8Array;
}

/** A workbook that the person chooses now. */
function chooseSource(take: (source: Source) => void): void {
  const input = document.createElement('input');
  input.type = 'file';
  input.accept = '.xlsx,.xlsm,.xltx,.xls,.ods';
  input.addEventListener('change', async () => {
    const [file] = input.files ?? [];
    if (file) take({ name: file.name, bytes: new Uint8Array(await file.arrayBuffer()) });
  });
  // If the person picks no file, `take` is not called and the update simply doesn't happen.
  input.click();
}

/** The workbook as the host has it; null where there is none. */
function askHost(address: string, take: (source: Source | null) => void): void {
  // Called by the answer or by the timer, whichever is first. It removes both, so a late answer
  // finds no listener here.
  const finish = async ({ url, fileType }: { url?: string; fileType?: string }): Promise<void> => {
    clearTimeout(timer);
    Gateway.off('setreferencedata', finish);
    // Only a blob address is fetched; anything else counts as no workbook. The bytes must be read
    // before the address is revoked.
    const bytes = url?.startsWith('blob:') ? new Uint8Array(await (await fetch(url)).arrayBuffer()) : null;
    if (url) URL.revokeObjectURL(url);
    take(bytes && { name: `source.${fileType}`, bytes });
  };
  const timer = setTimeout(() => void finish({}), patience);
  // Listening begins before the request, so an immediate answer is heard too.
  Gateway.on('setreferencedata', finish);
  Gateway.requestReferenceData(/^https?:/i.test(address) ? { link: address } : { path: address });
}

/** Lets the selected chart show what the workbook holds that it is linked to. The host has the file, or the person. */
export function updateLinkedChart(api: PanelApi, onDone: () => void): void {
  const [chart] = api.getSelectedCharts();
  const address = api.kwe_getChartLink();
  if (!chart || address === null) return;
  const update = async (source: Source | null): Promise<void> => {
    // Undefined, after a failed or missing read, goes on to the warning. Null ends the update
    // without a message or onDone.
    let binary: Uint8Array | null | undefined;
    try {
      binary = source ? await viewerPage()?.readWorkbook?.(source.name, source.bytes) : undefined;
    } catch (error) {
      console.error(error);
    }
    // The password was not given.
    if (binary === null) return;
    const part = await loadPart(() => import('#pravik/cell/charts/linkedChart.ts'));
    if (!part) return;
    // Stays false if there are no bytes or the change doesn't run. Null means that the chart
    // already shows this data.
    let isShown: boolean | null = false;
    const bytes = binary;
    if (bytes)
      api.getGraphicController()?.changeDrawings(historydescription_CommonDrawings_ChangeChart, () => {
        isShown = part.showLinkedData(chart, bytes);
      });
    if (isShown === false) warning({ msg: t.textUnreadable, callback: onDone });
    else if (isShown === null) info({ msg: t.textSame, callback: onDone });
    else onDone();
  };
  if (InternalSettings.get<boolean>('has-linked-files')) askHost(address, (source) => void update(source));
  else chooseSource((source) => void update(source));
}
