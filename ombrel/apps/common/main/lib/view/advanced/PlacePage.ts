import { CPosition } from '#pravik/common/format/interface/drawingProperties.ts';
import { html, type Markup } from '../../core/markup.ts';
import { type FieldsDialog, fieldRow, longestLength } from '../FieldsDialog.ts';
import { advancedTexts as t } from './texts.ts';

export const placeRows = (): Markup =>
  html`<div class="setting-columns">${fieldRow(t.textFromLeft, 'from-left')}${fieldRow(t.textFromTop, 'from-top')}</div>`;

/** Where drawings stand on a slide or a sheet. */
export class PlacePage {
  constructor(
    dialog: FieldsDialog,
    shown: { readonly X: number | null; readonly Y: number | null } | null,
    change: (place: CPosition) => void,
  ) {
    const place = new CPosition();
    const limits = { minValue: -longestLength };
    dialog.lengthField('from-left', t.textFromLeft, shown?.X, (X) => change(Object.assign(place, { X })), limits);
    dialog.lengthField('from-top', t.textFromTop, shown?.Y, (Y) => change(Object.assign(place, { Y })), limits);
  }
}
