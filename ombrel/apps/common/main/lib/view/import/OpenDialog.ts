/*
 * Asks how a text is to be read and previews the result while the choices change. The constructor
 * builds the controls that suit the type and the source, guesses the delimiters and draws the
 * first preview. A change of encoding, delimiter or merging, or new separators, leads to
 * updatePreview(), which collects the choices in chosenOptions, reads the start of the text
 * through readText() and draws its rows. Pressing OK merely stores an answer; the caller's handler
 * gets it when the dialog closes.
 */
import { c_oKweError, c_oKweSelectionDialogType } from '#pravik/common/base/codes/editorNotices.ts';
import { knownCodePages } from '#pravik/common/textImport/codePages.ts';
import { guessSeparators, isOfNumbers, type NumberSeparators } from '#pravik/common/textImport/guessSeparators.ts';
import { kwe_CTextOptions } from '#pravik/common/textImport/kwe_CTextOptions.ts';
import { guessDelimiter, readRows } from '#pravik/common/textImport/readRows.ts';
import { Button } from '../../component/Button.ts';
import { CheckBox } from '../../component/fields/CheckBox.ts';
import { ComboBox } from '../../component/fields/ComboBox.ts';
import { InputField } from '../../component/fields/InputField.ts';
import { InputFieldBtn } from '../../component/fields/InputFieldBtn.ts';
import { Window } from '../../component/Window.ts';
import { html } from '../../core/markup.ts';
import { Common } from '../../core/namespaces.ts';
import type { importTextType } from '../../util/index.ts';
import { texts } from '../../util/Locale.ts';
import { AdvancedSeparatorDialog, type SeparatorValues } from './AdvancedSeparatorDialog.ts';
import { CellRangeDialog, type CellsApi } from './CellRangeDialog.ts';
import { codePageName } from './codePageNames.ts';
import { TextPreview } from './TextPreview.ts';

declare module '../../core/namespaces.ts' {
  interface CommonViews {
    OpenDialog: typeof OpenDialog;
  }
}

const t = texts('Common.Views.OpenDialog', {
  txtTitle: 'Text with columns',
  txtTitleText: 'Plain text',
  txtTitleColumns: 'Text to columns',
  txtEncoding: 'Encoding',
  txtDelimiters: 'Columns end at',
  txtTab: 'Tab',
  txtSemicolon: 'Semicolon',
  txtComma: 'Comma',
  txtSpace: 'Space',
  txtOther: 'Other sign',
  txtMerge: 'Several of them in a row end one column',
  txtPreview: 'Preview',
  txtAdvanced: 'Numbers and quotes…',
  txtDestRange: 'Put the columns at',
  txtSelectRange: 'Choose cells on the sheet',
  txtEmpty: 'This field is required',
  textInvalidRange: 'These are no cells',
});

/**
 * The position in this list names the place of a checkbox in the template: the semicolon at 1 goes
 * into "delimiter-1". The constructor goes through the same list again to fill these places.
 */
const usualDelimiters = [
  ['\t', 'txtTab'],
  [';', 'txtSemicolon'],
  [',', 'txtComma'],
  [' ', 'txtSpace'],
] as const;

/** So much of a text shows how it is made. */
const previewSize = 0x10000;
/**
 * Limits the rows that are drawn and also those from which guessSeparators() learns how numbers
 * are written.
 */
const previewRows = 100;

/** What the dialog asks of the engine. Only sheets have text of their own, and places for it. */
export interface TextImportApi {
  kwe_decodeBuffer(bytes: Uint8Array, codePage: number, callback: (text: string) => void): void;
  kwe_getDecimalSeparator(): string;
  kwe_getGroupSeparator(): string;
  /**
   * Optional, as an engine without sheets may lack it. Without it and without bytes in preview,
   * readText() never calls back.
   */
  kwe_TextImport?(codePage: number, callback: (text: string) => void, isPaste: boolean): void;
}

export interface OpenDialogOptions {
  type: Exclude<keyof typeof importTextType, 'DRM'>;
  api: TextImportApi;
  title?: string;
  /** What is known of the text. */
  settings?: Partial<kwe_CTextOptions>;
  /** The bytes of a file, or the first of them. */
  preview?: Uint8Array;
  /** Where the columns go on a sheet, to begin with. */
  range?: { readonly api: CellsApi; readonly start: string };
  /** Null for the options: the person does not want the text. */
  handler(options: kwe_CTextOptions | null, range: string): void;
}

/** Asks how a plain text becomes a document, or columns of cells, and shows what comes of it. */
export class OpenDialog extends Window {
  private readonly type: OpenDialogOptions['type'];
  private readonly api: TextImportApi;
  private readonly settings: kwe_CTextOptions;
  private readonly source: Uint8Array | undefined;
  private readonly range: OpenDialogOptions['range'];
  private readonly preview: TextPreview;
  /**
   * This and the other controls that start as null stay so when the type or the options don't call
   * for them. The methods below therefore have to allow for null.
   */
  private readonly cmbEncoding: ComboBox | null = null;
  private readonly delimiterCheckboxes: readonly { readonly cmp: CheckBox; readonly delimiter: string }[] = [];
  private readonly inputDelimiter: InputField | null = null;
  private readonly chMerge: CheckBox | null = null;
  private readonly btnAdvanced: Button | null = null;
  private readonly txtDestRange: InputFieldBtn | null = null;
  private separatorOptions: SeparatorValues | null = null;
  /** How the text writes its numbers, as far as it shows. */
  private ownSeparators: NumberSeparators | null = null;
  /** The place that was chosen on the sheet last. */
  private dataDestValid = '';
  /**
   * Starts as a refusal. Only an OK with a valid range replaces it, so closing the dialog in
   * another way reports null.
   */
  private answer: [options: kwe_CTextOptions | null, range: string] = [null, ''];

  constructor({ type, api, title, settings = {}, preview, range, handler }: OpenDialogOptions) {
    const hasColumns = type !== 'TXT';
    const usualTitle = type === 'TXT' ? t.txtTitleText : type === 'Columns' ? t.txtTitleColumns : t.txtTitle;
    super({
      title: title ?? usualTitle,
      cls: 'open-dlg',
      width: 460,
      buttons: ['ok', 'cancel'],
      tpl: html`<div class="dialog-fields stacked">
        ${preview && html`<label><span>${t.txtEncoding}</span><span class="text-encoding"></span></label>`}
        ${
          hasColumns &&
          html`<fieldset><legend>${t.txtDelimiters}</legend><div class="text-delimiters">${usualDelimiters.map(
            (_, at) => html`<span class="delimiter-${at}"></span>`,
          )}<span class="delimiter-other"></span></div><span class="delimiter-merge"></span></fieldset>`
        }
        <div class="text-preview-label">${t.txtPreview}</div><div class="text-preview" dir="auto" tabindex="0" role="img" aria-label="${t.txtPreview}"></div>
        ${hasColumns && html`<span class="text-advanced"></span>`}
        ${range && html`<label><span>${t.txtDestRange}</span><span class="text-range"></span></label>`}
      </div>`,
      handler: (result) => {
        // Leaves the answer untouched. isRangeValid() has by then shown the error and moved the
        // focus to the field.
        if (result === 'ok' && !this.isRangeValid()) return true;
        if (result === 'ok') this.answer = [this.chosenOptions, this.txtDestRange?._input.value.trim() ?? ''];
        return false;
      },
    });
    this.type = type;
    this.api = api;
    this.source = preview;
    this.range = range;
    // Has to exist before the controls below: makeEncodings() takes its first code page from here,
    // and readText() does so when there is no list of encodings.
    this.settings = new kwe_CTextOptions(settings);
    this.render();
    this.preview = new TextPreview(this.getChild('.text-preview')!);
    // Bytes need an encoding to become text, so the list appears only with them. It is made before
    // the delimiters are guessed, because that guess already reads the text with the chosen code
    // page.
    if (preview) this.cmbEncoding = this.makeEncodings();
    if (hasColumns) {
      const update = (): void => this.updatePreview();
      this.delimiterCheckboxes = usualDelimiters.map(([delimiter, name], at) => {
        const cmp = new CheckBox({ el: this.getChild(`.delimiter-${at}`), labelText: t[name] });
        cmp.on('change', update);
        return { cmp, delimiter };
      });
      this.inputDelimiter = new InputField({
        el: this.getChild('.delimiter-other'),
        maxLength: 1,
        placeHolder: t.txtOther,
        ariaLabel: t.txtOther,
      });
      this.inputDelimiter._input.addEventListener('input', update);
      this.chMerge = new CheckBox({ el: this.getChild('.delimiter-merge'), labelText: t.txtMerge });
      this.chMerge.on('change', update);
      this.btnAdvanced = new Button({ caption: t.txtAdvanced, cls: 'link-btn', canFocused: true });
      this.btnAdvanced.render(this.getChild('.text-advanced')!);
      this.btnAdvanced.on('click', () => this.onAdvancedClick());
      this.guessDelimiters(settings.delimiters);
    }
    if (range) {
      this.txtDestRange = new InputFieldBtn({
        el: this.getChild('.text-range'),
        value: range.start,
        ariaLabel: t.txtDestRange,
        btnHint: t.txtSelectRange,
      });
      // The starting range counts as the last good one until somebody picks another.
      this.dataDestValid = range.start;
      this.txtDestRange.on('button:click', () => this.onSelectData());
    }
    // Whoever hears the answer may have something to say, too.
    this.on('close', () => handler(...this.answer));
    this.updatePreview();
  }

  private makeEncodings(): ComboBox {
    const combo = new ComboBox({
      el: this.getChild('.text-encoding'),
      editable: false,
      search: true,
      takeFocusOnClose: true,
      menuStyle: 'max-height: 240px; min-width: 100%;',
      ariaLabel: t.txtEncoding,
      data: knownCodePages.map((value) => ({ value, displayValue: codePageName(value) })),
    });
    combo.setValue(this.settings.kwe_getCodePage());
    combo.on('selected', () => this.updatePreview());
    return combo;
  }

  /**
   * Sets the checkboxes and the field for another sign. Delimiters that the caller knows win over
   * the guess, even if they are an empty string. With ";|" known, the semicolon is ticked and "|"
   * goes into the field.
   */
  private guessDelimiters(known?: string): void {
    this.readText((text) => {
      // Used for the type 'Columns'. Cells that hold just numbers get no delimiter. Otherwise the
      // guessed sign is taken if the text has it, and a space if not: where the guess is a comma,
      // "red green" is split at the space.
      const likely = guessDelimiter(text);
      // Texts of cells that are to be split have words, if nothing else; numbers are only to be read anew.
      const ofCells = isOfNumbers(text.split(/[\r\n]+/), likely) ? '' : text.includes(likely) ? likely : ' ';
      const delimiters = known ?? (this.type === 'Columns' ? ofCells : likely);
      for (const { cmp, delimiter } of this.delimiterCheckboxes) cmp.setValue(delimiters.includes(delimiter), true);
      // The first sign without a checkbox of its own. The field holds one character, so further
      // ones don't show.
      const other = Array.from(delimiters).find((sign) => !usualDelimiters.some(([usual]) => usual === sign));
      this.inputDelimiter?.setValue(other ?? '');
    });
  }

  /**
   * Lists the controls in the order in which they stand in the dialog. Those that were not made
   * are null and drop out at the end.
   */
  override getFocusedComponents(): ReturnType<Window['getFocusedComponents']> {
    const { cmbEncoding, delimiterCheckboxes, inputDelimiter, chMerge, btnAdvanced, txtDestRange } = this;
    const boxes = delimiterCheckboxes.map(({ cmp }) => cmp);
    return [
      cmbEncoding,
      ...boxes,
      inputDelimiter,
      chMerge,
      btnAdvanced,
      txtDestRange,
      ...this.getFooterButtons(),
    ].filter((control) => control !== null);
  }

  override show(x?: number, y?: number): this {
    super.show(x, y);
    // On a touch device, focus in a field could bring up the on-screen keyboard over the dialog.
    const isTouch = matchMedia('(pointer: coarse)').matches;
    // The range comes first, then the encoding, then the first checkbox. Plain text without a
    // range or bytes has none of them, and nothing is focused.
    const first = this.txtDestRange?._input ?? this.cmbEncoding?._input ?? this.delimiterCheckboxes[0]?.cmp.$chk;
    // At once: later it would take the keys from another field that somebody has gone to.
    if (!isTouch) first?.focus();
    return this;
  }

  // The text

  private get codePage(): number {
    // The list decides while it exists and is enabled; otherwise the code page from the settings
    // holds.
    const { cmbEncoding, settings } = this;
    return cmbEncoding && !cmbEncoding.disabled ? Number(cmbEncoding.getValue()) : settings.kwe_getCodePage();
  }

  /**
   * Gives the callback the beginning of the text. Bytes are cut to 65536 before they are decoded,
   * text from the engine to 65536 characters after it arrives.
   */
  private readText(textCallback: (text: string) => void): void {
    const { api, codePage, source, type } = this;
    if (source) api.kwe_decodeBuffer(source.subarray(0, previewSize), codePage, textCallback);
    else api.kwe_TextImport?.(codePage, (text) => textCallback(text.slice(0, previewSize)), type === 'Paste');
  }

  /** The options as they are chosen now. */
  private get chosenOptions(): kwe_CTextOptions {
    const { delimiterCheckboxes, inputDelimiter, chMerge, separatorOptions, settings, codePage } = this;
    const delimiters = delimiterCheckboxes.filter(({ cmp }) => cmp.isChecked()).map(({ delimiter }) => delimiter);
    // What somebody confirmed in the separator dialog comes first, then what the last preview
    // showed, then the settings given at the start. Before the first preview ownSeparators is null
    // and the settings apply.
    const {
      decimal,
      thousands: group,
      qualifier,
    } = separatorOptions ?? {
      decimal: this.ownSeparators?.decimal ?? settings.decimal,
      thousands: this.ownSeparators?.group ?? settings.group,
      qualifier: settings.kwe_getTextQualifier(),
    };
    // The settings are spread first, so that the choices after them win and the remaining settings
    // pass through unchanged. With Tab and Comma ticked and "|" typed, the delimiters are a tab,
    // "," and "|". Plain text has no such controls and gets no delimiters.
    return new kwe_CTextOptions({
      ...settings,
      codePage,
      delimiters: delimiters.join('') + (inputDelimiter?._input.value ?? ''),
      isMerging: chMerge?.isChecked() ?? false,
      decimal,
      group,
      qualifier,
    });
  }

  private updatePreview(): void {
    const options = this.chosenOptions;
    this.readText((text) => {
      const rows: string[][] = [];
      // A carriage return takes a following line feed with it, so "a\r\nb" makes two rows and not
      // three. The preview gets each line as a row with one column.
      if (this.type === 'TXT') rows.push(...text.split(/\r\n?|\n/, previewRows).map((line) => [line]));
      else
        for (const row of readRows(text, options)) {
          rows.push(row);
          if (rows.length === previewRows) break;
        }
      // Kept for later: chosenOptions reads it when OK is pressed, and onAdvancedClick() proposes
      // it.
      this.ownSeparators = guessSeparators(rows, options.delimiters);
      this.preview.previewCallback(rows);
    });
  }

  private onAdvancedClick(): void {
    const { api, settings, separatorOptions, ownSeparators } = this;
    // Values confirmed earlier come back as they were. Otherwise an empty guess falls through to
    // the settings and then to the engine's own separators.
    const props = separatorOptions ?? {
      decimal: ownSeparators?.decimal || settings.decimal || api.kwe_getDecimalSeparator(),
      thousands: ownSeparators?.group || settings.group || api.kwe_getGroupSeparator(),
      qualifier: settings.kwe_getTextQualifier(),
    };
    const dialog = new AdvancedSeparatorDialog({
      props,
      handler: (result, { decimal, thousands, qualifier }) => {
        if (result !== 'ok') return;
        // An emptied separator field keeps the value it started with, while the qualifier is taken
        // as it is, because "Nothing" is a real choice. From now on these values outrank the
        // guesses of later previews.
        this.separatorOptions = {
          decimal: decimal || props.decimal,
          thousands: thousands || props.thousands,
          qualifier,
        };
        this.updatePreview();
      },
    });
    // Also runs after a cancel, so the keyboard continues from the button that opened the dialog.
    dialog.on('close', () => this.btnAdvanced?.btnEl.focus());
    dialog.show();
  }

  // The place on the sheet

  private onSelectData(): void {
    const { range, txtDestRange } = this;
    if (!range || !txtDestRange) return;
    const text = txtDestRange._input.value.trim();
    const type = c_oKweSelectionDialogType.Chart;
    // Only a range that the engine accepts is offered to the picker. For a typed text that it
    // rejects, the picker starts with the last good range instead.
    const isKnown = text !== '' && range.api.kwe_checkDataRange(type, text) === c_oKweError.ID.No;
    const picker = new CellRangeDialog({
      handler: (dialog, result) => {
        if (result !== 'ok') return;
        // CellRangeDialog has checked this text before it calls the handler with "ok", so it can
        // serve as the last good range.
        this.dataDestValid = dialog.getSettings();
        txtDestRange.setValue(this.dataDestValid);
        txtDestRange.checkValidate();
      },
    });
    // Brings this dialog back after a cancel as well as after OK. The range field gets the focus
    // after show(), which picks its own first control.
    picker.on('close', () => {
      this.show();
      txtDestRange._input.focus();
    });
    const place = [this.getLeft(), this.getTop()] as const;
    // Hidden and not closed: closing would send the caller the answer while somebody is still
    // picking cells. The position is read beforehand, so that the picker opens where this dialog
    // stood.
    this.hide();
    picker.show(...place);
    picker.setSettings({ api: range.api, range: isKnown ? text : this.dataDestValid, type });
  }

  /**
   * True without a range field, as there is nothing to check then. An empty field and a rejected
   * range get different messages.
   */
  private isRangeValid(): boolean {
    const { range, txtDestRange } = this;
    if (!range || !txtDestRange) return true;
    const text = txtDestRange._input.value.trim();
    const isValid =
      text !== '' && range.api.kwe_checkDataRange(c_oKweSelectionDialogType.Chart, text) === c_oKweError.ID.No;
    if (isValid) return true;
    txtDestRange.showError([text === '' ? t.txtEmpty : t.textInvalidRange]);
    txtDestRange._input.focus();
    return false;
  }
}

Common.Views.OpenDialog = OpenDialog;
