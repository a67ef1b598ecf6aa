/*
 * Builds the fields for a preferred width, used both for the table and for its cells. The box, the
 * two number fields and the choice of measure share `isPercent` and `isWanted`; each change
 * updates these, and `send` then passes on the width that `read` makes of them.
 */
import type { TableWidth } from '#pravik/word/interface/tableRecords.ts';
import { html, type Markup } from '../../../../../common/main/lib/core/markup.ts';
import { Metric } from '../../../../../common/main/lib/util/Metric.ts';
import { type FieldsDialog, fieldRow } from '../../../../../common/main/lib/view/FieldsDialog.ts';
import { tableTexts as t } from './texts.ts';

/** What a width begins with when somebody asks for one, in millimetres. */
const usualWidth = 50;

/**
 * The owner begins each name, so that the rows of the table and of the cells can be in one dialog.
 */
export const widthRows = (
  owner: string,
): Markup => html`<div class="setting-checks"><div class="${owner}-has-width"></div></div>
  <div class="setting-columns">
    <div class="setting"><span>${t.textWidth}</span><span class="${owner}-width"></span><span class="${owner}-percent"></span></div>
    ${fieldRow(t.textMeasure, `${owner}-measure`)}
  </div>`;

/** The width that a table or its cells would have: a length, or a share of the room. Without one, their text decides. */
export function makeWidthFields(
  dialog: FieldsDialog,
  owner: string,
  given: TableWidth | null | undefined,
  onChange: (width: TableWidth | null) => void,
): void {
  let isPercent = given?.IsPercent ?? false;
  // Null means that there is no preferred width. Undefined leaves the box neither ticked nor
  // clear, while the fields can be used.
  let isWanted = given !== null;
  const read = (): TableWidth | null => {
    // Only the field in use is read. A length is turned into millimetres, while a share stays as
    // typed: 50 percent gives a `Value` of 50 with `IsPercent` true. An empty field gives null, as
    // does a cleared box.
    const value = (isPercent ? percent : length).getNumberValue();
    if (!isWanted || value === null) return null;
    return { Value: isPercent ? value : Metric.fnRecalcToMM(value), IsPercent: isPercent };
  };
  const send = (): void => onChange(read());
  const show = (): void => {
    dialog.place(`${owner}-width`).hidden = isPercent;
    dialog.place(`${owner}-percent`).hidden = !isPercent;
    for (const field of [length, percent, measure]) field.setDisabled(!isWanted);
  };
  dialog.checkField(`${owner}-has-width`, t.textPreferredWidth, given === undefined ? null : isWanted, (isOn) => {
    isWanted = isOn;
    // An empty length is filled before `send` reads it; otherwise ticking the box would still
    // report no width.
    if (isOn && length.getNumberValue() === null) dialog.showLength(length, usualWidth);
    show();
    send();
  });
  const length = dialog.lengthField(`${owner}-width`, t.textPreferredWidth, isPercent ? null : given?.Value, send);
  const range = { defaultUnit: '%', minValue: 1, maxValue: 600, ariaLabel: t.textPreferredWidth };
  // Starts at 100 when the width was given as a length, so a switch to percent has a number to
  // send at once.
  const percent = dialog.numberField(`${owner}-percent`, isPercent ? given?.Value : 100, send, range);
  const measure = dialog.choiceField(
    `${owner}-measure`,
    t.textMeasure,
    [
      ['length', t.textLength],
      ['percent', t.textPercent],
    ],
    isPercent ? 'percent' : 'length',
    (chosen) => {
      // Has to change first, because the lines below and both functions go by it.
      isPercent = chosen === 'percent';
      if (!isPercent && length.getNumberValue() === null) dialog.showLength(length, usualWidth);
      show();
      send();
    },
  );
  // Can run only here, as `show` uses all three fields declared above.
  show();
}
