/*
 * Lets the person choose what splits the selected text into cells and, for paragraphs, how many
 * columns there are, while the engine's properties object holds the resulting size. Choices go
 * straight into that object, and the column and row fields are then filled again from it. On ok
 * the same object is handed to the engine.
 */
import { c_oKweTextToTableSeparator as Separator } from '#pravik/common/base/codes/textFormatting.ts';
import type { CKweTextToTableProperties } from '#pravik/word/interface/CKweTextToTableProperties.ts';
import type { MetricSpinner } from '../../../../../common/main/lib/component/fields/MetricSpinner.ts';
import { html } from '../../../../../common/main/lib/core/markup.ts';
import { type Choice, FieldsDialog, fieldRow } from '../../../../../common/main/lib/view/FieldsDialog.ts';
import type { TextEditorApi } from '../../engine.ts';
import { textToolTexts as t } from './texts.ts';

/** What parts the cells: a kind, or the code of a sign. */
const separators: readonly Choice<number>[] = [
  [-Separator.Paragraph, t.textParagraphs],
  [-Separator.Tab, t.textTabs],
  [0x3b, t.textSemicolons],
  [0x2c, t.textCommas],
];
const mostColumns = 63;
const whole = { defaultUnit: '', allowDecimal: false, minValue: 1 };

/** Turns the selected text into a table: shows how many cells it will have. */
export class TextToTableDialog extends FieldsDialog {
  private readonly columns: MetricSpinner;
  private readonly rows: MetricSpinner;

  constructor(
    api: TextEditorApi,
    private readonly properties: CKweTextToTableProperties,
  ) {
    super({
      title: t.textTextToTable,
      contentWidth: 300,
      pages: [
        {
          id: 'id-dlg-text-table',
          caption: t.textTextToTable,
          content: html`${fieldRow(t.textSeparator, 'separator')}${fieldRow(t.textColumns, 'columns')}
            ${fieldRow(t.textRows, 'rows')}`,
        },
      ],
      handler: (result) => {
        if (result === 'ok') api.kwe_ConvertTextToTable(properties);
      },
    });
    const type = properties.get_SeparatorType();
    // One number carries two settings: kinds are negated and signs keep their code. A Symbol with
    // the code 0x3b is found as the semicolon entry, a tab as -Separator.Tab.
    const shown = type === Separator.Symbol ? properties.get_Separator() : -type;
    this.choiceField('separator', t.textSeparator, separators, shown, (value) => {
      properties.put_SeparatorType(value < 0 ? -value : Separator.Symbol);
      // A kind has no sign, so its negative number becomes 0 here, while a comma stays 0x2c.
      properties.put_Separator(Math.max(0, value));
      // The size has to be worked out before showSize, which only reads it.
      properties.CalculateTableSize();
      this.showSize();
    });
    const limits = { ...whole, maxValue: mostColumns, ariaLabel: t.textColumns };
    this.columns = this.numberField(
      'columns',
      null,
      (count) => {
        properties.put_ColsCount(count);
        this.showSize();
      },
      limits,
    );
    this.rows = this.numberField('rows', null, () => {}, { ...whole, maxValue: 1e6, ariaLabel: t.textRows });
    // Nothing here writes the number of rows, so the field is for reading only.
    this.rows.setDisabled(true);
    this.showSize();
  }

  private showSize(): void {
    const { properties, columns, rows } = this;
    // The number of columns is open to choice only where paragraphs are the separator.
    columns.setDisabled(properties.get_SeparatorType() !== Separator.Paragraph);
    columns.setValue(properties.get_ColsCount(), true);
    rows.setValue(properties.get_RowsCount(), true);
  }
}
