import { ListView } from '../../../../common/main/lib/component/lists/ListView.ts';
import { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import type { MenuItem } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import { DataViewStore, type ItemRecord } from '../../../../common/main/lib/component/stores.ts';
import { html, type Markup } from '../../../../common/main/lib/core/markup.ts';
import { texts } from '../../../../common/main/lib/util/Locale.ts';
import { type PanelApi, PanelBase } from '../../../../common/main/lib/view/settings/PanelBase.ts';
import { paneTexts } from '../../../../common/main/lib/view/settings/texts.ts';
import { askForSignature } from '../../../../common/main/lib/view/signatures/askForSignature.ts';

const t = texts('DE.Views.SignatureSettings', {
  strRequested: 'Requested signatures',
  strSigner: 'Name not given',
  strMenu: 'What can be done',
  strShow: 'Show in the document',
  strChange: 'Change…',
  strRemove: 'Remove the line',
});

const [show, change, remove] = [0, 1, 2];

/** Lists the lines of the document on which people are asked to sign. */
export class SignatureSettings extends PanelBase<PanelApi, object> {
  viewRequestedList!: ListView;
  signatureMenu!: Menu;
  #chosen = '';

  constructor() {
    super('SignatureSettings', paneTexts.textSignatures);
  }

  protected form(): Markup {
    return html`<h3>${t.strRequested}</h3><div class="requested"></div>`;
  }

  protected createDelayedControls(): void {
    this.viewRequestedList = new ListView({
      el: this.place('requested'),
      ariaLabel: t.strRequested,
      cls: 'signatures',
      store: new DataViewStore(),
      itemTemplate: ({ signer, note }) =>
        html`<span class="signer"><b>${signer}</b><br>${note}</span><button type="button" class="caret-button" aria-label="${t.strMenu}"><i class="caret"></i></button>`,
    });
    this.signatureMenu = new Menu({
      items: [
        { caption: t.strShow, value: show },
        { caption: t.strChange, value: change },
        { caption: t.strRemove, value: remove },
      ],
    });
    this.signatureMenu.on('item:click', (_menu: Menu, { value }: MenuItem) => {
      const { api } = this;
      api?.kwe_gotoSignature?.(this.#chosen);
      if (value === remove) api?.getGraphicController()?.remove();
      this.complete();
      if (value === change && api) askForSignature(api);
    });
    this.viewRequestedList.on('item:click', (picker: ListView, view: unknown, record: ItemRecord, event: Event) =>
      this.onSelectSignature(picker, view, record, event),
    );
  }

  /** A press on the arrow opens the menu of a line, or closes it; one beside it shows the line in the document. */
  onSelectSignature(_picker: ListView, _view: unknown, record: ItemRecord | undefined, event: Event): void {
    if (!record) return;
    this.#chosen = String(record.get('guid'));
    const caret = event.target instanceof Element ? event.target.closest('.caret-button') : null;
    if (!caret) {
      this.api?.kwe_gotoSignature?.(this.#chosen);
      this.complete();
      return;
    }
    event.preventDefault();
    event.stopPropagation();
    this.showSignatureMenu(caret);
  }

  private showSignatureMenu(caret: Element): void {
    const { signatureMenu: menu } = this;
    if (menu.isVisible()) {
      menu.hide();
      return;
    }
    for (const item of [change, remove]) menu.items[item]?.setDisabled(this._state.DisabledControls);
    const { left, bottom } = caret.getBoundingClientRect();
    menu.showAt(left, bottom);
  }

  protected showProps(): void {
    const lines = this.api?.kwe_getRequestSignatures?.() ?? [];
    const records = lines.map(({ id, signer, signer2, email }) => ({
      guid: id,
      signer: signer || t.strSigner,
      note: [signer2, email].filter(Boolean).join(', '),
    }));
    const { store } = this.viewRequestedList;
    const told = (list: readonly object[]): string =>
      JSON.stringify((list as typeof records).map(({ guid, signer, note }) => [guid, signer, note]));
    // A list that did not change keeps its place, and an open menu.
    if (told(store.toJSON()) !== told(records)) store.reset(records);
  }
}
