/*
 * Lets people choose a number format by category and a few questions, or by its code, and hands
 * the resulting code to the caller's handler. A new category, symbol, language, number of decimals
 * or separator setting takes one path: a request is built, the api gives the codes for it, the
 * lists that depend on them are refilled, and one code becomes the format. Picking an entry of a
 * list or typing a code skips the request and sets the format directly. The present category, code
 * and description are shared by these steps, so the constructor sets them before it makes the
 * fields and fills the fields last.
 */
import { type numberFormatApi, sampleOf } from '#pravik/common/api/numberFormatApi.ts';
import { g_aCultureInfos } from '#pravik/common/numbers/cultureTable.ts';
import {
  c_oKweNumFormatType,
  cultureOfTag,
  fromLocalCode,
  g_oLCID,
  kwe_CFormatCellsInfo,
  oNumFormatCache,
  ownCurrency,
  toLocalCode,
} from '#pravik/common/numbers/index.ts';
import type { CheckBox } from '../component/fields/CheckBox.ts';
import { ComboBox } from '../component/fields/ComboBox.ts';
import { InputField } from '../component/fields/InputField.ts';
import type { MetricSpinner } from '../component/fields/MetricSpinner.ts';
import { ListView } from '../component/lists/ListView.ts';
import { DataViewStore, type ItemRecord } from '../component/stores.ts';
import { html, type Markup } from '../core/markup.ts';
import { Common } from '../core/namespaces.ts';
import { LanguageInfo } from '../util/LanguageInfo.ts';
import { texts } from '../util/Locale.ts';
import { type Choice, FieldsDialog, fieldRow } from './FieldsDialog.ts';

/**
 * Merges the class into the type of the shared namespace, without which the assignment at the end
 * of the module would not compile.
 */
declare module '../core/namespaces.ts' {
  interface CommonViews {
    FormatSettingsDialog: typeof FormatSettingsDialog;
  }
}

const t = texts('Common.Views.FormatSettingsDialog', {
  textTitle: 'Number format',
  textCategory: 'Category',
  textSample: 'Sample',
  textDecimal: 'Decimal places',
  textSeparator: 'Separate thousands',
  textSymbols: 'Currency symbol',
  textNegative: 'Negative numbers',
  textFormat: 'Format',
  textLanguage: 'Language',
  textCode: 'Format code',
  textLinked: 'As the source has it',
  txtGeneral: 'General',
  txtNumber: 'Number',
  txtCurrency: 'Currency',
  txtAccounting: 'Accounting',
  txtDate: 'Date',
  txtTime: 'Time',
  txtPercentage: 'Percent',
  txtFraction: 'Fraction',
  txtScientific: 'Scientific',
  txtText: 'Text',
  txtCustom: 'Custom',
  txtNone: 'None',
});

const types = c_oKweNumFormatType;
/**
 * The order here is the order in the list. The second part is a key of the texts above, looked up
 * when the dialog is made; `as const` keeps it a literal so that the lookup is typed.
 */
const categories = [
  [types.General, 'txtGeneral'],
  [types.Number, 'txtNumber'],
  [types.Currency, 'txtCurrency'],
  [types.Accounting, 'txtAccounting'],
  [types.Date, 'txtDate'],
  [types.Time, 'txtTime'],
  [types.Percent, 'txtPercentage'],
  [types.Fraction, 'txtFraction'],
  [types.Scientific, 'txtScientific'],
  [types.Text, 'txtText'],
  [types.Custom, 'txtCustom'],
] as const;

/** Which fields a category has. */
const fieldsOf: Readonly<Partial<Record<c_oKweNumFormatType, readonly string[]>>> = {
  [types.Number]: ['decimal', 'separator', 'negative'],
  [types.Currency]: ['decimal', 'symbols', 'negative'],
  [types.Accounting]: ['decimal', 'symbols'],
  [types.Date]: ['language', 'formats'],
  [types.Time]: ['language', 'formats'],
  [types.Percent]: ['decimal'],
  [types.Fraction]: ['formats'],
  [types.Scientific]: ['decimal'],
  [types.Custom]: ['code', 'formats'],
};
/**
 * Each name is also the class of a control's place and, with `-row` added, that of the element
 * that is hidden or shown. A new name needs such a row in the template.
 */
const fieldNames = ['decimal', 'separator', 'symbols', 'negative', 'language', 'formats', 'code'] as const;

/** Symbols that belong to no language: those that many have, and the codes of banks. */
const freeSymbols = ['€', '$', '£', '¥', '₽', '₴', '₹', 'EUR', 'USD', 'GBP', 'CHF', 'JPY', 'CNY', 'RUB'];
/** People of more countries than those in the list of languages have a sign for their money. */
const currencySigns = (): string[] =>
  Object.values(g_aCultureInfos).flatMap(({ CurrencySymbol }) =>
    /^\p{Sc}$/u.test(CurrencySymbol) ? CurrencySymbol : [],
  );
/**
 * A number, so it is not taken for a symbol, and falsy, so a request turns it into false, which is
 * no language either.
 */
const noSymbol = 0;
/**
 * Set whenever a category is chosen, and used where the field of decimals gives no number.
 */
const usualDecimals = 2;
const mostDecimals = 30;

/**
 * The class names are those that `place` looks up. The place for the tick is there only if
 * `isLinkable`, the same condition under which the constructor makes its box.
 */
const template = (isLinkable: boolean): Markup => html`<div class="setting-columns">
    ${fieldRow(t.textCategory, 'category')}
    <div class="setting"><span>${t.textSample}</span><output class="example"></output></div>
  </div>
  <div class="format-fields">
    <div class="setting-columns">
      <div class="setting decimal-row"><span>${t.textDecimal}</span><span class="decimal"></span></div>
      <div class="setting symbols-row"><span>${t.textSymbols}</span><span class="symbols"></span></div>
      <div class="setting negative-row"><span>${t.textNegative}</span><span class="negative"></span></div>
      <div class="setting language-row"><span>${t.textLanguage}</span><span class="language"></span></div>
    </div>
    <div class="setting-checks separator-row"><div class="separator"></div></div>
    <div class="setting code-row"><span>${t.textCode}</span><span class="code"></span></div>
    <div class="setting formats-row"><span>${t.textFormat}</span><div class="formats"></div></div>
  </div>
  ${isLinkable && html`<div class="setting-checks"><div class="linked"></div></div>`}`;

type FormatApi = Pick<typeof numberFormatApi, 'kwe_getFormatCells' | 'kwe_getLocaleExample'>;

export interface ChosenFormat {
  readonly format: string;
  /** It is that of the cells that the numbers come from. */
  readonly linked: boolean;
  /** Somebody has chosen it here, be it the one that was shown: other cells may have had another one. */
  readonly isChosen: boolean;
}

export interface FormatSettingsOptions {
  readonly api: FormatApi;
  /** Offers to take the format from the source of the numbers. */
  readonly linked?: boolean;
  readonly props: {
    readonly format: string;
    readonly formatInfo?: kwe_CFormatCellsInfo;
    /** Whose dates and currencies come first: a tag or a number; that of the region if left out. */
    readonly langId?: string | number;
    /** What has the format, if it can take it from the source of its numbers. */
    readonly chartFormat?: { getSourceLinked(): boolean };
  };
  /** Gets "ok" with what was chosen, or "cancel". */
  handler(result: string, settings?: ChosenFormat): void;
}

/**
 * The value is the number of the language, while plain symbols are texts. The type of the value
 * alone tells later which of the two was chosen.
 */
const symbolsOfLanguages = (): Choice<string | number>[] =>
  LanguageInfo.getRegionalData().map(({ value, displayValue }) => [
    value,
    `${g_aCultureInfos[value]?.CurrencySymbol ?? ''} ${displayValue}`,
  ]);

/** Chooses a number format: by its category and a few questions, or by its code. */
export class FormatSettingsDialog extends FieldsDialog {
  /**
   * Decides which rows are seen, which type a request carries and which number the examples show.
   */
  FormatType: c_oKweNumFormatType;
  /**
   * The code that "ok" hands over. It is kept in its general form; only the field for the code and
   * the list of custom codes show it in local form.
   */
  Format: string;
  FormatInfo: kwe_CFormatCellsInfo;
  readonly spnDecimal: MetricSpinner;
  readonly chSeparator: CheckBox;
  readonly cmbSymbols: ComboBox;
  readonly cmbNegative: ComboBox;
  readonly listType: ListView;
  readonly lblExample: HTMLElement;
  /**
   * Null where no link to a source is offered; the result then says that the format isn't linked.
   */
  readonly chLinked: CheckBox | null;
  readonly #api: FormatApi;
  readonly #language: ComboBox;
  readonly #code: InputField;
  /**
   * The language selected at first in the list of languages, and the fallback for money where the
   * region gives no currency of its own.
   */
  readonly #langId: number;
  /**
   * Filling the fields at the start leaves this false, so "ok" without a choice can be told from a
   * choice of the same code. Once true, it stays so.
   */
  #isChosen = false;

  constructor({ api, linked = false, props, handler }: FormatSettingsOptions) {
    // A local variable, because the handler below is written before `super` returns, and both it
    // and the listener for closing must share it.
    let isApplied = false;
    super({
      title: t.textTitle,
      contentWidth: 400,
      contentStyle: 'min-height: 330px',
      pages: [{ id: 'id-format-settings', caption: t.textTitle, content: template(linked) }],
      handler: (result) => {
        // Other results are not passed on from here: the listener for closing reports them as
        // "cancel", so they aren't reported twice.
        if (result !== 'ok') return;
        isApplied = true;
        // Hides the option of the same name: that one says whether the box exists, this one
        // whether it is ticked.
        const linked = this.chLinked?.isChecked() ?? false;
        handler(result, { format: this.Format, linked, isChosen: this.#isChosen });
      },
    });
    // Covers each way of closing the dialog without "ok", not just its button.
    this.on('close', () => {
      if (!isApplied) handler('cancel');
    });
    this.#api = api;
    // The first fallback is for a language left out, the second for one that `cultureOfTag`
    // doesn't find.
    this.#langId = cultureOfTag(props.langId ?? g_oLCID) ?? g_oLCID;
    // An empty text counts as General too, which `??` would let through.
    this.Format = props.format || 'General';
    // The order matters: the description is read from the code unless the caller gave one, and the
    // category is read from the description.
    this.FormatInfo = props.formatInfo ?? oNumFormatCache.get(this.Format).getTypeInfo();
    this.FormatType = this.FormatInfo.kwe_getType();
    this.lblExample = this.place('example');
    this.choiceField(
      'category',
      t.textCategory,
      categories.map(([type, caption]) => [type, t[caption]] as const),
      this.FormatType,
      (type) => this.onFormatTypeSelect(type),
    );
    const range = {
      defaultUnit: '',
      minValue: 0,
      maxValue: mostDecimals,
      allowDecimal: false,
      ariaLabel: t.textDecimal,
    };
    // The value is only a start; `#showFormat` replaces it. The callback reads `this.spnDecimal`
    // when it runs, by which time it is assigned.
    this.spnDecimal = this.numberField('decimal', usualDecimals, () => this.onDecimalChange(this.spnDecimal), range);
    this.chSeparator = this.checkField('separator', t.textSeparator, false, () =>
      this.onSeparatorChange(this.chSeparator),
    );
    // The symbol of the present format must be in the list to be selectable. A missing one becomes
    // an empty array, which `flatMap` drops: '₺' and null give just '₺'.
    const own = [this.FormatInfo.kwe_getCurrencySymbol(), ownCurrency()].flatMap((symbol) => symbol || []);
    // The set keeps the first of equal symbols, so '€' stays at the head of the list although the
    // table of cultures can give it again.
    const symbols: Choice<string | number>[] = [
      [noSymbol, t.txtNone],
      ...Array.from(new Set([...freeSymbols, ...currencySigns(), ...own]), (symbol) => [symbol, symbol] as const),
      ...symbolsOfLanguages(),
    ];
    this.cmbSymbols = this.choiceField('symbols', t.textSymbols, symbols, null, (value) =>
      this.onSymbolsSelect(this.cmbSymbols, { value }),
    );
    // Made here and not by `choiceField`, as its entries need a template that can show them in
    // red. It has no data yet; `#fillNegative` gives it new entries with each set of codes.
    this.cmbNegative = new ComboBox({
      el: this.place('negative'),
      editable: false,
      ariaLabel: t.textNegative,
      itemTemplate: (record) =>
        html`<li id="${record.get('id')}"><a tabindex="-1" role="menuitemcheckbox" aria-checked="false" class="${record.get('isRed') && 'negative-red'}">${record.get('displayValue')}</a></li>`,
    });
    this.cmbNegative.on('selected', (_combo: ComboBox, { value }: { value: string }) => this.#choose(value));
    const languages = LanguageInfo.getRegionalData().map(({ value, displayValue }) => [value, displayValue] as const);
    this.#language = this.choiceField('language', t.textLanguage, languages, this.#langId, (lcid) =>
      this.onSelectLang(lcid),
    );
    this.listType = new ListView({
      el: this.place('formats'),
      ariaLabel: t.textFormat,
      store: new DataViewStore(),
      itemTemplate: ({ displayValue }) => html`<span>${displayValue}</span>`,
    });
    // Serves both events below, so that a click on the entry already selected counts as a choice
    // as well. Running twice for one click does no more than running once.
    const choose = (_list: ListView, _view: unknown, record: ItemRecord): void =>
      this.#choose(String(record.get('value')));
    this.listType.on({ 'item:select': choose, 'item:click': choose });
    this.#code = new InputField({ el: this.place('code'), ariaLabel: t.textCode, spellcheck: false });
    // Follows each keystroke. An emptied field means General, and the second argument keeps
    // `#choose` from rewriting the text while it is being typed.
    this.#code._input.addEventListener('input', () =>
      this.#choose(fromLocalCode(this.#code._input.value) || 'General', true),
    );
    // Nothing happens on a change: the tick is read when "ok" is pressed.
    this.chLinked = linked
      ? this.checkField('linked', t.textLinked, props.chartFormat?.getSourceLinked() ?? false, () => undefined)
      : null;
    // Comes last because it writes to the controls made above.
    this.#showFormat();
  }

  /** Shows the format that the numbers have, as far as a category has fields for it. */
  #showFormat(): void {
    const { FormatInfo: info, Format } = this;
    this.#showFields();
    this.spnDecimal.setValue(info.kwe_getDecimalPlaces(), true);
    this.chSeparator.setValue(info.kwe_getSeparator(), true);
    // A number here is a language; other values leave `culture` undefined, and the list of
    // languages then keeps what the constructor selected.
    const language = info.kwe_getSymbol();
    // Dates as the system has them are of no language in the list.
    const culture = typeof language === 'number' ? g_aCultureInfos[language] : undefined;
    // The language that a symbol is written for says where it stands, too.
    if (culture?.CurrencySymbol === info.kwe_getCurrencySymbol()) info.kwe_setCurrencySymbol(null);
    // A symbol of its own goes first, then the language, then none. If a format has '€' and a
    // language whose sign is '€', the line above has cleared the symbol, so the entry of the
    // language is selected.
    this.cmbSymbols.setValue(info.kwe_getCurrencySymbol() ?? (language || noSymbol));
    if (culture) this.#language.setValue(language, culture.Name);
    // Asked only after the symbol may have been cleared, since the codes depend on the description
    // as it is now.
    const codes = this.#api.kwe_getFormatCells(info);
    // A code that no list has stands for itself.
    if (!codes.includes(Format)) codes.unshift(Format);
    // Both lists are filled whatever the category; `#showFields` has settled which of them is
    // seen.
    this.#fillNegative(codes, Format);
    this.#fillFormats(codes, Format);
    this.#code.setValue(toLocalCode(Format));
    this.#showExample();
  }

  #showFields(): void {
    // General and Text have no entry, so the empty list hides all the rows.
    const shown = fieldsOf[this.FormatType] ?? [];
    for (const name of fieldNames) this.place(`${name}-row`).hidden = !shown.includes(name);
  }

  #showExample(): void {
    this.lblExample.textContent = this.#api.kwe_getLocaleExample(this.Format);
  }

  /**
   * Unlike the sample at the top, this passes a number that suits the category, so entries of
   * dates and of fractions each show something fitting.
   */
  #example(code: string): string {
    return this.#api.kwe_getLocaleExample(code, sampleOf(this.FormatType));
  }

  /** The negative numbers of some codes are red. */
  #fillNegative(codes: readonly string[], chosen = codes[0]): void {
    // The same number for all categories, so the entries differ only in how their codes write it.
    const number = sampleOf(types.Number);
    this.cmbNegative.setData(
      codes.map((value) => ({
        value,
        displayValue: this.#api.kwe_getLocaleExample(value, number),
        isRed: /\[Red\]/i.test(value),
      })),
    );
    // Must come before the painting, which reads the selected record.
    this.cmbNegative.setValue(chosen);
    this.#paintNegative();
  }

  #paintNegative(): void {
    // The template colours only the entries of the open list; the closed box needs the class on
    // its input. With no record selected the red is taken away.
    const isRed = this.cmbNegative.getSelectedRecord()?.get('isRed') === true;
    this.cmbNegative._input.classList.toggle('negative-red', isRed);
  }

  #fillFormats(codes: readonly string[], chosen = codes[0]): void {
    // Custom codes are listed as codes in local form, since people choose them by how they are
    // written; other categories list examples.
    const isCode = this.FormatType === types.Custom;
    const { listType } = this;
    listType.store.reset(
      codes.map((value) => ({ value, displayValue: isCode ? toLocalCode(value) : this.#example(value) })),
    );
    // Found by the code, not by what is shown: two codes can give the same example.
    const record = listType.store.findWhere({ value: chosen });
    listType.selectRecord(record, true);
    listType.scrollToRecord(record);
  }

  /**
   * A format chosen here is no longer that of the source, so the tick goes. Without a box this
   * does nothing.
   */
  #unlink(): void {
    this.chLinked?.setValue(false, true);
  }

  /** A code was chosen from a list, or typed. */
  #choose(code: string, isTyped = false): void {
    // Set before the sample is drawn, which reads it. The lists keep their entries, so people can
    // go on choosing among them.
    this.Format = code;
    this.#isChosen = true;
    if (!isTyped) this.#code.setValue(toLocalCode(code));
    this.#paintNegative();
    this.#unlink();
    this.#showExample();
  }

  #request(decimalPlaces: number, separator = false, symbol: unknown = false): kwe_CFormatCellsInfo {
    // A new object each time, so the description kept from before isn't changed while codes are
    // being asked for.
    const request = new kwe_CFormatCellsInfo();
    request.kwe_setType(this.FormatType);
    request.kwe_setDecimalPlaces(decimalPlaces);
    request.kwe_setSeparator(separator);
    // A text is a currency symbol, anything else a language: '€' is set as the symbol, while 0 and
    // null both end as false, which means no language.
    if (typeof symbol === 'string') request.kwe_setCurrencySymbol(symbol);
    else request.kwe_setSymbol(Number(symbol) || false);
    return request;
  }

  /** Takes the first code that a request gives. */
  #take(request: kwe_CFormatCellsInfo, codes: readonly string[]): void {
    this.FormatInfo = request;
    // If the api gives no codes, the format falls back to General.
    this.Format = codes[0] ?? 'General';
    this.#isChosen = true;
    this.#code.setValue(toLocalCode(this.Format));
    this.#showExample();
  }

  /**
   * Starts the category afresh with two decimals and no separator, both in the fields and in the
   * request, so that the two agree.
   */
  onFormatTypeSelect(type: c_oKweNumFormatType): void {
    this.FormatType = type;
    const isMoney = type === types.Currency || type === types.Accounting;
    // Must precede the reading of the symbol below. "None" is 0 and so counts as no choice: money
    // gets the region's currency, or else the language. A symbol chosen earlier is kept, for
    // instance on going from Currency to Accounting.
    if (isMoney && !this.cmbSymbols.getValue()) this.cmbSymbols.setValue(ownCurrency() ?? this.#langId, '');
    const isDate = type === types.Date || type === types.Time;
    this.spnDecimal.setValue(usualDecimals, true);
    this.chSeparator.setValue(false, true);
    // Money sends the chosen symbol or language, dates and times the language of their own list,
    // the rest neither.
    const symbol = isMoney ? this.cmbSymbols.getValue() : isDate ? this.#language.getValue() : false;
    const request = this.#request(usualDecimals, false, symbol);
    const codes = this.#api.kwe_getFormatCells(request);
    // A code of one's own is most often the present one with a change.
    const chosen = type === types.Custom ? this.Format : codes[0];
    // The kept code is put first if the api doesn't list it; otherwise the list would have no
    // entry to select for it.
    if (chosen !== undefined && !codes.includes(chosen)) codes.unshift(chosen);
    this.#showFields();
    this.#fillNegative(codes);
    this.#fillFormats(codes, chosen);
    // `#take` uses only the first code, so the chosen one is passed alone. For Custom that keeps
    // the present format even where it stands further down the list.
    this.#take(request, chosen === undefined ? codes : [chosen]);
    this.#unlink();
  }

  /** A text is a currency symbol, a number the language whose symbol it is. */
  onSymbolsSelect(_combo: ComboBox, { value }: { value: string | number }): void {
    // Keeps the decimals that are set. Only the negative numbers are filled anew, as categories
    // with money don't show the list of formats.
    const request = this.#request(this.#decimals, false, value);
    const codes = this.#api.kwe_getFormatCells(request);
    this.#fillNegative(codes);
    this.#take(request, codes);
    this.#unlink();
  }

  get #decimals(): number {
    return this.spnDecimal.getNumberValue() ?? usualDecimals;
  }

  onDecimalChange(field: MetricSpinner): void {
    const { FormatType } = this;
    const isMoney = FormatType === types.Currency || FormatType === types.Accounting;
    // The box counts for Number alone: elsewhere it is hidden, but can still be ticked from the
    // format shown at the start.
    const isSeparated = FormatType === types.Number && this.chSeparator.isChecked();
    const places = field.getNumberValue() ?? usualDecimals;
    const request = this.#request(places, isSeparated, isMoney ? this.cmbSymbols.getValue() : false);
    const codes = this.#api.kwe_getFormatCells(request);
    // Percent and Scientific have decimals too, but no row of negative numbers to fill.
    if (isMoney || FormatType === types.Number) this.#fillNegative(codes);
    this.#take(request, codes);
    this.#unlink();
  }

  onSeparatorChange(field: CheckBox): void {
    // No symbol is passed, as the separator is only shown for Number.
    const request = this.#request(this.#decimals, field.isChecked());
    const codes = this.#api.kwe_getFormatCells(request);
    this.#fillNegative(codes);
    this.#take(request, codes);
    this.#unlink();
  }

  /** Dates and times as a language has them. */
  onSelectLang(language: number): void {
    // Decimals play no part here, so none are asked for. The list then selects its first code, the
    // same one that `#take` makes the format.
    const request = this.#request(0, false, language);
    const codes = this.#api.kwe_getFormatCells(request);
    this.#fillFormats(codes);
    this.#take(request, codes);
  }
}

// Runs when the module is loaded; before that, the name in the namespace is not set by this code.
Common.Views.FormatSettingsDialog = FormatSettingsDialog;
