import { Window } from '../component/Window.ts';
import { html } from '../core/markup.ts';
import { Common } from '../core/namespaces.ts';
import { texts } from '../util/Locale.ts';

declare module '../core/namespaces.ts' {
  interface CommonViews {
    DocumentAccessDialog: typeof DocumentAccessDialog;
  }
}

const t = texts('Common.Views.DocumentAccessDialog', { textTitle: 'Sharing settings' });

/** The host's own page for who may do what with the document: "accessrights" (the new rights). */
export class DocumentAccessDialog extends Window {
  constructor({ settingsurl }: { settingsurl: string }) {
    const { href, origin, protocol } = new URL(settingsurl, document.baseURI);
    // An address of another kind would run as a script of the editor.
    if (!/^https?:$/.test(protocol)) throw new Error(`No page of sharing settings: ${settingsurl}`);
    super({
      title: t.textTitle,
      cls: 'access-dialog',
      width: Math.min(850, innerWidth - 16),
      height: Math.min(600, innerHeight - 16),
      buttons: null,
      tpl: html`<iframe class="access-frame" title="${t.textTitle}" src="${href}"></iframe>`,
    });
    this.render();
    const frame = this.getChild<HTMLIFrameElement>('.access-frame')!;
    const listen = ({ source, origin: sender, data }: MessageEvent<unknown>): void => {
      if (source !== frame.contentWindow || sender !== origin) return;
      const rights = typeof data === 'object' && data !== null && 'sharingSettings' in data && data.sharingSettings;
      if (!rights) return;
      this.trigger('accessrights', this, rights);
      this.close();
    };
    window.addEventListener('message', listen);
    this.on('close', () => window.removeEventListener('message', listen));
  }
}

Common.Views.DocumentAccessDialog = DocumentAccessDialog;
