/*
 * Shows the settings of the selected cells and writes what is altered to the shared
 * `_changedProps`. Most fields write their value straight away, but the margins go through
 * `CellMargins`, which holds the four numbers and the state of the box for the table's margins.
 * `fillMargins` fills it and the fields from the records in millimetres; a typed margin or a click
 * on the box updates it, and `#send` converts all of it back. On a slide the box, the width and
 * the row settings are left out, and the margins count as the cells' own.
 */
import {
  textdirection_BTLR,
  textdirection_LRTB,
  textdirection_TBRL,
  vertalignjc_Bottom,
  vertalignjc_Center,
  vertalignjc_Top,
} from '#pravik/common/base/codes/textFormatting.ts';
import { CMargins, type CTableProp, cellMarginFlags } from '#pravik/word/interface/tableRecords.ts';
import type { CheckBox, CheckState } from '../../../../../common/main/lib/component/fields/CheckBox.ts';
import type { MetricSpinner } from '../../../../../common/main/lib/component/fields/MetricSpinner.ts';
import { html, type Markup } from '../../../../../common/main/lib/core/markup.ts';
import { Metric } from '../../../../../common/main/lib/util/Metric.ts';
import { advancedTexts } from '../../../../../common/main/lib/view/advanced/texts.ts';
import { type FieldsDialog, fieldRow } from '../../../../../common/main/lib/view/FieldsDialog.ts';
import { tableTexts as t } from './texts.ts';
import { makeWidthFields, widthRows } from './widthFields.ts';

/**
 * The first word of a pair is both the name of the property in the margin records and the end of a
 * field's name; the second is a key of `advancedTexts`. The pages for the whole table and for its
 * place use the same list.
 */
export const marginSides = [
  ['Top', 'textTop'],
  ['Bottom', 'textBottom'],
  ['Left', 'textLeft'],
  ['Right', 'textRight'],
] as const;
type Side = (typeof marginSides)[number][0];

export const cellRows = (isOnSlide: boolean): Markup => html`${!isOnSlide && widthRows('cell')}
  <h3>${t.textCellMargins}</h3>
  ${!isOnSlide && html`<div class="setting-checks"><div class="default-margins"></div></div>`}
  <div class="setting-columns">${marginSides.map(([side, caption]) => fieldRow(advancedTexts[caption], `cell-${side}`))}
    ${fieldRow(advancedTexts.textVerticalAlign, 'cell-align')}${fieldRow(advancedTexts.textDirection, 'cell-direction')}</div>
  ${!isOnSlide && html`<div class="setting-checks"><div class="no-wrap"></div><div class="header-row"></div><div class="can-break"></div></div>`}`;

/** What the check box says of the cells' margins, as a number of `cellMarginFlags`. */
const flags: Readonly<Record<CheckState, number>> = {
  checked: cellMarginFlags.ofTable,
  indeterminate: cellMarginFlags.different,
  unchecked: cellMarginFlags.own,
};
/**
 * Looks the table above up backwards. A flag that is not in it counts as `unchecked`, which means
 * margins of the cells' own.
 */
const stateOf = (flag: number): CheckState =>
  (Object.keys(flags) as CheckState[]).find((state) => flags[state] === flag) ?? 'unchecked';

/** The settings of the selected cells, and of their rows. */
export class CellPage {
  /** The margins in the unit that people read, and the state of the box that gives the cells those of the table. */
  readonly CellMargins: Record<Side, number | null> & { Flag: CheckState };
  readonly #fields: Record<Side, MetricSpinner>;
  readonly #box: CheckBox | null;

  constructor(
    private readonly dialog: FieldsDialog,
    private readonly _originalProps: CTableProp,
    private readonly _changedProps: CTableProp,
    isOnSlide: boolean,
  ) {
    const { CellsVAlign, CellsTextDirection, CellsNoWrap, RowsHeader, RowsCanBreak, CellsWidth } = _originalProps;
    const margins = _originalProps.get_CellMargins() ?? new CMargins();
    // The sides stay null only until `fillMargins` runs further down; the flag is needed before
    // that, to set the box.
    this.CellMargins = { Left: null, Top: null, Right: null, Bottom: null, Flag: stateOf(margins.get_Flag()) };
    const field = (side: Side, label: string): MetricSpinner =>
      dialog.lengthField(`cell-${side}`, label, null, () => this.#onMarginChange(side));
    this.#fields = Object.fromEntries(
      marginSides.map(([side, caption]) => [side, field(side, advancedTexts[caption])]),
    ) as Record<Side, MetricSpinner>;
    // The callback is empty because the handler needs the old state as well as the new one, and
    // gets both from the `change` event below.
    this.#box = isOnSlide ? null : dialog.checkField('default-margins', t.textUseDefault, null, () => undefined);
    this.#box?.setValue(this.CellMargins.Flag, true);
    this.#box?.on('change', (box: CheckBox, newValue: CheckState, oldValue: CheckState) =>
      this.onDefaultMarginsChange(box, newValue, oldValue),
    );
    // Cells of slides have margins of their own.
    if (isOnSlide) this.CellMargins.Flag = 'unchecked';
    // Needs the fields and the final flag, so it comes after both.
    this.fillMargins(this.CellMargins.Flag);
    dialog.choiceField(
      'cell-align',
      advancedTexts.textVerticalAlign,
      [
        [vertalignjc_Top, advancedTexts.textTop],
        [vertalignjc_Center, advancedTexts.textMiddle],
        [vertalignjc_Bottom, advancedTexts.textBottom],
      ],
      CellsVAlign,
      (align) => _changedProps.put_CellsVAlign(align),
    );
    dialog.choiceField(
      'cell-direction',
      advancedTexts.textDirection,
      [
        [textdirection_LRTB, advancedTexts.textHorizontal],
        [textdirection_TBRL, advancedTexts.textDownwards],
        [textdirection_BTLR, advancedTexts.textUpwards],
      ],
      CellsTextDirection,
      (direction) => _changedProps.put_CellsTextDirection(direction),
    );
    // The fields below have no place on a slide: `cellRows` leaves out their rows by the same
    // flag.
    if (isOnSlide) return;
    makeWidthFields(dialog, 'cell', CellsWidth, (width) => _changedProps.put_CellsWidth(width));
    dialog.checkField('no-wrap', t.textNoWrap, CellsNoWrap, (isOn) => _changedProps.put_CellsNoWrap(isOn));
    dialog.checkField('header-row', t.textHeader, RowsHeader, (isOn) => _changedProps.put_RowsHeader(isOn));
    dialog.checkField('can-break', t.textCanBreak, RowsCanBreak, (isOn) => _changedProps.put_RowsCanBreak(isOn));
  }

  /** The box can say "different" again only where the margins did differ. */
  onDefaultMarginsChange(field: CheckBox, newValue: CheckState, oldValue: CheckState): void {
    // If the selected cells had different margins when the dialog opened, ticking the box and
    // clearing it again leads back to `indeterminate`, not to `unchecked`. The user can so undo
    // the tick without giving all cells the same margins.
    let state = newValue;
    if (oldValue === 'checked' && this._originalProps.get_CellMargins()?.get_Flag() === cellMarginFlags.different) {
      state = 'indeterminate';
      field.setValue(state, true);
    }
    // The order matters: `#send` reads the numbers that `fillMargins` stores and the flag set
    // after it.
    this.fillMargins(state);
    this.CellMargins.Flag = state;
    this.#send();
  }

  /** The margins of the table were changed: cells that have them show that. */
  followTable(): void {
    if (this.CellMargins.Flag === 'checked') this.fillMargins('checked');
  }

  /** Shows the margins that cells have in a state of the box. */
  fillMargins(state: CheckState): void {
    const own = this._originalProps.CellMargins;
    for (const [side] of marginSides) {
      // Table margins changed in this dialog win over those it opened with: if the left one was 2
      // mm and is now 3, this gives 3. A margin of 0 counts as a value, since `??` passes over
      // only null and undefined.
      const ofTable = this._changedProps.TableMargins?.[side] ?? this._originalProps.TableMargins?.[side];
      // With no own left margin and 2 mm for the table, `checked` and `unchecked` both show 2, but
      // `indeterminate` shows none, so that the difference between cells stays visible.
      const length = { checked: ofTable, indeterminate: own?.[side], unchecked: own?.[side] ?? ofTable }[state];
      this.CellMargins[side] = typeof length === 'number' ? Metric.fnRecalcFromMM(length) : null;
      this.dialog.showLength(this.#fields[side], length);
      this.#fields[side].setDisabled(state === 'checked');
    }
  }

  /** A margin that is typed is the cells' own. */
  #onMarginChange(side: Side): void {
    // The number is kept in the unit of the field, like the rest of `CellMargins`; `#send` turns
    // it into millimetres.
    this.CellMargins[side] = this.#fields[side].getNumberValue();
    this.CellMargins.Flag = 'unchecked';
    this.#box?.setValue('unchecked', true);
    this.#send();
  }

  #send(): void {
    // All four sides are sent, even if one was typed, because they share a single flag. A record
    // already in `_changedProps` is used again.
    const changed = this._changedProps.get_CellMargins() ?? new CMargins();
    for (const [side] of marginSides) changed[side] = Metric.fnRecalcToMM(this.CellMargins[side]);
    this._changedProps.put_CellMargins(changed);
    this.setCellFlag();
  }

  /**
   * Does nothing while no margins were changed, so the flag is not sent on its own.
   */
  setCellFlag(): void {
    this._changedProps.get_CellMargins()?.put_Flag(flags[this.CellMargins.Flag]);
  }
}
