/*
 * Builds the rows for how text stands inside a shape, and binds a dialog field to each of them.
 * The markup and the page meet only through slot names such as text-Top, so a name changed in one
 * has to change in the other. Both take isInText and need the same value, because the two column
 * rows exist only where it is false. Each field starts with the value of the shape and hands its
 * new value to the change callback by itself.
 */
import {
  nVertTThorz,
  nVertTTvert,
  nVertTTvert270,
  text_fit_Auto,
  text_fit_No,
  text_fit_NormAuto,
  VERTICAL_ANCHOR_TYPE_BOTTOM,
  VERTICAL_ANCHOR_TYPE_CENTER,
  VERTICAL_ANCHOR_TYPE_TOP,
} from '#pravik/common/base/codes/binary/presentationBinary.ts';
import { kwe_CPaddings } from '#pravik/common/format/interface/drawingProperties.ts';
import type { kwe_CShapeProperty } from '#pravik/common/format/interface/shapeProperties.ts';
import { html, type Markup } from '../../core/markup.ts';
import { type FieldsDialog, fieldRow } from '../FieldsDialog.ts';
import { advancedTexts as t } from './texts.ts';

/**
 * The first part is both the property of the paddings and the end of the slot name, so 'Top' leads
 * to paddings.Top and text-Top. The second part is the key of the caption.
 */
const sides = [
  ['Top', 'textTop'],
  ['Bottom', 'textBottom'],
  ['Left', 'textLeft'],
  ['Right', 'textRight'],
] as const;

/** More columns than that no file may have. */
const mostColumns = 16;

/** The text of a document has its columns in its sections. */
export const textBoxRows = (isInText: boolean): Markup => html`<h3>${t.textMargins}</h3>
  <div class="setting-columns">
    ${sides.map(([side, caption]) => fieldRow(t[caption], `text-${side}`))}
    ${fieldRow(t.textVerticalAlign, 'text-align')}${fieldRow(t.textDirection, 'text-direction')}
    ${fieldRow(t.textFit, 'text-fit')}
    ${isInText ? '' : [fieldRow(t.textColumns, 'text-columns'), fieldRow(t.textColumnSpace, 'text-column-space')]}
  </div>`;

/** How text stands in shapes. */
export class TextBoxPage {
  constructor(
    dialog: FieldsDialog,
    look: kwe_CShapeProperty,
    change: (values: Partial<kwe_CShapeProperty>) => void,
    isInText: boolean,
  ) {
    // All four margin fields write into this one object, so a change carries every margin entered
    // so far. After Top and then Left, the second call passes both, while untouched sides stay as
    // the constructor of the paddings left them.
    const paddings = new kwe_CPaddings();
    for (const [side, caption] of sides)
      dialog.lengthField(`text-${side}`, t[caption], look.paddings?.[side], (margin) => {
        paddings[side] = margin;
        change({ paddings });
      });
    dialog.choiceField(
      'text-align',
      t.textVerticalAlign,
      [
        [VERTICAL_ANCHOR_TYPE_TOP, t.textTop],
        [VERTICAL_ANCHOR_TYPE_CENTER, t.textMiddle],
        [VERTICAL_ANCHOR_TYPE_BOTTOM, t.textBottom],
      ],
      look.verticalTextAlign,
      (verticalTextAlign) => change({ verticalTextAlign }),
    );
    dialog.choiceField(
      'text-direction',
      t.textDirection,
      [
        [nVertTThorz, t.textHorizontal],
        [nVertTTvert, t.textDownwards],
        [nVertTTvert270, t.textUpwards],
      ],
      look.vert,
      (vert) => change({ vert }),
    );
    dialog.choiceField(
      'text-fit',
      t.textFit,
      [
        [text_fit_No, t.textFitNone],
        [text_fit_Auto, t.textFitShape],
        // In the text of a document, letters keep their size.
        ...(isInText ? [] : ([[text_fit_NormAuto, t.textFitText]] as const)),
      ],
      look.textFitType,
      (textFitType) => change({ textFitType }),
    );
    // The rows leave out the column slots in this case, so the fields for them must not be made.
    if (isInText) return;
    this.columnFields(dialog, look, change);
  }

  private columnFields(
    dialog: FieldsDialog,
    { columnNumber, columnSpace }: kwe_CShapeProperty,
    change: (values: Partial<kwe_CShapeProperty>) => void,
  ): void {
    // Only whole numbers from 1 to 16 are accepted, and the empty unit marks this as a count and
    // not a length.
    dialog.numberField('text-columns', columnNumber, (count) => change({ columnNumber: count }), {
      minValue: 1,
      maxValue: mostColumns,
      defaultUnit: '',
      allowDecimal: false,
      ariaLabel: t.textColumns,
    });
    dialog.lengthField('text-column-space', t.textColumnSpace, columnSpace, (space) => change({ columnSpace: space }));
  }
}
