/*
 * Creates or edits the watermark of the document. The fields write straight into the record
 * obtained from the editor and into its text properties, while copies made beforehand show whether
 * anything was changed. The chosen kind decides which rows are visible, and #show brings them and
 * the picture preview up to date. On OK the typed text is taken over, a picture watermark without
 * a picture leads to the picture choice, and a new or altered record goes back to the editor.
 */
import { g_image_loader } from '#pravik/common/base/globals.ts';
import {
  automaticSize,
  type CKweWatermarkProperties,
  c_oKweWatermarkType,
} from '#pravik/common/format/interface/CKweWatermarkProperties.ts';
import { kwe_CTextFontFamily, kwe_CTextPr } from '#pravik/word/interface/textRecords.ts';
import { Button } from '../../../../../common/main/lib/component/Button.ts';
import { ButtonColored } from '../../../../../common/main/lib/component/ButtonColored.ts';
import { ComboBox } from '../../../../../common/main/lib/component/fields/ComboBox.ts';
import { html, type Markup } from '../../../../../common/main/lib/core/markup.ts';
import { Metric } from '../../../../../common/main/lib/util/Metric.ts';
import { type PaletteColor, ThemeColor } from '../../../../../common/main/lib/util/ThemeColor.ts';
import { type Choice, FieldsDialog, fieldRow } from '../../../../../common/main/lib/view/FieldsDialog.ts';
import { themePalette, toPalette } from '../../../../../common/main/lib/view/settings/colors.ts';
import type { TextEditorApi } from '../../engine.ts';
import { watermarkTexts as t } from './watermarkTexts.ts';

const { None, Text, Image } = c_oKweWatermarkType;
const kinds: readonly Choice<number>[] = [
  [None, t.textNone],
  [Text, t.textText],
  [Image, t.textPicture],
];
const usualTexts = [t.textConfidential, t.textDraft, t.textSample, t.textUrgent, t.textDoNotCopy];
const usualFont = 'Arial';
const silver = 'C0C0C0';
const opaque = 255;
const halfOpaque = 127;
const fontSizes = { minValue: 36, maxValue: 400, defaultValue: 72 };
const scales = { minValue: 1, maxValue: 1000, defaultValue: 100 };

/**
 * Compares the properties one level deep and by identity. A nested object counts as changed only
 * when it is replaced, which is why choosing a font makes a new font family object instead of
 * renaming the old one.
 */
const isSame = <T extends object>(before: T, now: T): boolean =>
  Object.entries(now).every(([name, value]) => before[name as keyof T] === value);

const layoutOf = (record: CKweWatermarkProperties): string => (record.get_IsDiagonal() ? 'diagonal' : 'horizontal');

/** A row that is there for some kinds only. */
const rowOf = (shown: readonly number[], caption: string, name: string): Markup =>
  html`<div class="setting" data-kinds="${shown.join(' ')}"><span>${caption}</span><span class="${name}"></span></div>`;

/** What lies behind the text of every page. */
export class WatermarkDialog extends FieldsDialog {
  readonly #record;

  constructor(api: TextEditorApi) {
    const record = api.kwe_GetWatermarkProps();
    const isNew = record.Type === None;
    // Who asks for the dialog wants one.
    if (isNew) {
      // The starting values of a new watermark: the first ready-made text, half opaque and
      // diagonal. They are set before the copies are made, so a new record has to be sent whether
      // or not it differs from them.
      record.put_Type(Text);
      record.put_Text(usualTexts[0]!);
      record.put_Opacity(halfOpaque);
      record.put_IsDiagonal(true);
    }
    const look = record.TextPr ?? new kwe_CTextPr();
    record.put_TextPr(look);
    // The record refers to the same text properties object throughout, so comparing records cannot
    // reveal a new font size or colour. The second copy is there for that.
    const before = [{ ...record }, { ...look }] as const;
    super({
      isOfWhole: true,
      title: t.textTitle,
      contentWidth: 400,
      pages: [
        {
          id: 'id-dlg-watermark',
          caption: t.textTitle,
          content: html`<div class="setting-columns">
              ${fieldRow(t.textKind, 'kind')}${rowOf([Text, Image], t.textLayout, 'layout')}
              ${rowOf([Text], t.textText, 'text')}${rowOf([Text], t.textFont, 'font')}
              ${rowOf([Text], t.textSize, 'size')}${rowOf([Text], t.textColor, 'text-color')}
              ${rowOf([Image], t.textPicture, 'choose')}${rowOf([Image], t.textScale, 'scale')}
            </div>
            <div class="setting-checks" data-kinds="${Text} ${Image}"><div class="pale"></div></div>
            <img class="watermark-picture" alt="" hidden>`,
        },
      ],
      handler: (result) => {
        if (result !== 'ok') return false;
        // The text box has no callback that writes to the record, so its content is collected
        // here. The box is created after super, which is fine as long as this handler runs only
        // once the constructor is done.
        if (record.Type === Text) record.put_Text(text.getRawValue());
        if (record.Type === Image && !record.ImageUrl) {
          this.#pick(api);
          return true;
        }
        // One that nobody has changed stays as its program made it.
        if (isNew || !isSame(before[0], record) || !isSame(before[1], look)) api.kwe_SetWatermarkProps(record);
        return false;
      },
    });
    // A private field can be assigned only after super has returned. It has to be set before the
    // first #show, which reads it.
    this.#record = record;
    this.choiceField('kind', t.textKind, kinds, record.Type, (type) => {
      record.put_Type(type);
      // Letters rise across the page; pictures stand upright, unless somebody turns them.
      if (isNew) {
        // Only a new watermark has its layout switched with the kind; an existing one keeps the
        // layout it came with.
        record.put_IsDiagonal(type === Text);
        layout.setValue(layoutOf(record));
      }
      this.#show();
    });

    const text = new ComboBox({
      el: this.place('text'),
      editable: true,
      ariaLabel: t.textText,
      data: usualTexts.map((value) => ({ value, displayValue: value })),
    });
    text.setValue(record.Text || usualTexts[0]);
    const fonts = api.kwe_getFontNames().map((name): Choice<string> => [name, name]);
    const font = look.FontFamily?.Name ?? usualFont;
    this.choiceField('font', t.textFont, fonts, font, (name) =>
      look.put_FontFamily(Object.assign(new kwe_CTextFontFamily(), { Name: name })),
    ).setValue(font, font);
    this.numberField('size', look.FontSize ?? automaticSize, (size) => look.put_FontSize(size), {
      ...fontSizes,
      defaultUnit: Metric.txtPt,
      allowAuto: true,
      autoText: t.textAutomatic,
      ariaLabel: t.textSize,
    });
    const color = new ButtonColored({
      parentEl: this.place('text-color'),
      cls: 'btn-toolbar btn-color',
      colorLine: 'box',
      menu: true,
      canFocused: true,
      ariaLabel: t.textColor,
    });
    color.updateColors(themePalette(api.kwe_getThemeColors()));
    // A text without a colour is shown as silver, but the record gets a colour only when the user
    // picks one.
    color.setColor(look.Color ? toPalette(look.Color) : silver);
    color.on('color:select', (_button: ButtonColored, chosen: PaletteColor) =>
      look.put_Color(ThemeColor.getRgbColor(chosen)),
    );

    const choose = new Button({ parentEl: this.place('choose'), cls: 'btn-text-default', caption: t.textChoose });
    choose.on('click', () => this.#pick(api));
    // The record holds a factor and the field a percentage: 0.5 is shown as 50, and 50 is stored
    // as 0.5. The mark for automatic size is passed through unconverted both ways, since scaling
    // it would turn it into an ordinary number.
    const percent = record.Scale === automaticSize ? automaticSize : Math.round(record.Scale * 100);
    this.numberField(
      'scale',
      percent,
      (scale) => record.put_Scale(scale === automaticSize ? automaticSize : scale / 100),
      { ...scales, defaultUnit: '%', allowAuto: true, autoText: t.textAutomatic, ariaLabel: t.textScale },
    );

    const layouts: readonly Choice<string>[] = [
      ['diagonal', t.textDiagonal],
      ['horizontal', t.textHorizontal],
    ];
    const layout = this.choiceField('layout', t.textLayout, layouts, layoutOf(record), (chosen) =>
      record.put_IsDiagonal(chosen === 'diagonal'),
    );
    // Any opacity below 255 ticks the box. An existing value such as 200 stays until the box is
    // used, which sets 127 or 255.
    this.checkField('pale', t.strPale, record.Opacity < opaque, (isOn) =>
      record.put_Opacity(isOn ? halfOpaque : opaque),
    );
    this.#show();
  }

  /**
   * The picture arrives through a callback, when the dialog may already be closed. The record
   * takes the name in either case, but the rows are refreshed only while there is a window.
   */
  #pick(api: TextEditorApi): void {
    api.pickPicture((name) => {
      this.#record.put_ImageUrl2(name);
      if (this.$window) this.#show();
    });
  }

  #show(): void {
    const { Type, ImageUrl } = this.#record;
    // The attribute lists kinds as numbers separated by spaces, so the current kind is compared as
    // a string. Rows without the attribute, like the choice of the kind itself, stay visible.
    for (const row of this.$window!.querySelectorAll<HTMLElement>('[data-kinds]'))
      row.hidden = !row.dataset['kinds']!.split(' ').includes(String(Type));
    const picture = this.place('watermark-picture') as HTMLImageElement;
    // The preview needs both the picture kind and a picture. Switching to text hides it but keeps
    // the address, so switching back shows it again.
    picture.hidden = Type !== Image || !ImageUrl;
    if (ImageUrl) picture.src = g_image_loader.getFullImageSrc2(ImageUrl);
  }
}
