import { viewerPage } from '#pravik/common/api/viewerPage.ts';
import { historydescription_CommonDrawings_ChangeChart } from '#pravik/common/base/codes/historyDescriptions.ts';
import { loadPart } from '../../component/loadPart.ts';
import { info, warning } from '../../component/messageBoxes.ts';
import { texts } from '../../util/Locale.ts';
import type { PanelApi } from './PanelBase.ts';

const t = texts('Common.Views.LinkedChart', {
  textUnreadable: 'The workbook could not be read. The chart stays as it is.',
  textSame: 'The chart shows already what this workbook holds.',
});

/** Lets the selected chart show what the workbook holds that it is linked to. The person chooses the file. */
export function updateLinkedChart(api: PanelApi, onDone: () => void): void {
  const [chart] = api.getSelectedCharts();
  if (!chart) return;
  const input = document.createElement('input');
  input.type = 'file';
  input.accept = '.xlsx,.xlsm,.xltx,.xls,.ods';
  const update = async (file: File): Promise<void> => {
    let binary: Uint8Array | null | undefined;
    try {
      binary = await viewerPage()?.readWorkbook?.(file.name, new Uint8Array(await file.arrayBuffer()));
    } catch (error) {
      console.error(error);
    }
    // The password was not given.
    if (binary === null) return;
    const part = await loadPart(() => import('#pravik/cell/charts/linkedChart.ts'));
    if (!part) return;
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
  input.addEventListener('change', () => {
    const [file] = input.files ?? [];
    if (file) void update(file);
  });
  input.click();
}
