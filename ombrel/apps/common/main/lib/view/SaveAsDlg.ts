import { Common } from '../core/namespaces.ts';
import { texts } from '../util/Locale.ts';
import { HostPageDialog } from './HostPageDialog.ts';

declare module '../core/namespaces.ts' {
  interface CommonViews {
    SaveAsDlg: typeof SaveAsDlg;
  }
}

const t = texts('Common.Views.SaveAsDlg', { textTitle: 'Save a copy' });

export interface SaveAsOptions {
  /** The page on which people choose a folder. */
  saveFolderUrl: string;
  saveFileUrl: string;
  defFileName: string;
}

/**
 * The host's own page for where a copy is kept: "saveaserror" (dialog, text). The page gets `{ title, url, file }` when it is
 * there, and answers `{ error }` or, when the copy is kept, `{ saved: true }`.
 */
export class SaveAsDlg extends HostPageDialog {
  constructor({ saveFolderUrl, saveFileUrl, defFileName }: SaveAsOptions) {
    super(t.textTitle, saveFolderUrl);
    this.frame.addEventListener('load', () => void this.#giveFile(saveFileUrl, defFileName));
    // An address of this page alone holds the file as long as there is somebody to save it.
    this.on('close', () => URL.revokeObjectURL(saveFileUrl));
  }

  async #giveFile(url: string, title: string): Promise<void> {
    // No other page can read such an address.
    const file = url.startsWith('blob:') ? await (await fetch(url)).blob() : undefined;
    this.post({ title, url, ...(file && { file }) });
  }

  protected onMessage(data: object): void {
    if ('error' in data && data.error) this.trigger('saveaserror', this, String(data.error));
    else if ('saved' in data && data.saved) this.close();
  }
}

Common.Views.SaveAsDlg = SaveAsDlg;
