/*
 * Offers the wrapping styles as a group of radio buttons and the distances to the text as four
 * length fields. The chosen style is kept in the page, because it decides which distances can be
 * edited and whether the drawing floats. A click updates that style first, then the fields, and
 * then tells the caller; a new distance goes to the caller directly.
 */
import { c_oKweWrapStyle2 } from '#pravik/common/base/codes/binary/documentDrawings.ts';
import { type kwe_CImgProperty, kwe_CPaddings } from '#pravik/common/format/interface/drawingProperties.ts';
import { Button } from '../../component/Button.ts';
import type { MetricSpinner } from '../../component/fields/MetricSpinner.ts';
import { html, type Markup } from '../../core/markup.ts';
import { wrapStyles } from '../drawing/drawingMenu.ts';
import { drawingTexts } from '../drawing/texts.ts';
import { type FieldsDialog, fieldRow } from '../FieldsDialog.ts';
import { advancedTexts as t } from './texts.ts';

type Side = 'Left' | 'Top' | 'Right' | 'Bottom';
const sides = [
  ['Top', 'textTop'],
  ['Bottom', 'textBottom'],
  ['Left', 'textLeft'],
  ['Right', 'textRight'],
] as const satisfies readonly (readonly [Side, keyof typeof t])[];

const { Inline, InFront, Behind, TopAndBottom, Tight, Through } = c_oKweWrapStyle2;
/** The sides at which text keeps a distance. */
function sidesWithText(style: number | null): readonly Side[] {
  if (style === Inline || style === InFront || style === Behind) return [];
  if (style === TopAndBottom) return ['Top', 'Bottom'];
  // Every style not named above ends here with all four sides, and so does null, when no single
  // style is known.
  return style === Tight || style === Through ? ['Left', 'Right'] : ['Top', 'Bottom', 'Left', 'Right'];
}

export const wrappingRows =
  (): Markup => html`<h3>${t.textStyle}</h3><div class="wrap-styles" role="radiogroup" aria-label="${t.textStyle}"></div>
  <h3>${t.textDistances}</h3>
  <div class="setting-columns">${sides.map(([side, caption]) => fieldRow(t[caption], `distance-${side}`))}</div>`;

/** How text flows around drawings, and how far it keeps from them. */
export class WrappingPage {
  #style: number | null;
  readonly #distances = new Map<Side, MetricSpinner>();

  constructor(dialog: FieldsDialog, settings: kwe_CImgProperty, change: (values: Partial<kwe_CImgProperty>) => void) {
    this.#style = settings.WrappingStyle;
    // The id of the dialog is part of the name, so each dialog has a toggle group of its own.
    const toggleGroup = `${dialog.cid}-wrapping`;
    for (const [name, caption, iconCls] of wrapStyles) {
      const style = c_oKweWrapStyle2[name];
      const look = { cls: 'btn-toolbar x-huge icon-top', iconCls, caption: drawingTexts[caption] };
      // Without allowDepress, a click on the pressed button can't leave the group empty. If the
      // style is null at the start, no button is pressed.
      const choice = {
        role: 'radio' as const,
        enableToggle: true,
        allowDepress: false,
        toggleGroup,
        pressed: style === this.#style,
      };
      const button = new Button({ parentEl: dialog.place('wrap-styles'), ...look, ...choice });
      button.on('click', () => {
        // Must be set before #show runs, which reads the style from here.
        this.#style = style;
        this.#show();
        change({ WrappingStyle: style });
      });
    }
    // Shared by the four fields, so each change also passes the distances that were edited before
    // it.
    const changed = new kwe_CPaddings();
    for (const [side, caption] of sides) {
      const field = dialog.lengthField(`distance-${side}`, t[caption], settings.Paddings?.[side], (distance) => {
        changed[side] = distance;
        change({ Paddings: changed });
      });
      this.#distances.set(side, field);
    }
    // Needs the map to be full, so it comes after the loop; it disables the fields that the
    // initial style has no use for.
    this.#show();
  }

  /**
   * Fields are only disabled and keep their values, so a distance is still there when a style that
   * uses it is chosen again.
   */
  #show(): void {
    const used = sidesWithText(this.#style);
    for (const [side, field] of this.#distances) field.setDisabled(!used.includes(side));
  }

  /** Drawings that stand in lines have no place of their own. */
  get isFloating(): boolean {
    // Follows the buttons, so the answer can change while the dialog is open. An unknown style,
    // null, counts as floating.
    return this.#style !== Inline;
  }
}
