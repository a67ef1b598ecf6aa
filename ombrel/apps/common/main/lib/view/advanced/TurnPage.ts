/*
 * Shows the rotation and the two mirror switches of a drawing, converting between the radians in
 * the properties and the degrees in the field.
 */
import type { kwe_CImgProperty } from '#pravik/common/format/interface/drawingProperties.ts';
import { html, type Markup } from '../../core/markup.ts';
import { type FieldsDialog, fieldRow } from '../FieldsDialog.ts';
import { advancedTexts as t } from './texts.ts';

const fullTurn = 360;
const degreesPerRadian = 180 / Math.PI;

export const turnRows = (): Markup => html`<div class="setting-columns">${fieldRow(t.textAngle, 'angle')}</div>
  <div class="setting-checks"><div class="flip-h"></div><div class="flip-v"></div></div>`;

/** How far drawings are turned, and whether they are mirrored. */
export class TurnPage {
  constructor(
    dialog: FieldsDialog,
    { Rot, FlipH, FlipV }: kwe_CImgProperty,
    change: (values: Partial<kwe_CImgProperty>) => void,
  ) {
    // Rounds to two decimals: a Rot of π / 6 shows as 30. Null has to be kept apart, as
    // multiplying it would give 0 and show an angle that is not known.
    const angle = Rot === null ? null : Math.round(Rot * degreesPerRadian * 100) / 100;
    // Adding a full turn before the remainder makes negative input positive: -90 becomes 270, and
    // both 360 and -360 become 0.
    dialog.numberField(
      'angle',
      angle,
      (degrees) => change({ Rot: ((degrees + fullTurn) % fullTurn) / degreesPerRadian }),
      { defaultUnit: '°', minValue: -fullTurn, maxValue: fullTurn, ariaLabel: t.textAngle },
    );
    dialog.checkField('flip-h', t.textFlipH, FlipH, (isFlipped) => change({ FlipH: isFlipped }));
    dialog.checkField('flip-v', t.textFlipV, FlipV, (isFlipped) => change({ FlipV: isFlipped }));
  }
}
