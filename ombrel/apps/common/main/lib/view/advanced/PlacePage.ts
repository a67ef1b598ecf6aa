/*
 * Offers the distance of drawings from the left and the top, and on a sheet also how they follow
 * their cells. Rows and fields are made separately, and both need the same answer to whether the
 * drawing is on a sheet.
 */
import { c_oKweCellAnchorType } from '#pravik/common/base/codes/binary/spreadsheetDrawings.ts';
import { CPosition } from '#pravik/common/format/interface/drawingProperties.ts';
import { html, type Markup } from '../../core/markup.ts';
import { longestSide } from '../../util/lengths.ts';
import { type FieldsDialog, fieldRow } from '../FieldsDialog.ts';
import { advancedTexts as t } from './texts.ts';

/**
 * The row for cells has to be drawn before makeCellAnchor can fill it.
 */
export const placeRows = (isOnSheet = false): Markup =>
  html`<div class="setting-columns">${fieldRow(t.textFromLeft, 'from-left')}${fieldRow(t.textFromTop, 'from-top')}</div>
    ${isOnSheet && fieldRow(t.textWithCells, 'with-cells')}`;

/** What happens to a drawing on a sheet when its cells move, or get another size. */
export function makeCellAnchor(dialog: FieldsDialog, shown: number, onChange: (anchor: number) => void): void {
  const { cellanchorTwoCell, cellanchorOneCell, cellanchorAbsolute } = c_oKweCellAnchorType;
  dialog.choiceField(
    'with-cells',
    t.textWithCells,
    [
      [cellanchorTwoCell, t.textMovesAndSizes],
      [cellanchorOneCell, t.textMoves],
      [cellanchorAbsolute, t.textStays],
    ],
    shown,
    onChange,
  );
}

/** Where drawings stand on a slide or a sheet. */
export class PlacePage {
  constructor(
    dialog: FieldsDialog,
    shown: { readonly X: number | null; readonly Y: number | null } | null,
    change: (place: CPosition) => void,
    isOnSheet = false,
  ) {
    // One object gathers both distances because the caller may replace the old place whole: after
    // X becomes 10 and Y 20, the second call hands over both. A side that wasn't edited isn't set
    // here.
    const place = new CPosition();
    // Nothing stands before the first cell.
    const limits = { minValue: isOnSheet ? 0 : -longestSide, maxValue: longestSide };
    dialog.lengthField('from-left', t.textFromLeft, shown?.X, (X) => change(Object.assign(place, { X })), limits);
    dialog.lengthField('from-top', t.textFromTop, shown?.Y, (Y) => change(Object.assign(place, { Y })), limits);
  }
}
