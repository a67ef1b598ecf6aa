import type { BaseView } from '../../lib/component/BaseView.ts';
import { Button, type ButtonOptions } from '../../lib/component/Button.ts';
import { ButtonColored } from '../../lib/component/ButtonColored.ts';
import { ComboBox } from '../../lib/component/fields/ComboBox.ts';
import { ComboBoxFonts } from '../../lib/component/fields/ComboBoxFonts.ts';
import { Mixtbar, type MixtbarOptions, type RibbonTab } from '../../lib/component/Mixtbar.ts';
import { Menu } from '../../lib/component/menus/Menu.ts';
import type { MenuItem } from '../../lib/component/menus/MenuItem.ts';
import { LayoutManager } from '../../lib/controller/LayoutManager.ts';
import type { ShortcutHint } from '../../lib/controller/Shortcuts.ts';
import { holdsKeyboard, listen } from '../../lib/core/dom.ts';
import { NotificationCenter } from '../../lib/core/NotificationCenter.ts';
import { type Lockable, lockControls } from '../../lib/util/lockControls.ts';
import { setup } from '../setup.ts';
import { fontSizes } from './toolbar/homeControls.ts';
import { toolbarTexts as t } from './toolbar/texts.ts';
import { phoneWidth } from './Viewport.ts';

/** The actions of the keyboard that buttons do as well. */
const buttonActions: Readonly<Record<string, string>> = {
  cut: 'Cut',
  copy: 'Copy',
  paste: 'Paste',
  copystyle: 'CopyFormat',
  clearstyle: 'ResetChar',
  incfont: 'IncreaseFontSize',
  decfont: 'DecreaseFontSize',
  bold: 'Bold',
  italic: 'Italic',
  underline: 'Underline',
  strikeout: 'Strikeout',
  superscript: 'Superscript',
  subscript: 'Subscript',
  decoffset: 'UnIndent',
  incoffset: 'Indent',
  alignleft: 'LeftPara',
  aligncenter: 'CenterPara',
  alignright: 'RightPara',
  alignjust: 'JustifyPara',
  marks: 'ShowParagraphMarks',
  find: 'OpenFindDialog',
  replace: 'OpenFindAndReplaceMenu',
  pagebreak: 'InsertPageBreak',
  columnbreak: 'InsertColumnBreak',
  addcomment: 'InsertComment',
  link: 'InsertHyperlink',
  celllink: 'InsertHyperlink',
  equation: 'InsertEquation',
  zoomin: 'ZoomIn',
  zoomout: 'ZoomOut',
  addslide: 'NewSlide',
  showstart: 'StartSlideShow',
  showcurrent: 'StartSlideShowHere',
  filter: 'ToggleFilter',
  newtable: 'InsertTable',
};

const isFinger = (): boolean => matchMedia('(pointer: coarse)').matches;

/**
 * What the ribbons of the editors share: controls that stand in the slots of their panels. On a phone a ribbon is one row
 * that a finger moves, and a button leads to its tabs.
 */
export abstract class RibbonBar extends Mixtbar {
  readonly btnTabs: Button;

  constructor(options: MixtbarOptions = {}) {
    super(options);
    const tabs = this.tabs.filter((tab) => tab !== undefined);
    this.btnTabs = new Button({
      cls: 'btn-toolbar btn-tabs',
      caption: t.textTabHome,
      hint: t.tipTabs,
      menu: new Menu({
        menuAlign: 'bl-tl',
        items: tabs.map(({ action, caption }) => ({
          caption,
          value: action,
          checkable: action !== 'file',
          toggleGroup: 'tabs',
        })),
      }),
    });
  }

  protected readonly field = {
    lock: ['viewMode', 'docLockView', 'noText'],
    dataHint: '1',
    dataHintDirection: 'top',
  } as const;

  hasSlot(name: string): boolean {
    return this.$bar.querySelector(`[data-slot="${name}"]`) !== null;
  }

  /** The place of a control in the panels. Nobody would miss one that was forgotten there: tests fail on the message. */
  slot(name: string): HTMLElement {
    const slot = this.$bar.querySelector<HTMLElement>(`[data-slot="${name}"]`);
    if (!slot && !setup.leftOut?.includes(name)) console.error(`The ribbon has no place for "${name}".`);
    return slot ?? document.createElement('span');
  }

  protected menuButton(name: string, icon: string, hint: string, options: ButtonOptions): Button {
    const look = { cls: 'btn-toolbar', iconCls: `toolbar__icon ${icon}`, hint, ...this.field };
    return this.slotButton(name, { ...look, ...options });
  }

  /** A button in its slot. Plug-ins add to its menu by the name of that. */
  protected slotButton(name: string, options: ButtonOptions): Button {
    const button = new Button({ ...options, action: name, parentEl: this.slot(name) });
    LayoutManager.registerButtons([button]);
    return button;
  }

  /** Adds a control to a slot of the panels that no other fills. */
  addButton(name: string, icon: string, hint: string, options: ButtonOptions): Button {
    const button = this.menuButton(name, icon, hint, options);
    this.added.set(name, button);
    return button;
  }
  protected readonly added = new Map<string, Button>();

  /** The same for a button with a colour. */
  addColorButton(...options: Parameters<RibbonBar['colorButton']>): ButtonColored {
    const button = this.colorButton(...options);
    this.added.set(options[0], button);
    return button;
  }

  protected colorButton(
    name: string,
    icon: string,
    hint: string,
    color: string,
    options: ConstructorParameters<typeof ButtonColored>[0],
  ): ButtonColored {
    return new ButtonColored({
      cls: 'btn-toolbar',
      iconCls: `toolbar__icon ${icon}`,
      hint,
      color,
      split: true,
      parentEl: this.slot(name),
      ...this.field,
      ...options,
    });
  }

  protected fontNameField(): ComboBoxFonts {
    const options = { editable: !isFinger(), hint: t.tipFontName, ...this.field };
    return new ComboBoxFonts({ el: this.slot('fontname'), ...options });
  }

  protected fontSizeField(): ComboBox {
    return new ComboBox({
      el: this.slot('fontsize'),
      editable: !isFinger(),
      hint: t.tipFontSize,
      data: fontSizes.map((value) => ({ value, displayValue: String(value) })),
      ...this.field,
    });
  }

  override afterRender(): void {
    super.afterRender();
    this.$bar.addEventListener('mousedown', (event) => {
      if (holdsKeyboard() && !(event.target as Element).closest('input')) event.preventDefault();
    });
    // Escape closes a menu, whose button then has the focus: what is typed next belongs into the document.
    this.$bar.addEventListener('keyup', ({ key, target }) => {
      const isToggle = (target as Element).matches('[data-toggle="dropdown"]');
      if (key === 'Escape' && isToggle && !this.$bar.querySelector('.open')) this.complete();
    });
    this.$bar.querySelector('.box-controls')!.prepend(this.btnTabs.render(this.$bar).cmpEl);
    this.$bar.querySelector('#file')?.addEventListener('click', () => this.fireEvent('file:open'));
    // Any tab leads back from the file menu, also the one that is open below it.
    listen(this.$bar, 'click', '.ribtab:not(.x-lone)', () => this.fireEvent('file:leave'));
    const menu = this.btnTabs.menu as Menu;
    menu.on('show:before', () => {
      for (const item of menu.items) item.setVisible(this.isTabOffered(String(item.value)));
    });
    menu.on('item:click', (_menu: Menu, item: MenuItem) => {
      if (item.value === 'file') this.fireEvent('file:open');
      else this.setTab(String(item.value));
    });
    this.setTab('home');
  }

  override addTab(tab: RibbonTab, panel?: HTMLElement | null, after?: number): void {
    super.addTab(tab, panel, after);
    const { action: value, caption } = tab;
    (this.btnTabs.menu as Menu).addItem({ caption, value, checkable: true, toggleGroup: 'tabs' });
  }

  /** Puts a button at the end of a phone's row, where the thumb is: it stays there while the row moves. */
  addPhoneButton(button: Button): void {
    this.$bar.querySelector('.box-controls')!.append(button.render(this.$bar).cmpEl);
  }

  /** In one row nothing hides behind a button: the row itself moves. */
  override processPanelVisible(panel?: HTMLElement): void {
    if (!phoneWidth.matches) super.processPanelVisible(panel);
    else for (const { dataset } of this.$panels) this.moveAllFromMoreButton(dataset['tab']!);
  }

  override setTab(name?: string): void {
    super.setTab(name);
    const menu = this.btnTabs?.menu;
    const item = menu instanceof Menu && menu.items.find(({ value }) => value === this.lastPanel);
    if (!item) return;
    this.btnTabs.setCaption(String(item.caption));
    item.setChecked(true, true);
  }

  /** All controls that change the document. */
  abstract get controls(): Lockable[];

  /** The plain buttons, by the names of their slots. */
  protected abstract get plainButtons(): Iterable<readonly [name: string, button: Button]>;

  /** The buttons of actions that have shortcuts, which their hints name. */
  get shortcutHints(): Record<string, ShortcutHint> {
    const hints: Record<string, ShortcutHint> = {};
    for (const [name, btn] of this.plainButtons) {
      const action = buttonActions[name];
      if (action && typeof btn.hint === 'string') hints[action] = { btn, label: btn.hint };
    }
    return hints;
  }

  lockToolbar(cause: string, isLocked: boolean): void {
    lockControls(cause, isLocked, {}, this.controls);
  }

  /** An action is over: the keys go back to the document. */
  complete(control?: BaseView): void {
    NotificationCenter.trigger('edit:complete', this, control);
  }
}
