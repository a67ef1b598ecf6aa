/*
 * Fills a settings panel with three lists of signature lines: those requested, those found valid
 * and the rest. The engine's signature callback runs showProps, which reads both kinds of
 * signature from the api and hands them to fill, and fill rewrites a list only when its visible
 * text differs. Presses on a line run the other way: they store its guid in #chosen, and then
 * either go to the line at once or open the one shared menu, whose handler acts on #chosen. The
 * lists and the menu exist only after createDelayedControls has run, so nothing may use them
 * earlier.
 */
import { ListView } from '../../../../common/main/lib/component/lists/ListView.ts';
import { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import type { MenuItem } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import { DataViewStore, type ItemRecord } from '../../../../common/main/lib/component/stores.ts';
import { html, type Markup } from '../../../../common/main/lib/core/markup.ts';
import { Locale, texts } from '../../../../common/main/lib/util/Locale.ts';
import { dateToString } from '../../../../common/main/lib/util/readDate.ts';
import { type PanelApi, PanelBase } from '../../../../common/main/lib/view/settings/PanelBase.ts';
import { paneTexts } from '../../../../common/main/lib/view/settings/texts.ts';
import { askForSignature } from '../../../../common/main/lib/view/signatures/askForSignature.ts';
import { signDocument } from '../../../../common/main/lib/view/signatures/signDocument.ts';

const t = texts('DE.Views.SignatureSettings', {
  strRequested: 'Requested signatures',
  strValid: 'Valid signatures',
  strInvalid: 'Other signatures',
  txtNotChecked: 'not checked',
  txtNotValid: 'not valid',
  strSigner: 'Name not given',
  strMenu: 'What can be done',
  strSign: 'Sign here…',
  strShow: 'Show in the document',
  strChange: 'Change…',
  strRemove: 'Remove the line',
});

/**
 * These numbers are both the values of the menu items and their positions in signatureMenu.items.
 * The items must therefore be declared in this same order, or showSignatureMenu would hide and
 * disable the wrong ones.
 */
const [sign, show, change, remove] = [0, 1, 2, 3];

/** The line in the document, who signs there, and what else is known. */
type Signature = readonly [
  guid: string | undefined,
  signer: string | undefined,
  notes: readonly (string | undefined)[],
];

/** Lists who is asked to sign the document, and who has signed it. */
export class SignatureSettings extends PanelBase<PanelApi, object> {
  viewRequestedList!: ListView;
  viewValidList!: ListView;
  viewInvalidList!: ListView;
  signatureMenu!: Menu;
  /**
   * The guid of the line last pressed or right-clicked. Both ways of opening the menu set it
   * first, because the menu's own click handler is not told which line it was opened for.
   */
  #chosen = '';

  constructor() {
    super('SignatureSettings', paneTexts.textSignatures);
  }

  override setApi(api: PanelApi): this {
    // Who signs changes neither the document nor what is selected.
    api.kwe_registerCallback('kwe_onUpdateSignatures', () => {
      // showProps reads lists that createDelayedControls assigns, so the refresh is left out while
      // _initSettings is still set.
      if (!this._initSettings) this.showProps();
    });
    return super.setApi(api);
  }

  protected form(): Markup {
    return html`<section><h3>${t.strRequested}</h3><div class="requested"></div></section>
      <section><h3>${t.strValid}</h3><div class="valid"></div></section>
      <section><h3>${t.strInvalid}</h3><div class="invalid"></div></section>`;
  }

  protected createDelayedControls(): void {
    // Builds one list in the named place of the form. Without tools a line has no caret button, so
    // a press on it can only lead to the signature in the document.
    const list = (place: string, ariaLabel: string, tools?: Markup): ListView => {
      const made = new ListView({
        el: this.place(place),
        ariaLabel,
        cls: 'signatures',
        store: new DataViewStore(),
        itemTemplate: ({ signer, note }) => html`<span class="signer"><b>${signer}</b><br>${note}</span>${tools}`,
      });
      made.on('item:click', (picker: ListView, view: unknown, record: ItemRecord, event: Event) =>
        this.onSelectSignature(picker, view, record, event),
      );
      return made;
    };
    const caret = html`<button type="button" class="caret-button" aria-label="${t.strMenu}"><i class="caret"></i></button>`;
    this.viewRequestedList = list('requested', t.strRequested, caret);
    this.viewRequestedList.on(
      'item:contextmenu',
      (_picker: ListView, _view: unknown, record: ItemRecord, event: MouseEvent) =>
        this.onItemContextMenu(record, event),
    );
    // What is signed stays as it is.
    this.viewValidList = list('valid', t.strValid);
    this.viewInvalidList = list('invalid', t.strInvalid);
    this.signatureMenu = new Menu({
      items: [
        { caption: t.strSign, value: sign },
        { caption: t.strShow, value: show },
        { caption: t.strChange, value: change },
        { caption: t.strRemove, value: remove },
      ],
    });
    // Each choice first goes to the chosen line. For "show" that is the whole job. For "remove"
    // the order matters: remove() is given no guid, so it depends on where the call before it has
    // led.
    this.signatureMenu.on('item:click', (_menu: Menu, { value }: MenuItem) => {
      const { api } = this;
      api?.kwe_gotoSignature?.(this.#chosen);
      if (value === remove) api?.getGraphicController()?.remove();
      // The panel finishes its own edit before a dialog for changing or signing is started.
      this.complete();
      if (value === change && api) askForSignature(api);
      if (value === sign && api) void signDocument(api);
    });
  }

  /** A press on the arrow opens the menu of a line, or closes it; one beside it shows the line in the document. */
  onSelectSignature(_picker: ListView, _view: unknown, record: ItemRecord | undefined, event: Event): void {
    if (!record) return;
    this.#chosen = String(record.get('guid'));
    // The press may land on the icon inside the button, so the caret is looked for from the target
    // upwards.
    const caret = event.target instanceof Element ? event.target.closest('.caret-button') : null;
    if (!caret) {
      this.api?.kwe_gotoSignature?.(this.#chosen);
      this.complete();
      return;
    }
    // A press on the caret ends here, so listeners further up the page don't also act on it.
    event.preventDefault();
    event.stopPropagation();
    const { left, bottom } = caret.getBoundingClientRect();
    if (this.signatureMenu.isVisible()) this.signatureMenu.hide();
    else this.showSignatureMenu(left, bottom);
  }

  /**
   * Unlike a press on the caret, a right click doesn't toggle: it puts the menu at the pointer, in
   * place of the browser's own.
   */
  private onItemContextMenu(record: ItemRecord, event: MouseEvent): void {
    event.preventDefault();
    this.#chosen = String(record.get('guid'));
    this.showSignatureMenu(event.clientX, event.clientY);
  }

  /**
   * Brings the items up to date each time before the menu is shown. Signing is offered only if the
   * api says it is possible, and not at all without an api. "Show" is never disabled, since it
   * only moves to the line.
   */
  private showSignatureMenu(x: number, y: number): void {
    const { signatureMenu: menu } = this;
    menu.items[sign]?.setVisible(this.api?.kwe_canSign() ?? false);
    for (const item of [sign, change, remove]) menu.items[item]?.setDisabled(this._state.DisabledControls);
    menu.showAt(x, y);
  }

  /**
   * Reads everything afresh from the api. With no api both sources count as empty, and fill then
   * hides all three sections.
   */
  protected showProps(): void {
    const { api } = this;
    const lines = api?.kwe_getRequestSignatures?.() ?? [];
    this.fill(
      this.viewRequestedList,
      lines.map(({ id, signer, signer2, email }) => [id, signer, [signer2, email]]),
    );
    const signatures = api?.kwe_getSignatures() ?? [];
    // A result of 0 puts a signature in the valid list, and any other number in the other one. So
    // 0 is listed without a remark, -1 is listed below as "not checked", and 1 is listed below as
    // "not valid".
    const fill = (list: ListView, isValid: boolean): void =>
      this.fill(
        list,
        signatures
          .filter((signature) => (signature.kwe_getValid() === 0) === isValid)
          .map((signature) => {
            const trouble = signature.kwe_getValid() < 0 ? t.txtNotChecked : t.txtNotValid;
            const day = dateToString(signature.kwe_getDate(), Locale.getCurrentLanguage());
            const note = [day, isValid ? '' : trouble, signature.kwe_getPurpose()];
            return [signature.kwe_getGuid(), signature.kwe_getSigner(), note];
          }),
      );
    fill(this.viewValidList, true);
    fill(this.viewInvalidList, false);
  }

  private fill(list: ListView, signatures: readonly Signature[]): void {
    const records = signatures.map(([guid, signer, notes]) => ({
      guid,
      signer: signer || t.strSigner,
      note: notes.filter(Boolean).join(', '),
    }));
    // Only these three fields are compared, in a fixed order, so whatever else the store's objects
    // carry doesn't count as a change.
    const told = (shown: readonly object[]): string =>
      JSON.stringify((shown as typeof records).map(({ guid, signer, note }) => [guid, signer, note]));
    // The heading disappears along with an empty list, which relies on form() wrapping each list
    // in its own section.
    list.el.closest('section')!.hidden = records.length === 0;
    // A list that did not change keeps its place, and an open menu.
    if (told(list.store.toJSON()) !== told(records)) list.store.reset(records);
  }
}
