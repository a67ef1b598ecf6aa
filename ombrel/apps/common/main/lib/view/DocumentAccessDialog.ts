/*
 * Opens the host's page in a dialog and waits for its messages. The first one that carries
 * sharingSettings is passed on as an event and closes the dialog.
 */
import { Common } from '../core/namespaces.ts';
import { texts } from '../util/Locale.ts';
import { HostPageDialog } from './HostPageDialog.ts';

declare module '../core/namespaces.ts' {
  interface CommonViews {
    DocumentAccessDialog: typeof DocumentAccessDialog;
  }
}

const t = texts('Common.Views.DocumentAccessDialog', { textTitle: 'Sharing settings' });

/** The host's own page for who may do what with the document: "accessrights" (the new rights). */
export class DocumentAccessDialog extends HostPageDialog {
  constructor({ settingsurl }: { settingsurl: string }) {
    super(t.textTitle, settingsurl);
  }

  protected onMessage(data: object): void {
    // A message without this field, or with an empty one, is ignored and the dialog stays open.
    const rights = 'sharingSettings' in data && data.sharingSettings;
    if (!rights) return;
    // Listeners get the rights before the dialog closes.
    this.trigger('accessrights', this, rights);
    this.close();
  }
}

Common.Views.DocumentAccessDialog = DocumentAccessDialog;
