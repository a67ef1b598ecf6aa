/*
 * Asks for a table formula and its number format, and writes both as one line of code. The known
 * line is split at its format switch: the formula goes to the text field and the format to a combo
 * box, in local notation. On confirmation the two are joined again. A format that wasn't touched
 * is written back as it was, without a trip through the local notation.
 */
import { fromLocalCode, toLocalCode } from '#pravik/common/numbers/index.ts';
import { ComboBox } from '../../../../../common/main/lib/component/fields/ComboBox.ts';
import { InputField } from '../../../../../common/main/lib/component/fields/InputField.ts';
import { info } from '../../../../../common/main/lib/component/messageBoxes.ts';
import { html } from '../../../../../common/main/lib/core/markup.ts';
import { type Choice, FieldsDialog, fieldRow } from '../../../../../common/main/lib/view/FieldsDialog.ts';
import type { TextEditorApi } from '../../engine.ts';
import { referencesTexts as t } from './texts.ts';

const functions = ['ABS', 'AND', 'AVERAGE', 'COUNT', 'IF', 'INT', 'MAX', 'MIN', 'MOD', 'NOT', 'OR', 'PRODUCT', 'ROUND'];
const formats = ['#,##0', '#,##0.00', '0', '0%', '0.00', '0.00%'];
// Fields hold texts between single quotes, and like files, the common form of a code.
const otherQuotes = (code: string): string => code.replace(/["']/g, (quote) => (quote === '"' ? "'" : '"'));
/**
 * Swaps the quotes, converts, and swaps them back, as the conversion works on double quotes. Where
 * the decimal sign is a comma, 0.00 'kg' is shown as 0,00 'kg'.
 */
const showFormat = (code: string): string => otherQuotes(toLocalCode(otherQuotes(code)));
/**
 * Typed text may hold either kind of quote; both become double for the conversion and single in
 * the result.
 */
const readTyped = (text: string): string => otherQuotes(fromLocalCode(text.replaceAll("'", '"')));
/**
 * Takes the format with or without quotes: \# "0.00" fills the first group, and \# 0% the second.
 * The space before the switch belongs to the match, so cutting it out leaves none behind.
 */
const formatSwitch = /\s*\\#\s*(?:"([^"]*)"|(\S+))/;

/** Asks for a formula in a cell of a table: the one at the cursor, or a new one. */
class FormulaDialog extends FieldsDialog {
  constructor(api: TextEditorApi, known: string) {
    // Without a switch exec gives null, and the empty array leaves both parts undefined, so own
    // becomes an empty string.
    const [, quoted, plain] = formatSwitch.exec(known) ?? [];
    const own = quoted ?? plain ?? '';
    const format = own && api.kwe_GetPictureCode(own);
    // A stand-by until the combo box exists: the handler goes to super first and calls whatever
    // readFormat holds by then.
    let readFormat = () => own;
    let line: InputField | null = null;
    super({
      title: t.textFormulaTitle,
      contentWidth: 320,
      pages: [
        {
          id: 'id-dlg-formula',
          caption: t.textFormulaTitle,
          content: html`${fieldRow(t.textFormula, 'formula-line')}${fieldRow(t.textFunction, 'formula-function')}
            ${fieldRow(t.textNumberFormat, 'formula-format')}`,
        },
      ],
      handler: (result) => {
        if (result !== 'ok' || !line) return false;
        // Only a failed check gives true here; cancelling and a formula that was handed over both
        // give false.
        if (line.checkValidate() !== true) return true;
        const formula = String(line.getValue()).trim();
        const picture = readFormat();
        // An empty picture leaves the switch out. Otherwise '=SUM(ABOVE)' and '0.00' become
        // =SUM(ABOVE) \# "0.00".
        api.kwe_AddTableFormula(picture ? `${formula} \\# "${picture}"` : formula);
        return false;
      },
    });
    const field = new InputField({
      el: this.place('formula-line'),
      ariaLabel: t.textFormula,
      allowBlank: false,
      validation: (value: string) => /^\s*=\s*\S/.test(value) || t.txtBadFormula,
    });
    line = field;
    field.setValue(known.replace(formatSwitch, ''));
    const names = ['SUM', ...functions].map((name): Choice<string> => [name, name]);
    // Appends the function and puts the cursor between its brackets: an empty line becomes
    // '=SUM()', 6 characters long, with the cursor at 5. The choice is emptied afterwards, as it
    // only inserts and holds no setting.
    const list = this.choiceField('formula-function', t.textFunction, names, null, (name: string) => {
      const text = String(field._input.value).trim() || '=';
      field.setValue(`${text}${name}()`);
      list.setValue(null, '');
      field._input.focus();
      const inner = field._input.value.length - 1;
      field._input.setSelectionRange(inner, inner);
    });
    // Any other format can be typed.
    const numbers = new ComboBox({
      el: this.place('formula-format'),
      ariaLabel: t.textNumberFormat,
      placeHolder: t.textAsItIs,
      data: [['', t.textAsItIs], ...formats.map((one) => [one, showFormat(one)])].map(([value, displayValue]) => ({
        value,
        displayValue,
      })),
    });
    const shown = format && showFormat(format);
    numbers.setValue(format, shown);
    readFormat = () => {
      // The field still shows what it began with, so the code from the document is kept to the
      // letter.
      if (numbers.getRawValue() === shown) return own;
      // A listed entry has its code as value, while typed text is in local notation and must be
      // read back first.
      const isListed = numbers.getSelectedRecord() !== null;
      return api.kwe_GetNumberPicture(isListed ? String(numbers.getValue()) : readTyped(numbers.getRawValue().trim()));
    };
  }
}

/**
 * Null means that there is no table to calculate in. An empty formula still opens the dialog, for
 * a new one.
 */
export function showFormulaDialog(api: TextEditorApi): void {
  const formula = api.kwe_GetTableFormula();
  if (formula === null) info({ msg: t.textNoTable });
  else new FormulaDialog(api, formula).show();
}
