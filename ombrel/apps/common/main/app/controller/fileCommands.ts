// What the file menus of all editors do.
import { kwe_CAdjustPrint, kwe_CDownloadOptions } from '#pravik/common/api/downloadOptions.ts';
import { FORMAT } from '#pravik/common/base/codes/fileFormats.ts';
import type { FrameApi } from '../../lib/core/engine.ts';
import { Gateway } from '../../lib/core/Gateway.ts';

/** Runs an action that needs no panel. `close` asks before the document goes. */
export function runFileAction(action: string, api: FrameApi | null, close: () => void): void {
  const commands: Record<string, (() => void) | undefined> = {
    open: Gateway.requestOpenFile,
    close,
    save: () => api?.kwe_Save(),
    print: () => api?.kwe_Print(),
  };
  commands[action]?.();
}

/** Gives the person a copy of the document, as a PDF or in its own format. Of a workbook, the PDF has the sheets that are asked for. */
export function downloadCopy(format: number, api: FrameApi | null, sheets?: number): void {
  if (format !== FORMAT.pdf) {
    void api?.kwe_handOver(true);
    return;
  }
  const options = new kwe_CDownloadOptions(format);
  if (sheets !== undefined) {
    const print = new kwe_CAdjustPrint();
    print.kwe_setPrintType(sheets);
    options.kwe_setAdvancedOptions(print);
  }
  api?.kwe_DownloadAs(options);
}
