/*
 * Places floating drawings along two axes, across and down, each described by a table of
 * alignments and areas that AxisFields turns into fields. The current place comes from the
 * settings, or is made up from distances where the drawing still stands in a line. Choices on
 * either axis are reported as a whole position; those on the vertical one also refresh the box
 * that says whether the drawing moves with its text, and that box in turn changes the area the
 * vertical distance counts from.
 */
import {
  c_oKweWrapStyle2,
  c_oKweRelativeFromH as H,
  c_oKweRelativeFromV as V,
} from '#pravik/common/base/codes/binary/documentDrawings.ts';
import { c_oKweXAlign, c_oKweYAlign } from '#pravik/common/base/codes/textFormatting.ts';
import {
  CImagePositionH,
  CImagePositionV,
  type kwe_CImgProperty,
} from '#pravik/common/format/interface/drawingProperties.ts';
import type { CheckBox } from '../../component/fields/CheckBox.ts';
import { html, type Markup } from '../../core/markup.ts';
import type { Choice, FieldsDialog } from '../FieldsDialog.ts';
import { type Axis, AxisFields, axisRows, type Place } from './AxisFields.ts';
import { advancedTexts as t } from './texts.ts';

const across: Axis = {
  name: 'across',
  alignments: () => [
    [c_oKweXAlign.Left, t.textLeft],
    [c_oKweXAlign.Center, t.textCenter],
    [c_oKweXAlign.Right, t.textRight],
    [c_oKweXAlign.Inside, t.textInside],
    [c_oKweXAlign.Outside, t.textOutside],
  ],
  areas: () => {
    const ofPage: readonly Choice<number>[] = [
      [H.Margin, t.textMargin],
      [H.Page, t.textPage],
      [H.LeftMargin, t.textLeftMargin],
      [H.RightMargin, t.textRightMargin],
      [H.InsideMargin, t.textInsideMargin],
      [H.OutsideMargin, t.textOutsideMargin],
    ];
    const all: readonly Choice<number>[] = [[H.Column, t.textColumn], ...ofPage, [H.Character, t.textCharacter]];
    // Column and character serve for aligning and for distances, but a share is offered of the
    // page and its margins only.
    return { alignment: all, distance: all, share: ofPage };
  },
  make: () => new CImagePositionH(),
};

const down: Axis = {
  name: 'down',
  alignments: () => [
    [c_oKweYAlign.Top, t.textTop],
    [c_oKweYAlign.Center, t.textCenter],
    [c_oKweYAlign.Bottom, t.textBottom],
    [c_oKweYAlign.Inside, t.textInside],
    [c_oKweYAlign.Outside, t.textOutside],
  ],
  areas: () => {
    const ofPage: readonly Choice<number>[] = [
      [V.Margin, t.textMargin],
      [V.Page, t.textPage],
      [V.TopMargin, t.textTopMargin],
      [V.BottomMargin, t.textBottomMargin],
      [V.InsideMargin, t.textInsideMargin],
      [V.OutsideMargin, t.textOutsideMargin],
    ];
    const line: Choice<number> = [V.Line, t.textLineOfText];
    // A paragraph has no height to be aligned in before it is laid out.
    return { alignment: [...ofPage, line], distance: [[V.Paragraph, t.textParagraph], ...ofPage, line], share: ofPage };
  },
  make: () => new CImagePositionV(),
};

export const positionRows = (): Markup => html`<p class="hint in-line">${t.textInLineHint}</p>
  <div class="floating">${axisRows(across, t.textAcross)}${axisRows(down, t.textDown)}
    <div class="setting-checks"><div class="move-with-text"></div><div class="allow-overlap"></div></div>
  </div>`;

/** What hangs a drawing on its text. */
const withText: readonly (number | null)[] = [V.Paragraph, V.Line];

/** Where drawings that float in a text stand on the page. */
export class PositionPage {
  readonly #down: AxisFields;
  readonly #moves: CheckBox;

  constructor(
    private readonly dialog: FieldsDialog,
    settings: kwe_CImgProperty,
    change: (values: Partial<kwe_CImgProperty>) => void,
  ) {
    // What stood in a line begins its new life where it was.
    const isInLine = settings.WrappingStyle === c_oKweWrapStyle2.Inline;
    // Gives a plain distance, with no alignment and no percentage. The measuring area and the
    // value belong together: a distance from the column is only right with Column as its area.
    const start = <Position extends Place>(position: Position, RelativeFrom: number, Value: number): Position =>
      Object.assign(position, { RelativeFrom, UseAlign: false, Value, Percent: false });
    const placeAcross = isInLine
      ? start(new CImagePositionH(), H.Column, settings.get_Value_X(H.Column))
      : settings.PositionH;
    const placeDown = isInLine
      ? start(new CImagePositionV(), V.Paragraph, settings.get_Value_Y(V.Paragraph))
      : settings.PositionV;
    new AxisFields(
      dialog,
      across,
      t.textAcross,
      placeAcross,
      (area) => settings.get_Value_X(area),
      (PositionH) => change({ PositionH }),
    );
    // Its callback reaches #moves through #showMoves, and #moves is made below, so the callback
    // must not run during construction.
    this.#down = new AxisFields(
      dialog,
      down,
      t.textDown,
      placeDown,
      (area) => settings.get_Value_Y(area),
      (PositionV) => {
        change({ PositionV });
        this.#showMoves();
      },
    );
    // Begins with no value, as #showMoves sets it from the area. Ticking counts the distance from
    // the paragraph, unticking from the page.
    this.#moves = dialog.checkField('move-with-text', t.textMoveWithText, null, (isMoving) =>
      this.#down.countFrom(isMoving ? V.Paragraph : V.Page),
    );
    this.#showMoves();
    dialog.checkField('allow-overlap', t.textOverlap, settings.AllowOverlap, (AllowOverlap) =>
      change({ AllowOverlap }),
    );
  }

  #showMoves(): void {
    // Paragraph and line both tick the box, so a drawing hung on its line shows as moving, though
    // ticking would choose the paragraph. With no known area, null, the box is indeterminate.
    const { area } = this.#down;
    this.#moves.setValue(area === null ? 'indeterminate' : withText.includes(area), true);
  }

  /** What stands in a line has no place of its own. */
  setFloating(isFloating: boolean): void {
    // Exactly one of the hint and the fields is shown at a time.
    this.dialog.place('in-line').hidden = isFloating;
    this.dialog.place('floating').hidden = !isFloating;
  }
}
