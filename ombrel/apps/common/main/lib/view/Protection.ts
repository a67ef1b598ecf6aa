/*
 * Builds the buttons for passwords and signatures and turns clicks on them into events for a
 * controller. The constructor makes the buttons that the mode allows, and `getPanel` gives them
 * slots in which they render once seen. Hints, menus and listeners follow after "app:ready", with
 * the menus first because the listeners attach to them. From then on `SetDisabled` and
 * `onDocumentPassword` keep the buttons up to date, sharing `_state` so that neither undoes what
 * the other has locked.
 */
import { BaseView } from '../component/BaseView.ts';
import { Button, type ButtonOptions } from '../component/Button.ts';
import { Menu } from '../component/menus/Menu.ts';
import type { MenuItem } from '../component/menus/MenuItem.ts';
import { buildWhenSeen, markUnseen } from '../component/unseenParts.ts';
import { LayoutManager } from '../controller/LayoutManager.ts';
import { localStorage } from '../core/localStorage.ts';
import { element, html } from '../core/markup.ts';
import { NotificationCenter } from '../core/NotificationCenter.ts';
import { Common } from '../core/namespaces.ts';
import { texts } from '../util/Locale.ts';

declare module '../core/namespaces.ts' {
  interface CommonViews {
    Protection: typeof Protection;
  }
}

const t = texts('Common.Views.Protection', {
  textTab: 'Protection',
  txtEncrypt: 'Encrypt',
  txtSignature: 'Signature',
  hintAddPwd: 'Encrypt with a password',
  hintPwd: 'Change or remove the password',
  hintDelPwd: 'Remove the password',
  hintSignature: 'Sign the document, or ask for signatures',
  txtChangePwd: 'Change the password',
  txtDeletePwd: 'Remove the password',
  txtInvisibleSignature: 'Sign the document',
  txtSignatureLine: 'Add a line for a signature',
  capSignatureLine: 'Signature line',
});

/**
 * What the editor offers. `hasSignatureLines` counts only without `isSignatureSupport`. Without
 * `canProtect` the buttons are made, but get no menus and no place in the panel.
 */
export interface ProtectionMode {
  isPasswordSupport?: boolean;
  isSignatureSupport?: boolean;
  /** Nobody can sign here, but ask others to. */
  hasSignatureLines?: boolean;
  canProtect?: boolean;
}

/** What nobody may do with the document, although it is open for editing. */
export interface DocumentProtection {
  isReadOnly?: boolean;
  isFormsOnly?: boolean;
  isCommentsOnly?: boolean;
}

const hint = { dataHint: '1', dataHintDirection: 'bottom', dataHintOffset: 'small' } as const;

/** The tab that protects the document: "protect:password" (control, "add" or "delete") and "protect:signature" (kind). */
export class Protection extends BaseView {
  readonly appConfig: ProtectionMode;
  readonly appPrefix: string;
  btnAddPwd: Button | undefined;
  btnPwd: Button | undefined;
  btnSignature: Button | undefined;
  btnProtectForm: Button | undefined;
  /**
   * Buttons are listed by what they do. `setEvents` goes through the lists once, so a button has
   * to be in its list before that to answer clicks.
   */
  readonly btnsAddPwd: Button[] = [];
  readonly btnsDelPwd: Button[] = [];
  readonly btnsChangePwd: Button[] = [];
  readonly btnsInvisibleSignature: Button[] = [];
  /**
   * `docProtection` is only read in this class, by `lockSignatureLine`; the other fields are
   * written by `SetDisabled` and `onDocumentPassword`.
   */
  readonly _state = {
    disabled: false,
    hasPassword: false,
    disabledPassword: false,
    invisibleSignDisabled: false,
    docProtection: undefined as DocumentProtection | undefined,
  };
  _isSetEvents = false;

  constructor({ mode }: { mode: ProtectionMode }) {
    super({ alias: 'Common.Views.Protection' });
    this.appConfig = mode;
    // The first part of a list separated by commas: "pe-,other" gives "pe-". Without a filter it
    // is empty, and the signature button gets a menu.
    this.appPrefix = localStorage.getKeysFilter()?.split(',')[0] ?? '';
    const large = (icon: string, caption: string, options: ButtonOptions = {}): Button =>
      new Button({
        cls: 'btn-toolbar x-huge icon-top',
        iconCls: `toolbar__icon ${icon}`,
        caption,
        ...hint,
        ...options,
      });
    if (mode.isPasswordSupport) {
      this.btnAddPwd = large('btn-ic-protect', t.txtEncrypt);
      this.btnsAddPwd.push(this.btnAddPwd);
      // Takes the place of `btnAddPwd` once the document has a password, hence the same caption
      // and the hidden start; `onDocumentPassword` swaps the two.
      this.btnPwd = large('btn-ic-protect', t.txtEncrypt, {
        split: true,
        enableToggle: true,
        menu: true,
        visible: false,
      });
    }
    if (mode.isSignatureSupport) {
      // Without a menu the button itself signs, so it joins the buttons for that and gets their
      // click and their disabled state.
      const hasMenu = this.appPrefix !== 'pe-';
      this.btnSignature = large('btn-ic-signature', t.txtSignature, { menu: hasMenu });
      if (!hasMenu) this.btnsInvisibleSignature.push(this.btnSignature);
    } else if (mode.hasSignatureLines) this.btnSignature = large('btn-ic-signature', t.capSignatureLine);
    NotificationCenter.on('app:ready', () => this.onAppReady(mode));
  }

  /** What the ribbon calls the tab. */
  static get tab() {
    return { action: 'protect', caption: t.textTab, layoutname: 'toolbar-protect', dataHintTitle: 'T' };
  }

  /** The page takes a breath first. */
  onAppReady(config: ProtectionMode): void {
    setTimeout(() => {
      if (config.canProtect) {
        this.btnAddPwd?.updateHint(t.hintAddPwd);
        this.btnPwd?.updateHint([t.hintDelPwd, t.hintPwd]);
        // Until now `menu` was only the flag `true`. `setEvents` listens to real `Menu` objects
        // alone, so this has to come before it.
        this.btnPwd?.setMenu(
          new Menu({
            items: [
              { caption: t.txtChangePwd, value: 'add' },
              { caption: t.txtDeletePwd, value: 'delete' },
            ],
          }),
        );
        this.setSignatureMenu();
        NotificationCenter.trigger('tab:visible', 'protect', LayoutManager.isElementVisible('toolbar-protect'));
      }
      // The separator belongs to the form button and would stand alone without it.
      if (!this.btnProtectForm) this.find('.separator.protect-form')?.style.setProperty('display', 'none');
      this.setEvents();
    });
  }

  private setSignatureMenu(): void {
    const { btnSignature: button } = this;
    const alone = this.appConfig.isSignatureSupport ? t.txtInvisibleSignature : t.txtSignatureLine;
    button?.updateHint(button.menu ? t.hintSignature : alone);
    if (!button?.menu) return;
    // The order matters: `lockSignatureLine` finds the signature line as the second item.
    const items = [
      { caption: t.txtInvisibleSignature, value: 'invisible' },
      { caption: t.txtSignatureLine, value: 'visible', disabled: this._state.disabled },
    ];
    button.setMenu(new Menu({ items }));
  }

  private setEvents(): void {
    // A second round of listeners would fire each event twice for one click.
    if (this._isSetEvents) return;
    const ask = (control: object, action: unknown): void => this.fireEvent('protect:password', [control, action]);
    for (const button of [...this.btnsAddPwd, ...this.btnsChangePwd]) button.on('click', () => ask(button, 'add'));
    for (const button of this.btnsDelPwd) button.on('click', () => ask(button, 'delete'));
    const { btnPwd, btnSignature } = this;
    // Asks for removal only if the button is not pressed when the click arrives.
    // `onDocumentPassword` sets the pressed state again to match whether there is a password.
    btnPwd?.on('click', () => !btnPwd.pressed && ask(btnPwd, 'delete'));
    if (btnPwd?.menu instanceof Menu)
      btnPwd.menu.on('item:click', (menu: Menu, { value }: MenuItem) => ask(menu, value));
    if (btnSignature?.menu instanceof Menu) {
      btnSignature.menu.on('item:click', (_menu: Menu, { value }: MenuItem) =>
        this.fireEvent('protect:signature', [value, false]),
      );
      // `docProtection` may have changed since the last time, so the lock is worked out whenever
      // the menu opens.
      btnSignature.menu.on('show:after', () => this.lockSignatureLine());
    }
    // Where only lines are offered, the button has no menu and asks for a line directly.
    if (!this.appConfig.isSignatureSupport)
      btnSignature?.on('click', () => this.fireEvent('protect:signature', ['visible', false]));
    for (const button of this.btnsInvisibleSignature)
      button.on('click', () => this.fireEvent('protect:signature', ['invisible']));
    this._isSetEvents = true;
  }

  /**
   * Any one of the three restrictions, or a disabled tab, locks the signature line. With a menu
   * that is one item, and signing stays possible; where only lines are offered it is the whole
   * button. A button that signs directly is left alone.
   */
  private lockSignatureLine(): void {
    const { docProtection, disabled } = this._state;
    const { isReadOnly, isFormsOnly, isCommentsOnly } = docProtection ?? {};
    const { menu } = this.btnSignature ?? {};
    const isLocked = disabled || Boolean(isReadOnly || isFormsOnly || isCommentsOnly);
    if (menu instanceof Menu) menu.items[1]?.setDisabled(isLocked);
    else if (!this.appConfig.isSignatureSupport) this.btnSignature?.setDisabled(isLocked);
  }

  getPanel(): HTMLElement {
    this.setElement(
      element(html`<section id="protection-panel" class="panel" data-tab="protect" role="tabpanel" aria-labelledby="protect">
        <div class="group"><div class="elset">
          <span class="btn-slot text x-huge slot-btn-add-password"></span>
          <span class="btn-slot text x-huge slot-btn-change-password"></span>
          <span class="btn-slot text x-huge slot-btn-signature"></span>
        </div></div>
        <div class="separator long protect-form"></div>
        <div class="group"><div class="elset"><span class="btn-slot text x-huge slot-btn-protect-form"></span></div></div>
      </section>`),
    );
    // Each key has to match the end of a `slot-btn-` class in the markup above, as the lookup
    // below takes the slot for granted. A button that was not made leaves its slot empty.
    const slots = {
      'add-password': this.btnAddPwd,
      'change-password': this.btnPwd,
      signature: this.btnSignature,
      'protect-form': this.btnProtectForm,
    };
    // It is added just as the document is shown, which need not wait for it.
    markUnseen(this.el);
    if (this.appConfig.canProtect)
      for (const [name, button] of Object.entries(slots)) {
        const place = this.find(`.slot-btn-${name}`)!;
        buildWhenSeen(place, () => button?.render(place));
      }
    return this.el;
  }

  private get passwordButtons(): Button[] {
    const { btnPwd } = this;
    return [...this.btnsAddPwd, ...this.btnsDelPwd, ...this.btnsChangePwd, ...(btnPwd ? [btnPwd] : [])];
  }

  /**
   * With `canProtect`, a disabled tab still lets people sign: `SetDisabled(true, true)` locks the
   * passwords and the signature line, `SetDisabled(true)` locks signing as well.
   */
  SetDisabled(state: boolean, canProtect = false): void {
    const isSigningOff = state && !canProtect;
    Object.assign(this._state, { disabled: state, invisibleSignDisabled: isSigningOff });
    for (const button of this.btnsInvisibleSignature) button.setDisabled(isSigningOff);
    if (this.btnSignature?.menu) {
      this.lockSignatureLine();
      this.btnSignature.setDisabled(isSigningOff);
    } else this.lockSignatureLine();
    // A tab that is enabled again does not free the password buttons while `disabledPassword`
    // holds.
    for (const button of this.passwordButtons) button.setDisabled(state || this._state.disabledPassword);
  }

  /**
   * Shows either the buttons that add a password or those that change and remove it. They stay
   * locked while the whole tab is disabled, whatever is passed here.
   */
  onDocumentPassword(hasPassword: boolean, disabledPassword = false): void {
    Object.assign(this._state, { hasPassword, disabledPassword });
    for (const button of this.passwordButtons) button.setDisabled(disabledPassword || this._state.disabled);
    for (const button of this.btnsAddPwd) button.setVisible(!hasPassword);
    for (const button of [...this.btnsDelPwd, ...this.btnsChangePwd]) button.setVisible(hasPassword);
    this.btnPwd?.setVisible(hasPassword);
    this.btnPwd?.toggle(hasPassword, true);
  }
}
Common.Views.Protection = Protection;
