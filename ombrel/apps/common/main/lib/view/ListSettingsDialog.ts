/*
 * Lets somebody choose the bullets or numbers of the selected paragraphs and hands the opener a
 * bullet that holds the changes. The constructor builds the fields and, as its last step, fills
 * them from `props`. After that, size, colour and format go into `_changedProps` as they are
 * chosen, while `bulletProps` and `imageProps` keep the symbol and the picture behind the format.
 * A new picture arrives later, through `followBulletPictures`. On closing, `#completeChanges` adds
 * what a first list or another kind of list needs, and the handler gets the result before the
 * window closes.
 */
import {
  BULLET_TYPE_BULLET_AUTONUM,
  BULLET_TYPE_BULLET_BLIP,
  BULLET_TYPE_BULLET_CHAR,
  BULLET_TYPE_BULLET_NONE,
  BULLET_TYPE_SIZE_PCT,
  BULLET_TYPE_SIZE_PTS,
  numbering_presentationnumfrmt_ArabicPeriod,
  numbering_presentationnumfrmt_Char,
} from '#pravik/common/base/codes/bullets.ts';
import { CBullet as kwe_CBullet } from '#pravik/common/format/bullets/CBullet.ts';
import { createBullet } from '#pravik/common/format/bullets/createBullet.ts';
import { Button } from '../component/Button.ts';
import { ButtonColored } from '../component/ButtonColored.ts';
import { choiceButtons } from '../component/buttonSets.ts';
import type { ComboBox } from '../component/fields/ComboBox.ts';
import type { MetricSpinner } from '../component/fields/MetricSpinner.ts';
import type { Menu } from '../component/menus/Menu.ts';
import type { MenuItem } from '../component/menus/MenuItem.ts';
import type { FrameApi } from '../core/engine.ts';
import { html } from '../core/markup.ts';
import { Common } from '../core/namespaces.ts';
import { texts } from '../util/Locale.ts';
import { type PaletteColor, type PaletteThemeColor, ThemeColor } from '../util/ThemeColor.ts';
import { FieldsDialog, fieldRow } from './FieldsDialog.ts';
import { BulletFormatBox } from './lists/BulletFormatBox.ts';
import { chooseBulletPicture, drawBulletPicture, followBulletPictures } from './lists/bulletPictures.ts';
import { _BulletTypes, type BulletRecord, bulletSymbols } from './lists/bulletTypes.ts';
import { themePalette, toPalette } from './settings/colors.ts';
import { pictureSourceMenu } from './settings/pictureMenu.ts';
import { showSymbols } from './symbols/showSymbols.ts';

/**
 * Declares the class on the shared namespace, so that the assignment at the end of the file passes
 * the type check.
 */
declare module '../core/namespaces.ts' {
  interface CommonViews {
    ListSettingsDialog: typeof ListSettingsDialog;
  }
}

const t = texts('Common.Views.ListSettingsDialog', {
  txtTitle: 'List settings',
  txtBullet: 'Bullets',
  txtNumbering: 'Numbering',
  txtType: 'Type',
  txtNone: 'None',
  txtSymbol: 'Symbol',
  txtNewBullet: 'Another symbol…',
  txtNewImage: 'Picture…',
  txtImage: 'Picture',
  txtImport: 'Choose a picture',
  txtSize: '% of text',
  txtSizeLabel: 'Size',
  txtColor: 'Color',
  txtStart: 'Start at',
});

/** What the engine tells of numbers on slides. */
export interface ListApi extends FrameApi {
  /** The first numbers of a scheme, a `numbering_presentationnumfrmt_` number. */
  kwe_getSchemeSample(scheme: number): string;
}

export interface ListSettingsOptions {
  api: ListApi;
  /** The bullet of the selected paragraphs; null where they differ. */
  props: kwe_CBullet | null;
  /** The kind to begin with where there is no list yet: 0 for bullets, 1 for numbers. */
  type?: number;
  /** The theme's colours for the palette; without them the dialog asks the engine. */
  colorConfig?: readonly PaletteThemeColor[];
  /**
   * Runs for every result that closes the dialog, cancelling included, so it has to look at
   * `state` before it applies `changed`.
   */
  handler?(state: string, changed: kwe_CBullet): void;
}

/**
 * Schemes 0 to 40. Each number is both the value of an entry in the number format list and the
 * argument that fetches its sample.
 */
const schemes = Array.from({ length: 41 }, (_, scheme) => scheme);
/**
 * The template gives this id to the preview, and `#drawPicture` finds the element by it, so both
 * must use the same constant.
 */
const pictureId = 'id-dlg-list-bullet-picture';
/** In per cent of the text. */
const sizes = { minValue: 25, maxValue: 400 };
/**
 * Upper limit of the start field; the lower one is 1.
 */
const mostStart = 32_767;
/**
 * The engine's relative sizes are thousandths of a per cent: a `val` of 80000 is shown as 80000 /
 * 1000 = 80. Only reading needs this, as `kwe_putSize` is given the per cent of the field.
 */
const perCent = 1000;

/** The bullets or numbers of text on slides. */
export class ListSettingsDialog extends FieldsDialog {
  readonly api: ListApi;
  readonly props: kwe_CBullet | null;
  /** Null where the paragraphs differ: they get what somebody chooses, and no more. */
  readonly originalType: number | null;
  /**
   * Tells a press on a kind button from the kind that was merely preset. `#completeChanges` needs
   * this where the paragraphs differ, since the preset kind must not be forced on them.
   */
  #isKindChosen = false;
  /** What was changed; the opener gets it. */
  _changedProps: kwe_CBullet = new kwe_CBullet();
  /**
   * The last real symbol with its font. The format field only says that a symbol is chosen, and
   * `#writeFormat` takes the symbol itself from here.
   */
  bulletProps: { symbol: string; font: string };
  /**
   * Null until the paragraphs have a picture bullet or a picture has been loaded; without it the
   * format list gets no picture entry.
   */
  imageProps: { id: string; redraw: boolean } | null = null;
  /**
   * Kept beside `_changedProps` because a first list is given its colour even if nobody touched
   * the palette.
   */
  color: PaletteColor = '000000';
  readonly btnBullet: Button;
  readonly btnNumbering: Button;
  readonly cmbBulletFormat: BulletFormatBox;
  readonly cmbNumFormat: ComboBox;
  readonly spnSize: MetricSpinner;
  readonly spnStart: MetricSpinner;
  readonly btnColor: ButtonColored;
  readonly btnSelectImage: Button;
  readonly #own: ListSettingsOptions;

  constructor(options: ListSettingsOptions) {
    super({
      title: t.txtTitle,
      contentWidth: 300,
      cls: 'list-settings',
      pages: [
        {
          id: 'id-dlg-list-page',
          caption: t.txtTitle,
          content: html`<div class="list-kind"></div>
            <div class="setting list-bullets"><span>${t.txtType}</span><span class="bullet-format"></span></div>
            <div class="setting list-numbers"><span>${t.txtType}</span><span class="number-format"></span></div>
            <div class="setting list-picture"><span class="picture-source"></span><div id="${pictureId}" class="bullet-picture"></div></div>
            <div class="setting-columns">
              ${fieldRow(`${t.txtSizeLabel}, ${t.txtSize}`, 'bullet-size')}
              <div class="setting list-color"><span>${t.txtColor}</span><span class="bullet-color"></span></div>
              <div class="setting list-start"><span>${t.txtStart}</span><span class="number-start"></span></div>
            </div>`,
        },
      ],
    });
    this.#own = options;
    const { api, props, type = 0 } = options;
    this.api = api;
    this.props = props;
    // Null `props` stay null, for paragraphs that differ, while `props` without a bullet type
    // count as "no list". The two must not be mixed up: the second is completed as a new list, the
    // first is not.
    this.originalType = props && (props.bulletType?.type ?? BULLET_TYPE_BULLET_NONE);
    const [usual] = bulletSymbols();
    this.bulletProps = usual!;
    // An existing list decides the kind by itself, and `type` counts only where there is none or
    // the paragraphs differ. With `type` 1, a symbol list still opens on bullets, but plain text
    // opens on numbers.
    const isNumbered =
      this.originalType === BULLET_TYPE_BULLET_AUTONUM ||
      (this.originalType !== BULLET_TYPE_BULLET_CHAR && this.originalType !== BULLET_TYPE_BULLET_BLIP && type === 1);
    // The position of a caption is the value of its kind, 0 for bullets and 1 for numbers, as
    // `ShowHideElem` expects.
    const kinds = choiceButtons(this.place('list-kind'), [t.txtBullet, t.txtNumbering], Number(isNumbered), (value) => {
      this.#isKindChosen = true;
      this.ShowHideElem(value);
    });
    [this.btnBullet, this.btnNumbering] = kinds as [Button, Button];
    this.cmbBulletFormat = new BulletFormatBox({
      el: this.place('bullet-format'),
      ariaLabel: t.txtType,
      data: this.#bulletRecords(),
      pictureText: t.txtNewImage,
      drawPicture: (id) => this.#drawPicture(id),
    });
    this.cmbBulletFormat.on('selected', (_combo: ComboBox, record: BulletRecord) => this.#onBulletFormat(record));
    this.cmbNumFormat = this.choiceField(
      'number-format',
      t.txtType,
      schemes.map((scheme) => [scheme, api.kwe_getSchemeSample(scheme)] as const),
      numbering_presentationnumfrmt_ArabicPeriod,
      () => this.#writeFormat(),
    );
    this.spnSize = this.numberField('bullet-size', 100, (size) => this._changedProps.kwe_putSize(size), {
      ...sizes,
      defaultUnit: '%',
      allowDecimal: false,
      ariaLabel: t.txtSizeLabel,
    });
    this.spnStart = this.numberField('number-start', 1, () => this.#writeFormat(), {
      minValue: 1,
      maxValue: mostStart,
      defaultUnit: '',
      allowDecimal: false,
      ariaLabel: t.txtStart,
    });
    this.btnColor = new ButtonColored({
      parentEl: this.place('bullet-color'),
      cls: 'btn-toolbar btn-color',
      colorLine: 'box',
      menu: true,
      canFocused: true,
      ariaLabel: t.txtColor,
    });
    // The colour is stored twice: in `_changedProps` for a list that exists, and in `color` for a
    // first list, whose changes are built afresh on closing.
    this.btnColor.on('color:select', (_button: ButtonColored, color: PaletteColor) => {
      this.color = color;
      this._changedProps.kwe_putColor(ThemeColor.getRgbColor(color));
    });
    const sources = pictureSourceMenu();
    sources.on('item:click', (menu: Menu, item: MenuItem) => this.onImageSelect(menu, item));
    this.btnSelectImage = new Button({
      parentEl: this.place('picture-source'),
      cls: 'btn-text-default',
      caption: t.txtImport,
      menu: sources,
      canFocused: true,
    });
    // Has to stay last, because the defaults are written into the fields and buttons made above.
    this.afterRender();
  }

  /**
   * Relies on OK being the first button of the footer. `#showFields` switches it off and on, and
   * `_handleInput` reads that state again.
   */
  get btnOk(): Button {
    return this.getFooterButtons()[0]!;
  }

  private get numberingControls(): HTMLElement[] {
    return [this.place('list-start')];
  }
  private get imageControls(): HTMLElement[] {
    return [this.place('list-picture')];
  }
  private get colorControls(): HTMLElement[] {
    return [this.place('list-color')];
  }

  #bulletRecords(): BulletRecord[] {
    return [
      { value: _BulletTypes.none, displayValue: t.txtNone },
      ...bulletSymbols().map((one) => ({ value: _BulletTypes.symbol, displayValue: t.txtSymbol, ...one })),
      { value: _BulletTypes.newSymbol, displayValue: t.txtNewBullet },
      { value: _BulletTypes.newImage, displayValue: t.txtNewImage },
    ];
  }

  afterRender(): void {
    const { api } = this;
    this.btnColor.updateColors(this.#own.colorConfig ?? themePalette(api.kwe_getThemeColors()));
    this._setDefaults(this.props);
    followBulletPictures(this, api, (id) => this.#onImageLoaded(id));
  }

  /**
   * Selects the picture and, if bullets are still the chosen kind, records it and shows the fields
   * anew. That last step also enables OK, which was off while the format was still "Picture…".
   */
  #onImageLoaded(id: string): void {
    this.imageProps = { id, redraw: true };
    this.#offerImage();
    // Somebody may have turned to numbers in the meantime.
    if (!this.btnBullet.pressed) return;
    this.#writeFormat();
    // Nor is somebody to lose the field where he types by now.
    this.#showFields(0);
  }

  /** Adds the entry for the picture that there is, once, and chooses it. */
  #offerImage(): void {
    const { store } = this.cmbBulletFormat;
    if (!store.findWhere({ value: _BulletTypes.image })) {
      // The picture goes right before "Another symbol…", so the two entries that open something
      // else stay at the end.
      const at = store.models.findIndex((record) => record.get('value') === _BulletTypes.newSymbol);
      store.add({ value: _BulletTypes.image, displayValue: `${t.txtImage}:` }, { at });
    }
    this.cmbBulletFormat.selectRecord(store.findWhere({ value: _BulletTypes.image }));
    this.#drawPicture(pictureId);
  }

  #drawPicture(elementId: string): void {
    if (this.imageProps) drawBulletPicture(this.imageProps.id, elementId);
  }

  /**
   * Fills the fields from the bullet of the paragraphs. Null `props` leave the size empty and the
   * colour transparent, so the dialog shows no value that only some of the paragraphs have.
   */
  _setDefaults(props: kwe_CBullet | null): void {
    const { cmbBulletFormat } = this;
    const { type, Char, AutoNumType, startAt } = props?.bulletType ?? {};
    const size = props?.bulletSize;
    // A size of 0 or none at all leaves the 100 that the field starts with.
    if (size?.type === BULLET_TYPE_SIZE_PCT && size.val) this.spnSize.setValue(size.val / perCent, true);
    // A size in points is no share of the text's until somebody makes it one.
    if (size?.type === BULLET_TYPE_SIZE_PTS) this.spnSize.setValue('', true);
    if (props) this.color = toPalette(props.kwe_getColor());
    this.btnColor.setColor(props ? this.color : 'transparent');
    if (type === BULLET_TYPE_BULLET_AUTONUM) {
      this.cmbNumFormat.setValue(AutoNumType ?? numbering_presentationnumfrmt_ArabicPeriod);
      this.spnStart.setValue(startAt ?? 1, true);
    }
    // Numbers, no list, and a picture without an id all fall through to the first symbol entry.
    // Somebody who turns to bullets then finds a symbol ready, the same one that the constructor
    // put in `bulletProps`.
    if (type === BULLET_TYPE_BULLET_CHAR && Char) this.#chooseSymbol({ symbol: Char, font: props!.kwe_getFont() });
    else if (type === BULLET_TYPE_BULLET_BLIP && props?.kwe_getImageId()) {
      this.imageProps = { id: props.kwe_getImageId()!, redraw: false };
      this.#offerImage();
    } else if (props) cmbBulletFormat.selectRecord(cmbBulletFormat.store.findWhere({ value: _BulletTypes.symbol }));
    else this.spnSize.setValue('', true);
    this.#showFields(this.btnBullet.pressed ? 0 : 1);
  }

  override show(x?: number, y?: number): this {
    super.show(x, y);
    // Comes after `super.show`, since a field in a window that is not displayed cannot take the
    // focus.
    this.#goToFormat(this.btnBullet.pressed ? 0 : 1);
    return this;
  }

  #chooseSymbol(chosen: { symbol: string; font: string }): void {
    this.bulletProps = chosen;
    this.cmbBulletFormat.selectSymbol(chosen.symbol, chosen.font);
  }

  #onBulletFormat(record: BulletRecord): void {
    if (record.value === _BulletTypes.newSymbol) {
      // "Another symbol…" is a command and no format. The field goes back to the last symbol at
      // once, so a symbol window left without a choice still leaves a real format, which the end
      // of this method records.
      this.#chooseSymbol(this.bulletProps);
      void showSymbols({
        api: this.api,
        font: this.bulletProps.font,
        isSingle: true,
        insert: (symbol, font) => {
          // The symbol window can outlast this dialog, and a choice made after that is dropped.
          if (!this.$window) return;
          // Special characters come in the font of the text.
          this.#chooseSymbol({
            symbol,
            font: font ?? createBullet(numbering_presentationnumfrmt_Char, symbol, null).kwe_getFont(),
          });
          this.#writeFormat();
          this.ShowHideElem(0);
        },
      });
    } else if (record.value === _BulletTypes.symbol) this.bulletProps = { symbol: record.symbol!, font: record.font! };
    this.#writeFormat();
    this.ShowHideElem(0);
  }

  /** What the chosen kind and format are, for the paragraphs. */
  #writeFormat(): void {
    // Both format fields are cleared first, so that a symbol chosen earlier does not linger beside
    // a number scheme or a picture; size and colour stay. With "Picture…" or nothing selected they
    // remain cleared, and the changes then name no format.
    const { _changedProps: changed, bulletProps } = this;
    changed.bulletType = undefined;
    changed.bulletTypeface = undefined;
    if (!this.btnBullet.pressed) {
      changed.kwe_putListType(1, Number(this.cmbNumFormat.getValue()));
      // An empty start field counts as 1.
      changed.kwe_putNumStartAt(this.spnStart.getNumberValue() ?? 1);
      return;
    }
    const format = this.cmbBulletFormat.getValue();
    if (format === _BulletTypes.none) changed.kwe_putListType(0, -1);
    else if (format === _BulletTypes.image && this.imageProps) changed.kwe_fillBulletImage(this.imageProps.id);
    else if (format === _BulletTypes.symbol) {
      changed.kwe_putFont(bulletProps.font);
      changed.kwe_putSymbol(bulletProps.symbol);
    }
  }

  /** Shows the fields for bullets (0) or for numbers (1), and goes to the first of them. */
  ShowHideElem(value: number): void {
    // The fields are shown before the focus moves, because a hidden field cannot take it.
    this.#showFields(value);
    this.#goToFormat(value);
  }

  #goToFormat(value: number): void {
    (value === 0 ? this.cmbBulletFormat : this.cmbNumFormat).focus();
  }

  #showFields(value: number): void {
    const format = this.cmbBulletFormat.getValue();
    // Decides between the picture row and the colour row, which never show together. It applies to
    // bullets only: with "Picture…" chosen, bullets show the picture row, but turning to numbers
    // brings the colour back. Where no format is selected, the original kind of bullet decides.
    const isPicture =
      value === 0 &&
      (format === _BulletTypes.image ||
        format === _BulletTypes.newImage ||
        ((format === null || format === '') && this.originalType === BULLET_TYPE_BULLET_BLIP));
    const show = (places: readonly HTMLElement[], isShown: boolean): void => {
      for (const place of places) place.hidden = !isShown;
    };
    show(this.numberingControls, value === 1);
    show(this.imageControls, isPicture);
    show(this.colorControls, !isPicture);
    show([this.place('list-numbers')], value === 1);
    show([this.place('list-bullets')], value === 0);
    // "Picture…" alone names no picture yet, so OK waits for one. For numbers `isPicture` is
    // false, which enables OK again.
    this.btnOk.setDisabled(isPicture && format === _BulletTypes.newImage);
    if (isPicture) this.#drawPicture(pictureId);
  }

  /**
   * Only starts the choice and records nothing; a picture that arrives is taken up by
   * `#onImageLoaded`.
   */
  onImageSelect(_menu: Menu, { value }: MenuItem): void {
    chooseBulletPicture(value, () => this.btnSelectImage.focus());
  }

  override onDlgBtnClick(event: Event | string): void {
    // Takes either a result by name or the click on a button that carries it in its `result`
    // attribute. A button without one counts as cancelling.
    const result = typeof event === 'string' ? event : (event.currentTarget as Element).getAttribute('result');
    this._handleInput(result ?? 'cancel');
  }

  _handleInput(state: string): void {
    const { handler } = this.#own;
    if (handler) {
      // A result can come by name and not from the button, so the disabled state is tested here
      // too; the dialog then stays open.
      if (state === 'ok' && this.btnOk.isDisabled()) return;
      this.#completeChanges();
      handler(state, this._changedProps);
    }
    this.close();
  }

  /** Another kind of list, or the first one, is given as a whole. */
  #completeChanges(): void {
    const { originalType, imageProps } = this;
    const isBullets = this.btnBullet.pressed;
    const isNew = originalType === BULLET_TYPE_BULLET_NONE;
    // Plain text has no size or colour to keep, so a fresh bullet gets both from the fields, with
    // 100 for an empty size. A picture gets no colour.
    if (isNew) {
      this._changedProps = new kwe_CBullet();
      this._changedProps.kwe_putSize(this.spnSize.getNumberValue() ?? 100);
      const hasPicture = isBullets && this.cmbBulletFormat.getValue() === _BulletTypes.image && imageProps;
      if (!hasPicture) this._changedProps.kwe_putColor(ThemeColor.getRgbColor(this.color));
    }
    // True when the kind has changed: numbers before and bullets now compares true with true, a
    // symbol before and numbers now compares false with false. A symbol that stays a bullet
    // compares true with false, and the format is not written again.
    const isOtherKind = originalType !== null && isBullets === (originalType === BULLET_TYPE_BULLET_AUTONUM);
    if (isNew || isOtherKind || (originalType === null && this.#isKindChosen)) this.#writeFormat();
  }
}

Common.Views.ListSettingsDialog = ListSettingsDialog;
