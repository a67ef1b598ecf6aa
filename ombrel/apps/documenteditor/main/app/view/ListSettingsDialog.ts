/*
 * Edits the labels and indents of a list's levels. The level records in the given settings are
 * changed in place, so the preview shows an edit at once, while the document gets it only when OK
 * passes the settings to the api. One level is chosen at a time: #show fills the fields from it,
 * and edits go back through #change, which notes the level's index and draws the preview anew.
 * Symbols, pictures and fonts are tied together, since choosing one can replace another.
 */
import { c_oKweNumberingSuff, c_oKweNumberingFormat as formats } from '#pravik/common/base/codes/numberingFormats.ts';
import { align_Center, align_Left, align_Right } from '#pravik/common/base/codes/textFormatting.ts';
import { CorrectMMToTwips, longestLength } from '#pravik/common/base/units.ts';
import { CRFonts } from '#pravik/common/formatting/text/CRFonts.ts';
import type { ListSettings } from '#pravik/word/document/commands/documentLists.ts';
import type { kwe_CNumberingLvl } from '#pravik/word/numbering/interfaceRecords.ts';
import { Button } from '../../../../common/main/lib/component/Button.ts';
import { ButtonColored } from '../../../../common/main/lib/component/ButtonColored.ts';
import type { CheckBox } from '../../../../common/main/lib/component/fields/CheckBox.ts';
import type { ComboBox } from '../../../../common/main/lib/component/fields/ComboBox.ts';
import { InputField } from '../../../../common/main/lib/component/fields/InputField.ts';
import type { MetricSpinner } from '../../../../common/main/lib/component/fields/MetricSpinner.ts';
import type { Menu } from '../../../../common/main/lib/component/menus/Menu.ts';
import type { MenuItem } from '../../../../common/main/lib/component/menus/MenuItem.ts';
import { html } from '../../../../common/main/lib/core/markup.ts';
import { Metric } from '../../../../common/main/lib/util/Metric.ts';
import { strings } from '../../../../common/main/lib/util/strings.ts';
import { type PaletteColor, ThemeColor } from '../../../../common/main/lib/util/ThemeColor.ts';
import { type Choice, FieldsDialog, fieldRow } from '../../../../common/main/lib/view/FieldsDialog.ts';
import { BulletFormatBox } from '../../../../common/main/lib/view/lists/BulletFormatBox.ts';
import {
  chooseBulletPicture,
  drawBulletPicture,
  followBulletPictures,
} from '../../../../common/main/lib/view/lists/bulletPictures.ts';
import { _BulletTypes, type BulletRecord, bulletSymbols } from '../../../../common/main/lib/view/lists/bulletTypes.ts';
import { shownLabel } from '../../../../common/main/lib/view/lists/shownLabel.ts';
import { themePalette, toPalette } from '../../../../common/main/lib/view/settings/colors.ts';
import { pictureSourceMenu } from '../../../../common/main/lib/view/settings/pictureMenu.ts';
import { showSymbols } from '../../../../common/main/lib/view/symbols/showSymbols.ts';
import type { TextEditorApi } from '../engine.ts';
import { labelOf, patternOf } from './lists/labelPattern.ts';
import { RecentFormats } from './lists/RecentFormats.ts';
import { listTexts as t } from './lists/texts.ts';

/** The kinds of numbers that are always offered. */
const usualNumbers = [
  formats.Decimal,
  formats.DecimalZero,
  formats.UpperLetter,
  formats.LowerLetter,
  formats.UpperRoman,
  formats.LowerRoman,
  formats.Ordinal,
  formats.CardinalText,
  formats.OrdinalText,
];
/** The entry that offers all others. */
const moreTypes = -1;
/**
 * None and Bullet have entries of their own in the list of types, and Custom is not offered, so
 * these three are kept out of the number samples and out of the recent formats.
 */
const noNumbers: readonly number[] = [formats.None, formats.Bullet, formats.Custom];

/**
 * Sizes begin at 1, so the -1 that stands for automatic can't be mistaken for a real size.
 */
const fontSizes = { minValue: 1, maxValue: 1638 };
const mostStart = 32_767;
/** What stands for no size of its own in the field. */
const automatic = -1;
/** Pixels of the preview for each millimetre of the page. */
const previewScale = 0.9;
/**
 * Pixels before a label that stands at zero or further out.
 */
const previewMargin = 10;
/**
 * Followed by the index of a level, this is the id of the span that a bullet picture is drawn
 * into.
 */
const pictureId = 'id-dlg-list-level-';

/** The lists of documents: each of the nine levels has a label and a place. */
export class ListSettingsDialog extends FieldsDialog {
  readonly api: TextEditorApi;
  readonly #settings: ListSettings;
  /**
   * Indexes of the levels edited so far. They go to the api together with the settings, so each
   * edit has to pass through #change to be counted.
   */
  readonly #changed = new Set<number>();
  readonly #recent = new RecentFormats(usualNumbers);
  /**
   * The chosen level, counted from 0, while captions and label patterns count from 1.
   */
  #index: number;
  /**
   * Once on, it stays on until the dialog is gone, for all levels.
   */
  #isEveryTypeOffered = false;
  readonly #type: ComboBox;
  readonly #symbol: BulletFormatBox;
  readonly #label: InputField;
  readonly #start: MetricSpinner;
  readonly #restart: CheckBox;
  readonly #legal: CheckBox;
  readonly #align: ComboBox;
  readonly #follow: ComboBox;
  readonly #labelAt: MetricSpinner;
  readonly #textAt: MetricSpinner;
  readonly #font: ComboBox;
  readonly #size: MetricSpinner;
  readonly #color: ButtonColored;

  constructor(api: TextEditorApi, settings: ListSettings) {
    super({
      title: t.textTitle,
      contentWidth: 560,
      cls: 'document-list-settings',
      pages: [
        {
          id: 'id-adv-list-levels',
          caption: t.textTitle,
          content: html`<div class="list-levels" role="listbox" aria-label="${t.textLevels}"></div>
            <div class="list-fields">
              <div class="setting-columns">
                ${fieldRow(t.textType, 'list-type')}
                <div class="setting if-bullet"><span>${t.textSymbol}</span><span class="list-symbol"></span><span class="level-source"></span></div>
                <div class="setting if-number"><span>${t.textLabel}</span><span class="list-label"></span></div>
              </div>
              <p class="hint if-number">${t.textLabelHint}</p>
              <div class="setting-columns">
                <div class="setting if-number"><span>${t.textStart}</span><span class="list-start-at"></span></div>
                <div class="setting if-number"><span>${t.textFont}</span><span class="list-font"></span></div>
                ${fieldRow(t.textSize, 'list-size')}${fieldRow(t.textColor, 'list-label-color')}
                ${fieldRow(t.textLabelAt, 'list-label-at')}${fieldRow(t.textTextAt, 'list-text-at')}
                ${fieldRow(t.textAlign, 'list-align')}${fieldRow(t.textFollow, 'list-follow')}
              </div>
              <div class="setting-checks if-number"><div class="list-restart"></div><div class="list-legal"></div></div>
            </div>`,
        },
      ],
      handler: (result) => {
        if (result === 'ok') this.#apply();
      },
    });
    this.api = api;
    this.#settings = settings;
    this.#index = settings.level;
    // Starts without entries: #offerTypes fills the list whenever a level is shown, as the entries
    // depend on that level's format.
    this.#type = this.choiceField('list-type', t.textType, [], null, (format: number) => this.#onType(format));
    this.#symbol = new BulletFormatBox({
      el: this.place('list-symbol'),
      ariaLabel: t.textSymbol,
      data: [
        ...bulletSymbols().map((one) => ({ value: _BulletTypes.symbol, displayValue: '', ...one })),
        { value: _BulletTypes.newSymbol, displayValue: t.textNewSymbol },
      ],
    });
    this.#symbol.on('selected', (_combo: ComboBox, record: BulletRecord) => this.#onSymbol(record));
    const sources = pictureSourceMenu();
    const picture = new Button({
      parentEl: this.place('level-source'),
      cls: 'btn-text-default',
      caption: t.textPicture,
      menu: sources,
      canFocused: true,
    });
    sources.on('item:click', (_menu: Menu, { value }: MenuItem) => chooseBulletPicture(value, () => picture.focus()));
    // A picture can arrive after somebody has moved to another level or type. It goes to the level
    // chosen at that moment, and is dropped if that one has no bullet.
    followBulletPictures(this, api, (id) => {
      if (this.#level.Format !== formats.Bullet) return;
      this.#change((level) => {
        // Programs without the picture show the sign.
        this.#setSymbol(bulletSymbols()[0]!);
        // Must follow #setSymbol, which clears the picture.
        level.put_Image(id);
      });
      this.#showSymbol();
    });
    this.#label = new InputField({ el: this.place('list-label'), ariaLabel: t.textLabel });
    // The index goes along because the typed pattern is read as the label of this very level.
    this.#label._input.addEventListener('input', () =>
      this.#change((level) => level.put_Text(labelOf(this.#label._input.value, this.#index))),
    );
    this.#start = this.numberField('list-start-at', null, (start) => this.#change((level) => level.put_Start(start)), {
      minValue: 0,
      maxValue: mostStart,
      defaultUnit: '',
      allowDecimal: false,
      ariaLabel: t.textStart,
    });
    // On is written as -1 and off as 0. When a level is shown, whatever differs from 0 counts as
    // on.
    this.#restart = this.checkField('list-restart', t.textRestart, null, (isOn) =>
      this.#change((level) => level.put_Restart(isOn ? -1 : 0)),
    );
    this.#legal = this.checkField('list-legal', t.textLegal, null, (isOn) =>
      this.#change((level) => level.put_IsLgl(isOn)),
    );
    const alignments: Choice<number>[] = [
      [align_Left, t.textAlignLeft],
      [align_Center, t.textAlignCenter],
      [align_Right, t.textAlignRight],
    ];
    this.#align = this.choiceField('list-align', t.textAlign, alignments, null, (align: number) =>
      this.#change((level) => level.put_Align(align)),
    );
    const suffixes: Choice<number>[] = [
      [c_oKweNumberingSuff.Tab, t.textTab],
      [c_oKweNumberingSuff.Space, t.textSpace],
      [c_oKweNumberingSuff.None, t.textNothing],
    ];
    this.#follow = this.choiceField('list-follow', t.textFollow, suffixes, null, (suffix: number) =>
      this.#change((level) => level.put_Suff(suffix)),
    );
    // Negative lengths are allowed, so a label or its text can begin outside the margin.
    const limits = { minValue: -longestLength };
    // Both fields share one handler, because the first line's indent is stored relative to the
    // text and depends on both.
    this.#labelAt = this.lengthField('list-label-at', t.textLabelAt, null, () => this.#place(), limits);
    this.#textAt = this.lengthField('list-text-at', t.textTextAt, null, () => this.#place(), limits);
    const fonts = api.kwe_getFontNames().map((name): Choice<string> => [name, name]);
    // The empty value means that the label has no font of its own and looks like the text.
    this.#font = this.choiceField('list-font', t.textFont, [['', t.textLikeText], ...fonts], '', (font: string) =>
      this.#change(() => this.#setFont(font)),
    );
    // The automatic size is stored as undefined and not as -1, which would otherwise end up in the
    // level as a real size.
    this.#size = this.numberField(
      'list-size',
      automatic,
      (size) =>
        this.#change(({ TextPr }) => Object.assign(TextPr!, { FontSize: size === automatic ? undefined : size })),
      {
        ...fontSizes,
        defaultUnit: Metric.txtPt,
        allowAuto: true,
        autoText: t.textLikeText,
        defaultValue: 11,
        ariaLabel: t.textSize,
      },
    );
    this.#color = new ButtonColored({
      parentEl: this.place('list-label-color'),
      cls: 'btn-toolbar btn-color',
      colorLine: 'box',
      menu: true,
      auto: true,
      canFocused: true,
      ariaLabel: t.textColor,
    });
    this.#color.updateColors(themePalette(api.kwe_getThemeColors()));
    // A null colour takes the label's own colour away.
    this.#color.on({
      'color:select': (_button: ButtonColored, color: PaletteColor) =>
        this.#change(({ TextPr }) => TextPr!.SetKweColor(ThemeColor.getRgbColor(color))),
      'auto:select': () => this.#change(({ TextPr }) => TextPr!.SetKweColor(null)),
    });
    const list = this.place('list-levels');
    // The listeners sit on the list and not on its buttons, since #showLevels replaces the buttons
    // with every edit.
    list.addEventListener('click', ({ target }) => {
      const index = (target as Element).closest<HTMLElement>('[data-level]')?.dataset['level'];
      if (index !== undefined) this.#show(Number(index));
    });
    list.addEventListener('keydown', (event) => {
      // Keys other than the two arrows give undefined and keep their usual effect.
      const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
      if (!step) return;
      event.preventDefault();
      // Stops at both ends: ArrowUp on the first level gives -1, which is brought back to 0.
      this.#show(Math.min(Math.max(this.#index + step, 0), this.#settings.levels.length - 1));
    });
    // Stands last, because #show writes to every field made above.
    this.#show(this.#index);
  }

  /**
   * Looked up afresh on each use, so handlers made once in the constructor work on whichever level
   * is chosen at the time.
   */
  get #level(): kwe_CNumberingLvl {
    return this.#settings.levels[this.#index]!;
  }

  /**
   * The edit comes first, as the preview is drawn from the records. The fields aren't filled
   * again: a caller whose edit alters other fields has to call #show or #showSymbol afterwards.
   */
  #change(edit: (level: kwe_CNumberingLvl) => void): void {
    edit(this.#level);
    this.#changed.add(this.#index);
    this.#showLevels();
  }

  // The types of labels

  #onType(format: number): void {
    // This entry is a command and no format. The level stays as it is, and filling the list again
    // puts the level's real format back into the field.
    if (format === moreTypes) {
      this.#isEveryTypeOffered = true;
      this.#offerTypes();
      // The click that asks for more closes the list first.
      this.#type.openMenu(1, () => this.#type.onAfterShowMenu());
      return;
    }
    // Read before put_Format overwrites it, because the label below depends on what the level was.
    const { Format: before } = this.#level;
    this.#change((level) => {
      level.put_Format(format);
      // A picture belongs to a bullet, and left in place it would hide the new label in the
      // preview.
      level.put_Image(null);
      if (format === formats.Bullet) this.#setSymbol(bulletSymbols()[0]!);
      else if (format === formats.None) level.put_Text([]);
      else if (before === formats.Bullet || before === formats.None) {
        // Bullets and empty labels hold no place for a number, so a new pattern is needed: on the
        // second level, index 1, it is '%2.'. Going from one kind of number to another keeps the
        // pattern and the font.
        level.put_Text(labelOf(`%${this.#index + 1}.`, this.#index));
        // Without this the number would keep the font of the former sign.
        this.#setFont('');
      }
    });
    // Another type shows other fields, so all of them are filled again and not only the preview.
    this.#show(this.#index);
  }

  #offerTypes(): void {
    const { Format } = this.#level;
    // The set drops duplicates and keeps the order of insertion: recent formats first, then the
    // usual ones that aren't among them.
    const known = new Set([...this.#recent.recentNumTypes, ...usualNumbers]);
    if (this.#isEveryTypeOffered)
      for (const one of Object.values(formats)) if (!noNumbers.includes(one)) known.add(one);
    // A rare format that the level already has is offered too, or the field would have no entry to
    // show for it.
    if (Format !== undefined && !noNumbers.includes(Format)) known.add(Format);
    this.#type.setData([
      { value: formats.None, displayValue: t.textNone },
      { value: formats.Bullet, displayValue: t.textBullet },
      ...[...known].map((value) => ({ value, displayValue: this.api.kwe_getNumberSample(value) })),
      ...(this.#isEveryTypeOffered ? [] : [{ value: moreTypes, displayValue: t.textMoreTypes }]),
    ]);
    this.#type.setValue(Format, '');
  }

  #onSymbol({ value, symbol = '', font = '' }: BulletRecord): void {
    // Signs from the list are taken at once; the entry for a new symbol falls through to the
    // dialog of symbols.
    if (value !== _BulletTypes.newSymbol) {
      this.#change(() => this.#setSymbol({ symbol, font }));
      return;
    }
    // The box now stands on the entry for a new symbol. It goes back to the level's own sign,
    // which is right if the other dialog is cancelled.
    this.#showSymbol();
    void showSymbols({
      api: this.api,
      font: this.#fontName,
      isSingle: true,
      insert: (chosen, name = '') => {
        // This dialog may have closed before a sign was chosen.
        if (!this.$window) return;
        this.#change(() => this.#setSymbol({ symbol: chosen, font: name }));
        this.#showSymbol();
      },
    });
  }

  /**
   * Replaces label, picture and font together. It doesn't note the level as changed, so it is
   * called from within #change.
   */
  #setSymbol({ symbol, font }: { symbol: string; font: string }): void {
    // A sign that looks like a number's place is none.
    this.#level.put_Text(labelOf(symbol, -1));
    this.#level.put_Image(null);
    this.#setFont(font);
  }

  #setFont(name: string): void {
    const fonts = new CRFonts();
    // With an empty name the fonts stay unset, and the label takes the font of the text.
    if (name) fonts.SetAll(name, -1);
    this.#level.TextPr!.RFonts = fonts;
  }

  get #fontName(): string {
    // One name speaks for all: #setFont gives the same font to every kind of character, and only
    // the one for Ascii is read back.
    return this.#level.TextPr?.RFonts.Ascii?.Name ?? '';
  }

  #showSymbol(): void {
    // A level with a picture also holds a sign as its text. Selecting that sign would hide that
    // the picture is what shows.
    if (this.#level.Image) {
      this.#symbol.selectRecord(null);
      return;
    }
    this.#symbol.selectSymbol(patternOf(this.#level.Text), this.#fontName);
  }

  /** The text begins at the indent, and the label where the first line does. */
  #place(): void {
    const [label, text] = [this.#labelAt.getNumberValue(), this.#textAt.getNumberValue()];
    // While one of the fields is empty there is no complete place, and the level keeps the one it
    // has.
    if (label === null || text === null) return;
    // Files hold whole twips: both places are brought there, and so is what lies between them.
    const [start, Left] = [label, text].map((length) => CorrectMMToTwips(Metric.fnRecalcToMM(length))) as [
      number,
      number,
    ];
    // The first line is stored relative to the text: a label at 10 mm and text at 15 mm give a
    // Left of about 15 and a FirstLine of about -5, a hanging indent.
    this.#change(({ ParaPr }) => Object.assign(ParaPr!.Ind, { Left, FirstLine: start - Left }));
  }

  // What is shown

  #show(index: number): void {
    this.#index = index;
    const level = this.#level;
    const { Format, Text, Start, Restart, IsLgl, Align, Suff, ParaPr, TextPr } = level;
    // Also puts the level's format into the field of types.
    this.#offerTypes();
    const isBullet = Format === formats.Bullet;
    for (const place of this.$window!.querySelectorAll<HTMLElement>('.if-bullet')) place.hidden = !isBullet;
    // With no label at all, both the bullet's and the number's fields are hidden.
    for (const place of this.$window!.querySelectorAll<HTMLElement>('.if-number'))
      place.hidden = isBullet || Format === formats.None;
    if (isBullet) this.#showSymbol();
    else this.#label.setValue(patternOf(Text));
    this.#start.setValue(Start ?? '', true);
    this.#restart.setValue(Restart !== 0, true);
    this.#legal.setValue(IsLgl === true, true);
    this.#align.setValue(Align, '');
    this.#follow.setValue(Suff, '');
    const { Left = 0, FirstLine = 0 } = ParaPr?.Ind ?? {};
    this.showLength(this.#textAt, Left);
    // Undoes what #place computes: a Left of 15 with a FirstLine of -5 shows the label at 10.
    this.showLength(this.#labelAt, Left + FirstLine);
    this.#font.setValue(this.#fontName, this.#fontName);
    this.#size.setValue(TextPr?.FontSize ?? automatic, true);
    const color = TextPr && this.api.kwe_getLabelLook(TextPr)?.Color;
    // A missing colour and an automatic one are both shown as automatic.
    this.#color.setColor(color && !color.auto ? toPalette(color) : 'auto');
    this.#showLevels();
  }

  /** Each level as its first paragraph looks, which chooses the level, too. */
  #showLevels(): void {
    const { levels } = this.#settings;
    // The labels are asked for with all levels together, as one level's label can contain the
    // numbers of others.
    const labels = this.api.kwe_getListLabels(levels);
    const list = this.place('list-levels');
    // Has to be known before the buttons are replaced, as the focus goes with the old button.
    const hasFocus = list.contains(document.activeElement);
    list.innerHTML = levels
      .map(({ TextPr, ParaPr, Image }, index) => {
        const { Color, Bold } = (TextPr && this.api.kwe_getLabelLook(TextPr)) ?? {};
        const font = TextPr?.RFonts.Ascii?.Name;
        const { text, family } = font ? shownLabel(labels[index]!, font) : { text: labels[index]!, family: '' };
        const { Left = 0, FirstLine = 0 } = ParaPr?.Ind ?? {};
        // With a Left of 25 and a FirstLine of -5 the label starts at 20 mm, which is 18 pixels,
        // and 28 with the margin. A label left of zero stays at 10 pixels.
        const start = previewMargin + Math.max(0, Math.round((Left + FirstLine) * previewScale));
        const look = [
          family && `font-family:${family}`,
          Color && !Color.auto && `color:#${ThemeColor.getHexColor(Color.r, Color.g, Color.b)}`,
          Bold && 'font-weight:bold',
        ];
        // Only the chosen level can be reached with the Tab key; the arrows move between the
        // levels.
        const isShown = index === this.#index;
        const label = `${strings.format(t.textLevel, String(index + 1))}: ${text}`;
        return html`<button type="button" role="option" tabindex="${isShown ? 0 : -1}" data-level="${index}" aria-selected="${String(isShown)}" aria-label="${label}" style="padding-inline-start:${start}px"><span id="${pictureId}${index}" class="${Image && 'level-picture'}" style="${look.filter(Boolean).join(';')}">${Image ? '' : text}</span><i></i></button>`
          .text;
      })
      .join('');
    // Runs after the markup is in place, since each picture is drawn into a span found by its id.
    for (const [index, { Image }] of levels.entries()) if (Image) drawBulletPicture(Image, `${pictureId}${index}`);
    // Gives the focus to the new button of the chosen level, so that the arrow keys go on working.
    // If the focus was elsewhere, such as in a field being typed in, it stays there.
    if (hasFocus) list.querySelector<HTMLElement>('[aria-selected="true"]')!.focus();
  }

  #apply(): void {
    // Only formats of edited levels become recent ones, and only those that show numbers.
    for (const index of this.#changed) {
      const { Format } = this.#settings.levels[index]!;
      if (Format !== undefined && !noNumbers.includes(Format)) this.#recent.checkRecentNum(Format);
    }
    // Settings without a numId are passed on even if nothing was edited; otherwise OK without an
    // edit leaves the document alone.
    if (this.#changed.size || this.#settings.numId === null)
      this.api.kwe_setListSettings(this.#settings, this.#changed);
  }
}
