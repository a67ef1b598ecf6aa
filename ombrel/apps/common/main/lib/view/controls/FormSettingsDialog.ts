/*
 * Builds the settings page of a form in a document and adds it to what the base dialog shows for a
 * control. The constructor first hands the markup to the base, then puts live fields into the
 * named places of that markup. Values reach the form's records in two ways: choices, boxes, colors
 * and numbers are written by the callbacks given to their fields, while plain texts stay in their
 * inputs until readForm collects them. The text fields depend on each other, so arrange reads the
 * records again and shows just the rows that suit them.
 */
import { TextFormFormatType as Format } from '#pravik/common/base/codes/binary/documentControls.ts';
import { MMToTwips, TwipsToMM } from '#pravik/common/base/units.ts';
import type { kwe_docs_api } from '#pravik/word/api/kwe_docs_api.ts';
import type { CContentControlPr } from '#pravik/word/controls/CContentControlPr.ts';
import type { CInlineLevelSdt } from '#pravik/word/controls/CInlineLevelSdt.ts';
import type { CSdtTextFormPr } from '#pravik/word/forms/formRecords.ts';
import type { FormSize } from '#pravik/word/forms/formSettings.ts';
import type { CheckBox } from '../../component/fields/CheckBox.ts';
import { html, type Markup } from '../../core/markup.ts';
import { type Choice, fieldRow } from '../FieldsDialog.ts';
import { ControlSettingsDialog, textRow } from './ControlSettingsDialog.ts';
import { formTexts as t } from './formTexts.ts';

const formats: readonly Choice<number>[] = [
  [Format.None, t.textAny],
  [Format.Digit, t.textDigits],
  [Format.Letter, t.textLetters],
  [Format.Mask, t.textMask],
  [Format.RegExp, t.textPattern],
];
const longestText = 10_000;
/** No role has this name. */
const everybody = ' ';

/** A text with suggestions. */
const suggested = (caption: string, name: string, value: string, known: readonly string[]): Markup =>
  html`<label class="setting"><span>${caption}</span><input type="text" class="form-control ${name}" value="${value}" list="${name}-known" spellcheck="false"><datalist id="${name}-known">${known.map((one) => html`<option value="${one}"></option>`)}</datalist></label>`;

/** Whether the form, or the frame around it, stands in a cell of a table. */
function isInCell(form: CInlineLevelSdt): boolean {
  // The frame's drawing comes first: if there is one, the paragraph that holds the drawing counts,
  // not the one inside the frame. A missing paragraph or parent ends as false through the
  // comparison with true.
  const paragraph = form.getFrameDrawing()?.Get_ParentParagraph() ?? form.Paragraph;
  return paragraph?.Parent?.IsTableCellContent() === true;
}

/** What a form is called, who must fill it in with what, and how large it is, besides what any control has. */
export class FormSettingsDialog extends ControlSettingsDialog {
  readonly #settings: CContentControlPr;
  #fitBox: CheckBox | null = null;

  constructor(api: kwe_docs_api, settings: CContentControlPr) {
    const form = settings.CC as CInlineLevelSdt;
    // A form can stand inside a main form. Size, frame and table cell are asked of the main one,
    // the label of the form itself. Without a main form both are the same.
    const main = form.GetMainForm() ?? form;
    const { TextFormPr: text, CheckBoxPr: box } = settings;
    const own = settings.FormPr!;
    const data = api.GetAllFormsData();
    // Only an undefined GroupKey makes a plain check box; an empty one still counts as a radio
    // button. Keys of radio buttons are suggested as groups, those of other forms as keys.
    const isRadio = box?.GroupKey !== undefined;
    const keysOf = (type: (name: string) => boolean): string[] =>
      data.filter((one) => type(one.type)).map(({ key }) => key);
    const roles = api.kwe_getFormRoles();
    const groups = keysOf((type) => type === 'radio');
    const others = keysOf((type) => type !== 'radio');
    // The conditions in this markup must match those of the field calls below. The place form-role
    // is there only if there are roles, and the length, format and fit places only for a text
    // form, so a call without its condition would look for a place that doesn't exist.
    super(api, settings, [
      {
        id: 'id-dlg-form',
        caption: t.textField,
        content: html`${isRadio && suggested(t.textGroup, 'form-group', box.GroupKey ?? '', groups)}
          ${
            isRadio
              ? textRow(t.textChoice, 'form-key', own.GetKey() ?? '')
              : suggested(t.textKey, 'form-key', own.GetKey() ?? '', others)
          }
          ${box && textRow(t.textLabel, 'form-label', form.GetCheckBoxLabel().trim())}
          ${textRow(t.textHelp, 'form-help', own.GetHelpText() ?? '')}
          <div class="form-required"></div>
          ${roles.length > 0 && fieldRow(t.textRole, 'form-role')}
          ${
            text &&
            html`${fieldRow(t.textLength, 'form-length')}<div class="form-comb"></div>
              <div class="comb-only">${fieldRow(t.textCellWidth, 'form-cell')}</div>
              ${fieldRow(t.textFormat, 'form-format')}
              <div class="format-only">${textRow('', 'form-format-value', text.GetFormat().val ?? '')}</div>
              <div class="symbols-only">${textRow(t.textSymbols, 'form-symbols', text.GetFormat().GetSymbols())}</div>
              <div class="form-lines"></div>`
          }
          ${fieldRow(t.textSize, 'form-size')}${text && html`<div class="form-fit"></div>`}
          ${fieldRow(t.textGround, 'form-ground')}${fieldRow(t.textLine, 'form-line')}`,
      },
    ]);
    // Private fields exist only once super has returned, so readForm must not run during the base
    // constructor: reading #settings there would throw.
    this.#settings = settings;
    this.setTitle(t.textSettings);
    this.checkField('form-required', t.textRequired, own.GetRequired(), (isOn) => own.SetRequired(isOn));
    if (roles.length) {
      const choices = [[everybody, t.textEverybody], ...roles.map(({ Name }) => [Name, Name] as const)] as const;
      // The blank name stands for no role in both directions: an empty role shows as everybody,
      // and choosing everybody trims ' ' to '' and stores null.
      this.choiceField('form-role', t.textRole, choices, own.GetRole() || everybody, (role) => {
        own.SetFieldMaster(null);
        own.SetRole(role.trim() || null);
      });
    }
    if (text) this.#addTextFields(text);
    const { ground, line } = api.kwe_getFormColors(settings);
    const themeColors = api.kwe_getThemeColors();
    // A null color means no ground: it turns the shading off, and a real color turns it on.
    this.colorField('form-ground', t.textGround, themeColors, ground, (color) => own.SetKweShd(color !== null, color));
    this.colorField('form-line', t.textLine, themeColors, line, (color) => api.kwe_setFormLine(settings, color));
    const sizes: Choice<FormSize>[] = [
      ['text', t.textSizeText],
      ['frame', t.textSizeFrame],
    ];
    if (isInCell(main)) sizes.push(['cell', t.textSizeCell]);
    const showFit = (isFixed: boolean): void => {
      if (text) this.place('form-fit').hidden = !isFixed;
    };
    // A form that isn't fixed yet gets the fit box ticked with frame or cell and cleared again
    // with text. In one that is fixed, the box keeps the person's own setting.
    this.choiceField('form-size', t.textSize, sizes, main.IsFixedForm() ? 'frame' : 'text', (size) => {
      settings.FormSize = size;
      showFit(size !== 'text');
      // What a frame has no room for would be neither seen nor printed.
      if (!main.IsFixedForm()) this.#fitBox?.setValue(size !== 'text');
    });
    showFit(main.IsFixedForm());
    // A new list needs items before all else: they stand on the page that all controls have.
    if ((settings.ComboBoxPr ?? settings.DropDownPr)?.ListItems.length === 0) this.setActiveCategory(1);
  }

  #addTextFields(text: CSdtTextFormPr): void {
    const format = text.GetFormat();
    const show = (name: string, isShown: boolean): void => {
      this.place(name).hidden = !isShown;
    };
    // Runs once at the start and again after each change of comb or format. The comparison relies
    // on the numbers of the formats: Mask and those above it take a value, Digit and Letter take
    // symbols, and None takes neither. Mask and pattern share one input, so its caption, empty in
    // the markup, is set here.
    const arrange = (): void => {
      show('comb-only', text.IsComb());
      show('format-only', format.GetType() >= Format.Mask);
      show('symbols-only', format.GetType() === Format.Digit || format.GetType() === Format.Letter);
      const caption = format.GetType() === Format.Mask ? t.textMaskValue : t.textPatternValue;
      this.place('format-only').querySelector('span')!.textContent = caption;
    };
    // The record keeps -1 for no limit, the field shows 0 for it. A typed 0 is stored as -1 and
    // comes back as Math.max(0, -1), which is 0; a typed 12 stays 12 both ways.
    const length = Math.max(0, text.GetMaxCharacters());
    const setLength = (typed: number): void => {
      text.MaxCharacters = typed || -1;
    };
    const options = {
      defaultUnit: '',
      allowDecimal: false,
      minValue: 0,
      maxValue: longestText,
      ariaLabel: t.textLength,
    };
    const lengthField = this.numberField('form-length', length, setLength, options);
    // The maximum is read back after SetComb, so that the length field agrees with the record
    // whatever the switch did to it.
    this.checkField('form-comb', t.textComb, text.IsComb(), (isOn) => {
      text.SetComb(isOn);
      lengthField.setValue(Math.max(0, text.GetMaxCharacters()), true);
      arrange();
    });
    // The record counts in twips and the field in millimeters: 10 mm are about 567 twips.
    this.lengthField('form-cell', t.textCellWidth, TwipsToMM(text.GetWidth()), (width) =>
      text.SetWidth(MMToTwips(width)),
    );
    // The text typed so far goes along with the new type, since the input itself writes nothing
    // until readForm.
    this.choiceField('form-format', t.textFormat, formats, format.GetType(), (type) => {
      format.SetType(type, this.textOf('form-format-value'));
      arrange();
    });
    this.checkField('form-lines', t.textMultiLine, text.IsMultiLine(), (isOn) => {
      text.MultiLine = isOn;
    });
    this.#fitBox = this.checkField('form-fit', t.textFit, text.AutoFit, (isOn) => {
      text.AutoFit = isOn;
    });
    arrange();
  }

  protected override readForm(): void {
    const { FormPr: own, TextFormPr: text, CheckBoxPr: box } = this.#settings;
    // An emptied key leaves the old one in force, so a form can't lose its key here. An emptied
    // help text, however, is stored as undefined.
    own!.SetKey(this.textOf('form-key').trim() || own!.GetKey());
    own!.SetHelpText(this.textOf('form-help') || undefined);
    if (box) {
      if (box.GroupKey !== undefined) box.GroupKey = this.textOf('form-group').trim() || box.GroupKey;
      // The constructor trims the label for its input and this puts the space back: "Yes" is
      // stored as " Yes", and an empty label stays empty without a space.
      const label = this.textOf('form-label').trim();
      // A space parts it from the box.
      this.#settings.CheckBoxLabel = label && ` ${label}`;
    }
    if (!text) return;
    const format = text.GetFormat();
    // Setting the same type again is how an edited mask or pattern reaches the record. The other
    // formats have no value to pass on and keep their symbols instead, which a mask or pattern
    // drops with undefined.
    if (format.GetType() >= Format.Mask) format.SetType(format.GetType(), this.textOf('form-format-value'));
    format.SetSymbols(format.GetType() < Format.Mask ? this.textOf('form-symbols') : undefined);
  }
}
