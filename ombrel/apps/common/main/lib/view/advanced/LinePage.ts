/*
 * Draws the fields for the caps, joins and arrowheads of a line and reports each choice as a
 * partial stroke holding just the field that changed. The markup comes first, from a flag for
 * arrowheads; the page object then fills it, and looks for arrowhead places only where the stroke
 * lets them change, so the two must agree. Within one end, the style picked decides which pictures
 * the size list shows and whether it can be used.
 */
import { c_oKweLineCap, LineEndType, LineJoinType } from '#pravik/common/base/codes/drawing.ts';
import { c_oKweStrokeType, type kwe_CStroke } from '#pravik/common/format/interface/strokes.ts';
import { html, type Markup } from '../../core/markup.ts';
import { type FieldsDialog, fieldRow } from '../FieldsDialog.ts';
import { ArrowBox, addArrowIcons, arrowPictures, arrowSizeCount } from './ArrowBox.ts';
import { advancedTexts as t } from './texts.ts';

const styles = [
  [LineEndType.None, 'textNone'],
  [LineEndType.Triangle, 'textTriangle'],
  [LineEndType.Arrow, 'textOpenArrow'],
  [LineEndType.Stealth, 'textStealth'],
  [LineEndType.Diamond, 'textDiamond'],
  [LineEndType.Oval, 'textOval'],
] as const;

/**
 * Each row ties one end to its stroke fields and its captions, so markup and boxes for both ends
 * come from the same names.
 */
const ends = [
  ['begin', 'LineBeginStyle', 'LineBeginSize', 'textBeginStyle', 'textBeginSize'],
  ['end', 'LineEndStyle', 'LineEndSize', 'textEndStyle', 'textEndSize'],
] as const;

export const lineRows = (hasEnds: boolean): Markup => html`<div class="setting-columns">
  ${fieldRow(t.textCap, 'line-cap')}${fieldRow(t.textJoin, 'line-join')}
  ${hasEnds && ends.map(([end, , , style, size]) => html`${fieldRow(t[style], `${end}-style`)}${fieldRow(t[size], `${end}-size`)}`)}
</div>`;

/** How lines end, and how their pieces meet. */
export class LinePage {
  constructor(
    private readonly dialog: FieldsDialog,
    stroke: kwe_CStroke | null,
    private readonly change: (values: Partial<kwe_CStroke>) => void,
  ) {
    const { flat, rnd, sq } = c_oKweLineCap;
    // A stroke that has a type but no cap of its own shows the flat one; with neither, the field
    // gets null. The join below falls back to round in the same way.
    const cap = dialog.choiceField(
      'line-cap',
      t.textCap,
      [
        [flat, t.textFlat],
        [rnd, t.textRound],
        [sq, t.textSquare],
      ],
      stroke?.LineCap ?? (stroke?.type ? flat : null),
      (LineCap) => change({ LineCap }),
    );
    const { Round, Bevel, Miter } = LineJoinType;
    const join = dialog.choiceField(
      'line-join',
      t.textJoin,
      [
        [Round, t.textRound],
        [Bevel, t.textBevel],
        [Miter, t.textMiter],
      ],
      stroke?.LineJoin ?? (stroke?.type ? Round : null),
      (LineJoin) => change({ LineJoin }),
    );
    // Without a line, nothing has a look.
    for (const field of [cap, join]) field.setDisabled(stroke?.type === c_oKweStrokeType.STROKE_NONE);
    if (!stroke?.canChangeArrows) return;
    addArrowIcons();
    for (const end of ends) this.#makeEnd(end, stroke);
  }

  #makeEnd([end, styleOf, sizeOf, styleText, sizeText]: (typeof ends)[number], stroke: kwe_CStroke): void {
    const cls = `arrows ${end}`;
    const style = new ArrowBox({
      el: this.dialog.place(`${end}-style`),
      cls,
      menuCls: `arrow-list ${end}`,
      ariaLabel: t[styleText],
      data: styles.map(([value, caption]) => ({ value, displayValue: t[caption], idsvg: arrowPictures[value] })),
    });
    const size = new ArrowBox({
      el: this.dialog.place(`${end}-size`),
      cls,
      menuCls: `arrow-list sizes ${end}`,
      ariaLabel: t[sizeText],
    });
    // Redraws the sizes with the chosen arrowhead. Values count from 0 and captions from 1, so
    // value 2 reads 3. An unknown style, null, borrows the picture of None but leaves the list
    // usable; only None itself disables it.
    const showSizes = (kind: number | null, chosen: unknown): void => {
      const typearrow = arrowPictures[kind ?? LineEndType.None];
      const sizes = Array.from({ length: arrowSizeCount }, (_, value) => ({
        value,
        displayValue: `${value + 1}`,
        typearrow,
      }));
      size.setData(sizes);
      size.setValue(chosen, '');
      size.setDisabled(kind === LineEndType.None);
    };
    style.setValue(stroke[styleOf], '');
    showSizes(stroke[styleOf], stroke[sizeOf]);
    style.on('selected', (_box: ArrowBox, { value }: { value: number }) => {
      // The size is read before its list is rebuilt, so it survives a new style. Only the style is
      // reported.
      showSizes(value, size.getValue());
      this.change({ [styleOf]: value });
    });
    size.on('selected', (_box: ArrowBox, { value }: { value: number }) => this.change({ [sizeOf]: value }));
  }
}
