/*
 * Joins two galleries over the same records: a strip in the page and a full list in a menu behind
 * a button. The list's store holds the real records; the strip's store holds copies that name
 * their original in "source". A click in either gallery ends in "click" with the real record, and
 * fillComboView brings the strip in line with the list. Changes of size arrive through checkSize,
 * which refills the strip, since its width decides how many previews it shows. While the strip has
 * no width, needFillComboView remembers that a fill is due.
 */
import { resolveElement } from '../../core/dom.ts';
import { element, html, type Markup } from '../../core/markup.ts';
import { Tooltip } from '../../core/Tooltip.ts';
import { getId, setHintAttributes } from '../BaseView.ts';
import { Button } from '../Button.ts';
import { Field, type FieldOptions } from '../fields/Field.ts';
import { Menu } from '../menus/Menu.ts';
import { DataViewStore, type ItemAttributes, type ItemRecord } from '../stores.ts';
import { DataViewControl, type DataViewItem } from './DataView.ts';

export interface ComboDataViewOptions extends FieldOptions {
  id?: string;
  cls?: string;
  style?: string;
  /** The size of one preview. */
  itemWidth?: number;
  itemHeight?: number;
  menuMaxHeight?: number;
  minWidth?: number;
  enableKeyEvents?: boolean;
  /** A click selects. Galleries of commands only report it. */
  showLast?: boolean;
  store?: DataViewStore;
  itemTemplate?: (attributes: ItemAttributes) => Markup;
  hint?: string;
  ariaLabel?: string;
  autoWidth?: boolean;
  /** Sizes the list before it opens, in place of the control. */
  beforeOpenHandler?: (combo: ComboDataView, event?: Event) => void;
}

const defaults = {
  itemWidth: 80,
  itemHeight: 40,
  menuMaxHeight: 300,
  minWidth: 0,
  showLast: true,
} satisfies ComboDataViewOptions;

/**
 * Counted on both sides of a preview: one of 80 pixels takes 88.
 */
const itemGap = 4;
const rereadMs = 10;

/** A strip of previews with as many as fit, and a list with all of them: "click" (combo, record). */
export class ComboDataView extends Field<ComboDataViewOptions> {
  static override readonly options: object = defaults;
  /**
   * The options with defaults are typed as present here, while the constructor's argument may lack
   * them.
   */
  declare options: ComboDataViewOptions & Required<Pick<ComboDataViewOptions, keyof typeof defaults>>;

  readonly id: string;
  fieldPicker!: DataViewControl;
  menuPicker!: DataViewControl;
  openButton!: Button;
  autoWidth: boolean;
  /**
   * Set when the list's store gains, loses or replaces records, or when a fill is asked of a strip
   * without width. The next fill that goes through clears it.
   */
  needFillComboView = false;
  minWidth: number;
  /**
   * The size that checkSize answered last; an equal size is not answered again.
   */
  rootWidth = 0;
  rootHeight = 0;
  wrapWidth = 0;
  beforeOpenHandler: ComboDataViewOptions['beforeOpenHandler'];

  constructor(options: ComboDataViewOptions = {}) {
    super(options);
    this.id = options.id ?? getId();
    this.autoWidth = Boolean(options.autoWidth);
    this.minWidth = this.options.minWidth;
    this.beforeOpenHandler = options.beforeOpenHandler;
    // A subclass has to render by itself: its own fields get their values only after this
    // constructor returns.
    if (options.el && new.target === ComboDataView) this.render();
  }

  render(parentEl?: HTMLElement | string): this {
    const parent = resolveElement(parentEl);
    if (parent) this.setElement(parent);
    if (this.rendered) return this;
    const { options } = this;
    this.cmpEl = element(html`<div id="${this.id}" class="combo-dataview ${options.cls}" style="${options.style}">
      <div class="view"></div><div class="button"></div></div>`);
    this.el.replaceChildren(this.cmpEl);
    if (options.hint) new Tooltip(this.cmpEl, { title: options.hint });

    const menu = new Menu({
      menuAlign: 'tl-tl',
      menuAlignEl: this.cmpEl,
      items: [{ template: () => html`<div class="menu-picker"></div>` }],
    });
    this.openButton = new Button({
      parentEl: this.cmpEl.querySelector<HTMLElement>('.button'),
      cls: 'btn-toolbar',
      menu,
      canFocused: true,
      ...(options.ariaLabel && { ariaLabel: options.ariaLabel }),
    });
    setHintAttributes(this.openButton.btnEl, options);
    // The list is built into an element of the menu, so the menu's items must exist before
    // menuPicker looks for it.
    menu.makeItems();
    const ariaLabel = options.ariaLabel || options.hint;
    const gallery = {
      ...(ariaLabel && { ariaLabel }),
      itemTemplate: options.itemTemplate ?? this.previewTemplate,
      showLast: options.showLast,
    };
    this.fieldPicker = new DataViewControl({
      ...gallery,
      el: this.cmpEl.querySelector<HTMLElement>('.view')!,
      allowScrollbar: false,
      enableKeyEvents: false,
    });
    this.menuPicker = new DataViewControl({
      ...gallery,
      el: menu.menuRoot.querySelector<HTMLElement>('.menu-picker')!,
      store: options.store ?? new DataViewStore(),
      parentMenu: menu,
      restoreHeight: options.menuMaxHeight,
      enableKeyEvents: options.enableKeyEvents ?? true,
    });
    this.rendered = true;
    this.bindPickers(menu);
    if (this.disabled) this.setDisabled(true);
    return this;
  }

  /**
   * An arrow function, because the galleries call it without this control as its "this".
   */
  private readonly previewTemplate = ({ imageUrl, tip }: ItemAttributes): Markup => {
    const { itemWidth, itemHeight } = this.options;
    return html`<img src="${imageUrl}" alt="${tip}" width="${itemWidth}" height="${itemHeight}" draggable="false" />`;
  };

  private bindPickers(menu: Menu): void {
    menu.on('show:before', (_menu: Menu, event?: Event) => this.onBeforeShowMenu(event));
    this.menuPicker.on('item:click', (_view: DataViewControl, _item: DataViewItem, record: ItemRecord) => {
      // The list has selected the record itself by now; only the strip has to follow.
      if (this.options.showLast) this.fillComboView(record, true);
      this.trigger('click', this, record);
    });
    this.fieldPicker.on(
      'item:click',
      (_view: DataViewControl, _item: DataViewItem, record: ItemRecord, event: Event) => {
        if (this.options.showLast && this.capacity === 1) {
          // With room for the current one alone, the strip is a field that names it: a press asks for the others.
          event.stopPropagation();
          // The press has selected the strip's copy. This puts back the selection of the list,
          // which alone says what is chosen.
          this.refill(false);
          this.openButton.cmpEl.querySelector<HTMLElement>('button')!.click();
          return;
        }
        // Leads from the copy back to the real record, which is what listeners get. A copy whose
        // original has left the list is ignored.
        const shown = this.menuPicker.store.get(String(record.get('source')));
        if (!shown) return;
        if (this.options.showLast) this.menuPicker.selectRecord(shown, true);
        this.trigger('click', this, shown);
      },
    );
    // Only marks the strip, so that many changes in a row cost one fill, made by a later checkSize
    // or when the control is enabled.
    this.listenTo(this.menuPicker.store, 'reset add remove', () => (this.needFillComboView = true));
    // An observer also reports the size it starts with, which brings about the first fill.
    new ResizeObserver(() => this.checkSize()).observe(this.cmpEl);
  }

  /** How many previews the strip has room for. */
  private get capacity(): number {
    const { clientWidth } = this.cmpEl.querySelector<HTMLElement>('.view')!;
    // The last preview can do without one gap, hence the gap added to the width. With the default
    // size, 300 pixels give 304 / 88, so 3 previews. The result is at least 1, even for a strip
    // without width.
    return Math.max(1, Math.floor((clientWidth + itemGap) / (this.options.itemWidth + 2 * itemGap)));
  }

  /**
   * Fills the strip with a record and its neighbours, and answers what it shows. A strip that shows the record already
   * stays as it is, unless it is to be filled anew.
   */
  fillComboView(record: ItemRecord | undefined, isSelected = false, isForced = false): ItemRecord[] | undefined {
    if (!this.rendered || !record) return undefined;
    // A hidden strip can't tell its capacity, so the fill waits until it is seen.
    if (!this.cmpEl.offsetWidth) {
      this.needFillComboView = true;
      return undefined;
    }
    this.needFillComboView = false;
    const { models } = this.menuPicker.store;
    const { store } = this.fieldPicker;
    const { capacity } = this;
    const sources = store.models.map((shown) => shown.get('source'));
    if (isForced || !sources.includes(record.get('id')) || sources.length !== Math.min(capacity, models.length)) {
      // The record comes first unless too few follow it to fill the strip. Of 10 records with room
      // for 4, index 2 shows 2 to 5, while index 8 starts at 6 and shows 6 to 9. With fewer
      // records than room the start is 0.
      const from = Math.max(0, Math.min(models.indexOf(record), models.length - capacity));
      const shown = models.slice(from, from + capacity);
      // Copies: one record can't have two elements of its id.
      store.reset(
        shown.map((model) => ({ ...model.attributes, id: getId(), source: model.get('id'), selected: false })),
      );
    }
    const copy = isSelected ? store.findWhere({ source: record.get('id') }) : undefined;
    // Without a copy this clears the strip's selection. It is done silently, as filling is no
    // choice of the user.
    this.fieldPicker.selectRecord(copy, true);
    // Answers the list's records, not the copies.
    return store.models.flatMap((shown) => this.menuPicker.store.get(String(shown.get('source'))) ?? []);
  }

  /**
   * Shows the selected record, or else the first one without marking it as selected.
   */
  private refill(isForced: boolean): void {
    const selected = this.menuPicker.getSelectedRec();
    this.fillComboView(selected ?? this.menuPicker.store.at(0), Boolean(selected), isForced);
  }

  clearComboView(): void {
    this.fieldPicker.store.reset();
  }

  checkSize(): void {
    const { cmpEl } = this;
    if (!cmpEl || !this.isVisible()) return;
    if (this.autoWidth && this.menuPicker.store.length > 0) {
      const width = this.el.clientWidth;
      // The width must be set before the refill, which reads from it how many previews fit.
      if (width !== this.wrapWidth || this.needFillComboView) {
        this.wrapWidth = this.autoChangeWidth() || width;
        this.refill(true);
      }
    }
    // Something else was chosen while nobody saw the strip.
    if (this.needFillComboView) this.refill(false);
    const { offsetWidth: width, offsetHeight: height } = cmpEl;
    // Sizes under the minimum and sizes already answered end here, so that the work of onResize
    // isn't repeated.
    if (width < this.minWidth || (width === this.rootWidth && height === this.rootHeight)) return;
    this.rootWidth = width;
    this.rootHeight = height;
    this.onResize();
    // onResize may itself alter the layout; the width read afterwards is what the next check
    // compares with.
    setTimeout(() => (this.rootWidth = cmpEl.offsetWidth), rereadMs);
  }

  onResize(): void {
    this.openButton.cmpEl.querySelector<HTMLElement>('button')!.style.height = `${this.cmpEl.clientHeight}px`;
    (this.openButton.menu as Menu).hide();
    this.refill(true);
    this.menuPicker.onResize();
    if (!this.isSuspendEvents) this.trigger('resize', this);
  }

  /** The width that all previews need, within what the wrapper has. */
  checkAutoWidth(width: number): number {
    // Five previews of 80 with a button of 20 need 440 + 20 + 8 = 468 pixels; a wrapper of 400
    // limits that to 400.
    const all = this.menuPicker.dataViewItems.length * (this.options.itemWidth + 2 * itemGap);
    return Math.min(width, all + this.openButton.cmpEl.offsetWidth + 2 * itemGap);
  }

  autoChangeWidth(): number | undefined {
    if (this.menuPicker.dataViewItems.length === 0) return undefined;
    const width = this.checkAutoWidth(this.el.parentElement?.clientWidth ?? this.el.clientWidth);
    // A width of 0 is not written, as it would leave the control collapsed.
    if (width) this.cmpEl.style.width = `${width}px`;
    return width;
  }

  onBeforeShowMenu(event?: Event): void {
    if (this.beforeOpenHandler) {
      this.beforeOpenHandler(this, event);
    } else {
      const list = (this.openButton.menu as Menu).menuRoot;
      // The list opens over the strip from the same corner, so it takes at least the strip's size
      // to cover it.
      list.style.width = `${this.cmpEl.offsetWidth}px`;
      list.style.minHeight = `${this.cmpEl.offsetHeight}px`;
    }
    Tooltip.of(this.cmpEl)?.hide();
  }

  protected showDisabled(): void {
    this.openButton.setDisabled(this.disabled);
    this.fieldPicker.setDisabled(this.disabled);
    // Catches up on a fill that came due while the control was disabled.
    if (!this.disabled && this.needFillComboView) this.refill(false);
  }
}
