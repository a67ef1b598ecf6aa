// What the file menus of all editors do.
import { kwe_CDownloadOptions } from '#pravik/common/api/downloadOptions.ts';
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

/** Gives the person a copy of the document, as a PDF or in its own format. */
export function downloadCopy(format: number, api: FrameApi | null): void {
  if (format === FORMAT.pdf) api?.kwe_DownloadAs(new kwe_CDownloadOptions(format));
  else void api?.kwe_handOver(true);
}
