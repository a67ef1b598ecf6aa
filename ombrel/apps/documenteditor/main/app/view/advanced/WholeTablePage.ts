/*
 * Fills the fields for the width, the default margins and the cell spacing of the whole table, and
 * writes alterations to `changed`. Two of them matter to other pages, so the callbacks `onMargins`
 * and `onSpaced` tell the dialog about them.
 */
import { CMargins, type CTableProp } from '#pravik/word/interface/tableRecords.ts';
import { html, type Markup } from '../../../../../common/main/lib/core/markup.ts';
import { advancedTexts } from '../../../../../common/main/lib/view/advanced/texts.ts';
import { type FieldsDialog, fieldRow } from '../../../../../common/main/lib/view/FieldsDialog.ts';
import { marginSides } from './CellPage.ts';
import { tableTexts as t } from './texts.ts';
import { makeWidthFields, widthRows } from './widthFields.ts';

/** What a space between cells begins with, in millimetres. */
const usualSpace = 0.5;

export const wholeTableRows = (): Markup => html`${widthRows('table')}
  <div class="setting-checks"><div class="autofit"></div></div>
  <h3>${t.textDefaultMargins}</h3>
  <div class="setting-columns">${marginSides.map(([side, caption]) => fieldRow(advancedTexts[caption], `table-${side}`))}</div>
  <div class="setting-checks"><div class="has-spacing"></div></div>
  <div class="setting-columns">${fieldRow(t.textSpacing, 'spacing')}</div>`;

/** The size of a table, and what all of its cells have in common. */
export class WholeTablePage {
  constructor(
    dialog: FieldsDialog,
    settings: CTableProp,
    changed: CTableProp,
    { onSpaced, onMargins }: { onSpaced(isSpaced: boolean): void; onMargins(): void },
  ) {
    makeWidthFields(dialog, 'table', settings.TableWidth, (width) => changed.put_TableWidth(width));
    dialog.checkField('autofit', t.textAutofit, settings.AutoFit, (isOn) => changed.put_AutoFit(isOn));
    // Shared by the four fields, so that it gathers the sides that were altered and no others.
    const margins = new CMargins();
    for (const [side, caption] of marginSides)
      dialog.lengthField(`table-${side}`, advancedTexts[caption], settings.TableMargins?.[side], (margin) => {
        margins[side] = margin;
        changed.put_TableMargins(margins);
        // Must come after the margins are put into `changed`, because the page of the cells reads
        // them from there.
        onMargins();
      });
    // Null and undefined are both taken as no spacing, which leaves the box clear and the field
    // off.
    const spacing = settings.CellSpacing ?? null;
    const field = dialog.lengthField('spacing', t.textSpacing, spacing, (length) => changed.put_CellSpacing(length));
    field.setDisabled(spacing === null);
    dialog.checkField('has-spacing', t.textAllowSpacing, spacing !== null, (isOn) => {
      field.setDisabled(!isOn);
      // Turning the spacing on again brings back what the table had when the dialog opened: one
      // with 2 mm gets null when the box is cleared and 2 when it is ticked. A table without
      // spacing begins with 0.5.
      const length = spacing ?? usualSpace;
      dialog.showLength(field, isOn ? length : null);
      changed.put_CellSpacing(isOn ? length : null);
      onSpaced(isOn);
    });
  }
}
