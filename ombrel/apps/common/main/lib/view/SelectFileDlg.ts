import { Common } from '../core/namespaces.ts';
import { texts } from '../util/Locale.ts';
import { HostPageDialog } from './HostPageDialog.ts';

declare module '../core/namespaces.ts' {
  interface CommonViews {
    SelectFileDlg: typeof SelectFileDlg;
  }
}

const t = texts('Common.Views.SelectFileDlg', { textTitle: 'Choose a file' });

/** A file of the host's storage, as its page names it. */
export interface StorageFile {
  url?: string;
  token?: string;
  fileType?: string;
  images?: readonly { url: string }[];
}

/** The host's own page for choosing among its files: "selectfile" (dialog, the file's record). */
export class SelectFileDlg extends HostPageDialog {
  constructor({ fileChoiceUrl }: { fileChoiceUrl: string }) {
    super(t.textTitle, fileChoiceUrl);
  }

  protected onMessage(data: object): void {
    if (!('url' in data) && !('images' in data)) return;
    this.trigger('selectfile', this, data);
    this.close();
  }
}

Common.Views.SelectFileDlg = SelectFileDlg;
