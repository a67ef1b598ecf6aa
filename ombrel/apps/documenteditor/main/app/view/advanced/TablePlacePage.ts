/*
 * Sets whether a table stands between the texts or floats among them, and where. Two buttons
 * choose the wrapping, and `#show` swaps the block with alignment and indent for the one with
 * position and distances. Both blocks are built at once, so switching only hides one and shows the
 * other. Each field writes its own part of `changed` when it is altered.
 */
import {
  align_Center,
  align_Left,
  align_Right,
  c_oKweHAnchor,
  c_oKweVAnchor,
  c_oKweXAlign,
  c_oKweYAlign,
} from '#pravik/common/base/codes/textFormatting.ts';
import { longestLength } from '#pravik/common/base/units.ts';
import { CImagePositionH, CImagePositionV, kwe_CPaddings } from '#pravik/common/format/interface/drawingProperties.ts';
import type { CTableProp } from '#pravik/word/interface/tableRecords.ts';
import { Button } from '../../../../../common/main/lib/component/Button.ts';
import { html, type Markup } from '../../../../../common/main/lib/core/markup.ts';
import { type Axis, AxisFields, axisRows } from '../../../../../common/main/lib/view/advanced/AxisFields.ts';
import { advancedTexts } from '../../../../../common/main/lib/view/advanced/texts.ts';
import { type FieldsDialog, fieldRow } from '../../../../../common/main/lib/view/FieldsDialog.ts';
import { marginSides } from './CellPage.ts';
import { tableTexts as t } from './texts.ts';

/**
 * Describes one direction for `AxisFields`: the alignments, the areas to measure from and the
 * record to fill. The lists are functions, so their texts are read when they are called and not
 * when the module loads.
 */
const across: Axis = {
  name: 'across',
  alignments: () => [
    [c_oKweXAlign.Left, advancedTexts.textLeft],
    [c_oKweXAlign.Center, advancedTexts.textCenter],
    [c_oKweXAlign.Right, advancedTexts.textRight],
    [c_oKweXAlign.Inside, advancedTexts.textInside],
    [c_oKweXAlign.Outside, advancedTexts.textOutside],
  ],
  areas: () => {
    const areas = [
      [c_oKweHAnchor.Text, advancedTexts.textColumn],
      [c_oKweHAnchor.Margin, advancedTexts.textMargin],
      [c_oKweHAnchor.Page, advancedTexts.textPage],
    ] as const;
    // Across the page, an alignment and a distance can refer to the same areas. `down` differs in
    // this.
    return { alignment: areas, distance: areas };
  },
  make: () => new CImagePositionH(),
};

const down: Axis = {
  name: 'down',
  alignments: () => [
    [c_oKweYAlign.Top, advancedTexts.textTop],
    [c_oKweYAlign.Center, advancedTexts.textCenter],
    [c_oKweYAlign.Bottom, advancedTexts.textBottom],
    [c_oKweYAlign.Inside, advancedTexts.textInside],
    [c_oKweYAlign.Outside, advancedTexts.textOutside],
  ],
  areas: () => {
    const ofPage = [
      [c_oKweVAnchor.Margin, advancedTexts.textMargin],
      [c_oKweVAnchor.Page, advancedTexts.textPage],
    ] as const;
    // The paragraph is offered only for a distance; an alignment can refer only to the margin or
    // the page.
    return { alignment: ofPage, distance: [[c_oKweVAnchor.Text, advancedTexts.textParagraph], ...ofPage] };
  },
  make: () => new CImagePositionV(),
};

/**
 * In a table that runs from the right, the indent is measured from the right side, and the caption
 * says so.
 */
const indentCaption = ({ isFromRight }: CTableProp): string => (isFromRight ? t.textIndentRight : t.textIndent);

export const tablePlaceRows = (
  settings: CTableProp,
): Markup => html`<div class="wrap-styles" role="radiogroup" aria-label="${advancedTexts.textWrapping}"></div>
  <div class="between-texts setting-columns">${fieldRow(t.textAlign, 'table-align')}${fieldRow(indentCaption(settings), 'table-indent')}</div>
  <div class="around-table">
    ${axisRows(across, advancedTexts.textAcross)}${axisRows(down, advancedTexts.textDown)}
    <h3>${advancedTexts.textDistances}</h3>
    <div class="setting-columns">${marginSides.map(([side, caption]) => fieldRow(advancedTexts[caption], `distance-${side}`))}</div>
  </div>`;

/** Where a table stands: between the texts, or with text around it. */
export class TablePlacePage {
  constructor(
    private readonly dialog: FieldsDialog,
    settings: CTableProp,
    changed: CTableProp,
  ) {
    // The id of the dialog is part of the name, so that the two buttons form a group of their own.
    const toggleGroup = `${dialog.cid}-wrapping`;
    for (const [isFloating, iconCls, caption] of [
      [false, 'btn-wrap-topbottom', t.textInLine],
      [true, 'btn-img-wrap', t.textAround],
    ] as const) {
      // When `Floating` is undefined, neither button is pressed at first.
      const choice = {
        role: 'radio' as const,
        enableToggle: true,
        allowDepress: false,
        toggleGroup,
        pressed: isFloating === settings.Floating,
      };
      const look = { cls: 'btn-toolbar x-huge icon-top', iconCls, caption, canFocused: true };
      const button = new Button({ parentEl: dialog.place('wrap-styles'), ...look, ...choice });
      button.on('click', () => {
        // Only the wrapping is written here. The position and the distances get into `changed`
        // through their own fields.
        changed.put_Floating(isFloating);
        this.#show(isFloating);
      });
    }
    // The lower limit is negative so that the table can reach out past the edge of the text.
    const indent = dialog.lengthField(
      'table-indent',
      indentCaption(settings),
      settings.TableIndent,
      (length) => changed.put_TableIndent(length),
      { minValue: -longestLength },
    );
    // An indent counts only for a table aligned to its starting side. With any other alignment, or
    // none known, the field is off; the callback below keeps to the same rule.
    indent.setDisabled(settings.TableAlign !== align_Left);
    const { textLeft, textRight } = advancedTexts;
    // `align_Left` means the side where the table starts. In a table that runs from the right that
    // side is the right one, so the two captions change places while the values stay.
    const [atStart, atEnd] = settings.isFromRight ? [textRight, textLeft] : [textLeft, textRight];
    dialog.choiceField(
      'table-align',
      t.textAlign,
      [
        [align_Left, atStart],
        [align_Center, advancedTexts.textCenter],
        [align_Right, atEnd],
      ],
      settings.TableAlign,
      (align) => {
        changed.put_TableAlign(align);
        indent.setDisabled(align !== align_Left);
      },
    );
    // A table that stood between texts begins to float where it is.
    const { anchor, Floating, PositionH, PositionV } = settings;
    // Makes a position given as a distance, not as an alignment. For a table 12 mm into its column
    // the result has `RelativeFrom` set to the text anchor, `UseAlign` false and `Value` 12. An
    // undefined value becomes 0.
    const start = <Position extends CImagePositionH>(position: Position, RelativeFrom: number, Value = 0): Position =>
      Object.assign(position, { RelativeFrom, UseAlign: false, Value, Percent: false });
    const { Text } = c_oKweHAnchor;
    const placeAcross = Floating ? PositionH : start(new CImagePositionH(), Text, anchor?.Calculate_X_Value(Text));
    // Down the page no place is looked up: the distance starts at 0 from the paragraph.
    const placeDown = Floating ? PositionV : start(new CImagePositionV(), c_oKweVAnchor.Text);
    // The function before the last gives the table's place measured from a given area, or 0 if
    // there is no anchor.
    new AxisFields(
      dialog,
      across,
      advancedTexts.textAcross,
      placeAcross ?? null,
      (area) => anchor?.Calculate_X_Value(area) ?? 0,
      (place) => changed.put_PositionH(place),
    );
    new AxisFields(
      dialog,
      down,
      advancedTexts.textDown,
      placeDown ?? null,
      (area) => anchor?.Calculate_Y_Value(area) ?? 0,
      (place) => changed.put_PositionV(place),
    );
    // The four fields share this record, so a second distance is added to the first and does not
    // replace it. It gets only the sides that were altered.
    const distances = new kwe_CPaddings();
    for (const [side, caption] of marginSides)
      dialog.lengthField(`distance-${side}`, advancedTexts[caption], settings.TablePaddings?.[side], (distance) => {
        distances[side] = distance;
        changed.put_TablePaddings(distances);
      });
    // An undefined `Floating` is treated as standing between the texts.
    this.#show(Floating === true);
  }

  #show(isFloating: boolean): void {
    this.dialog.place('between-texts').hidden = isFloating;
    this.dialog.place('around-table').hidden = !isFloating;
  }
}
