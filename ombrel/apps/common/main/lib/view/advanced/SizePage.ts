/*
 * Edits the width and height of drawings, each as a length or, in a text, as a share of part of
 * the page. A side has a length field, a share field and perhaps a list that says which of the two
 * counts; #show swaps which one is seen. An edit of a length may carry the other side along by the
 * kept ratio. Edits of a size end in #send, which reads both sides again and reports them
 * together, lengths in millimetres and shares as fractions.
 */
import { c_oKweSizeRelFromH as H, c_oKweSizeRelFromV as V } from '#pravik/common/base/codes/binary/documentDrawings.ts';
import type { kwe_CImgProperty } from '#pravik/common/format/interface/drawingProperties.ts';
import type { ComboBox } from '../../component/fields/ComboBox.ts';
import type { MetricSpinner } from '../../component/fields/MetricSpinner.ts';
import { html, type Markup } from '../../core/markup.ts';
import { shortestSide } from '../../util/lengths.ts';
import { Metric } from '../../util/Metric.ts';
import { type Choice, fieldRow } from '../FieldsDialog.ts';
import { fitSides } from '../settings/fitSides.ts';
import type { ImageSettingsAdvanced } from './ImageSettingsAdvanced.ts';
import { advancedTexts as t } from './texts.ts';

/** A side that is a length, and no share of a part of the page. */
const asLength = -1;
/**
 * In percent, so a side may be up to ten times the part it is measured by.
 */
const greatestShare = 1000;

const sharesAcross = (): Choice<number>[] => [
  [asLength, t.textLength],
  [H.sizerelfromhPage, t.textShareOfPage],
  [H.sizerelfromhMargin, t.textShareOfMargins],
  [H.sizerelfromhLeftMargin, t.textShareOfLeft],
  [H.sizerelfromhRightMargin, t.textShareOfRight],
  [H.sizerelfromhInsideMargin, t.textShareOfInside],
  [H.sizerelfromhOutsideMargin, t.textShareOfOutside],
];
const sharesDown = (): Choice<number>[] => [
  [asLength, t.textLength],
  [V.sizerelfromvPage, t.textShareOfPage],
  [V.sizerelfromvMargin, t.textShareOfMargins],
  [V.sizerelfromvTopMargin, t.textShareOfTop],
  [V.sizerelfromvBottomMargin, t.textShareOfBottom],
  [V.sizerelfromvInsideMargin, t.textShareOfInside],
  [V.sizerelfromvOutsideMargin, t.textShareOfOutside],
];

export const sizeRows = (isInText: boolean): Markup => html`<div class="setting-columns">
    <div class="setting"><span>${t.textWidth}</span><span class="width"></span><span class="width-share"></span></div>
    <div class="setting"><span>${t.textHeight}</span><span class="height"></span><span class="height-share"></span></div>
    ${isInText && html`${fieldRow(t.textWidthOf, 'width-of')}${fieldRow(t.textHeightOf, 'height-of')}`}
  </div>
  <div class="setting-checks"><div class="keep-ratio"></div><div><button type="button" class="link original-size" hidden>${t.textOriginalSize}</button></div></div>`;

type Side = 'width' | 'height';
type Change = (values: Partial<kwe_CImgProperty>) => void;

interface SideFields {
  readonly length: MetricSpinner;
  /** What the field says of the size as it is: rounded, it would be another one. */
  readonly start: string;
  readonly share: MetricSpinner;
  /**
   * Null for drawings outside a text, whose sides can't be shares.
   */
  readonly relation: ComboBox | null;
}

/** The size of drawings: two lengths or, of those that float in texts, shares of parts of the page. */
export class SizePage {
  readonly #sides: Record<Side, SideFields>;
  readonly #settings: kwe_CImgProperty;
  #isRatioKept: boolean;
  #isFloating = false;
  /** The height for one of the width. */
  readonly #ratio: number | null;

  constructor(
    private readonly dialog: ImageSettingsAdvanced,
    isInText: boolean,
    private readonly change: Change,
  ) {
    const settings = dialog._originalProps;
    const { Width, Height } = settings;
    this.#settings = settings;
    this.#isRatioKept = settings.lockAspect === true;
    // For 400 by 200 this is 0.5. A side that is null or zero leaves no ratio, and #resize then
    // lets the other side be.
    this.#ratio = Width && Height ? Height / Width : null;
    // The settings must be kept before this, as #makeSide reads them. The field callbacks read
    // #sides, so they must not run until both sides exist.
    this.#sides = { width: this.#makeSide('width', isInText), height: this.#makeSide('height', isInText) };
    this.setFloating(false);
    dialog.checkField('keep-ratio', t.textKeepRatio, settings.lockAspect, (lockAspect) => {
      this.#isRatioKept = lockAspect;
      change({ lockAspect });
    });
    const original = dialog.place('original-size');
    original.hidden = !dialog.sizeOriginal;
    original.addEventListener('click', () => this.setOriginalSize());
  }

  #makeSide(side: Side, isInText: boolean): SideFields {
    const { dialog } = this;
    const isWidth = side === 'width';
    const settings = this.#settings;
    const caption = isWidth ? t.textWidth : t.textHeight;
    const relative = isWidth ? settings.SizeRelH : settings.SizeRelV;
    const value = isWidth ? settings.Width : settings.Height;
    // The dialog keeps its maximum in the unit that people read, while the limits here are in
    // millimetres, like the value.
    const maxValue = Metric.fnRecalcToMM(dialog.sizeMax[side]);
    const limits = { minValue: shortestSide(settings), maxValue };
    const length = dialog.lengthField(side, caption, value, () => this.#resize(side), limits);
    const share = { defaultUnit: '%', minValue: 1, maxValue: greatestShare, ariaLabel: caption };
    // A stored fraction of 0.5 shows as 50 percent. A fraction of 0 means that the side is no
    // share: the share field gets null and the list says length.
    return {
      length,
      start: length.getValue(),
      share: dialog.numberField(
        `${side}-share`,
        relative?.Percent ? relative.Percent * 100 : null,
        () => this.#send(),
        share,
      ),
      relation: isInText
        ? dialog.choiceField(
            `${side}-of`,
            isWidth ? t.textWidthOf : t.textHeightOf,
            isWidth ? sharesAcross() : sharesDown(),
            relative?.Percent ? relative.RelativeFrom : asLength,
            () => {
              this.#show(side);
              this.#send();
            },
          )
        : null,
    };
  }

  #isShare(side: Side): boolean {
    // The list keeps its choice while the drawing stands in a line, but it counts only when
    // floating.
    return this.#isFloating && this.#relationOf(side) !== asLength;
  }

  #relationOf(side: Side): number {
    return Number(this.#sides[side].relation?.getValue() ?? asLength);
  }

  #show(side: Side): void {
    const { share, relation } = this.#sides[side];
    const isShare = this.#isShare(side);
    // An empty share becomes 100 before it is seen, the same value that #send assumes for an empty
    // one.
    if (isShare && share.getNumberValue() === null) share.setValue(100, true);
    this.dialog.place(side).hidden = isShare;
    this.dialog.place(`${side}-share`).hidden = !isShare;
    relation?.setDisabled(!this.#isFloating);
  }

  /** What stands in a line of text has a length only. */
  setFloating(isFloating: boolean): void {
    this.#isFloating = isFloating;
    this.#show('width');
    this.#show('height');
  }

  /** With constant proportions the other side follows, as far as it may grow. */
  #resize(side: Side): void {
    const { width, height } = this.#sides;
    const [own, other] = side === 'width' ? [width.length, height.length] : [height.length, width.length];
    const value = own.getNumberValue();
    // The ratio is height by width, so with 0.5 a new width uses it as it is and a new height uses
    // 1 / 0.5 = 2.
    const ratio = side === 'width' ? this.#ratio : this.#ratio && 1 / this.#ratio;
    // A side that is a share has no length that could follow.
    const isOtherLength = !this.#isShare(side === 'width' ? 'height' : 'width');
    if (this.#isRatioKept && ratio && value && isOtherLength) {
      // Both maximums go in, and the edited side is written back too, as fitting may give it
      // another value than the one typed.
      const fitted = fitSides(value, ratio, { own: own.options.maxValue, other: other.options.maxValue });
      own.setValue(fitted.own, true);
      other.setValue(fitted.other, true);
    }
    this.#send();
  }

  setOriginalSize(): void {
    const { sizeOriginal } = this.dialog;
    if (!sizeOriginal) return;
    for (const side of ['width', 'height'] as const) {
      // The share ends first, so that #show brings the length field back before it is filled. One
      // report follows after both sides.
      const { length, relation } = this.#sides[side];
      relation?.setValue(asLength);
      this.#show(side);
      length.setValue(sizeOriginal[side], true);
    }
    this.#send();
  }

  /** Both sides go together: a new length of one would end the share that the other is. */
  #send(): void {
    const read = (side: Side): number | null => {
      const { length, start } = this.#sides[side];
      const value = length.getNumberValue();
      if (value === null || this.#isShare(side)) return null;
      // Compared as text: a field that still reads as at the start gives the exact original number
      // instead of its rounded form.
      if (length.getValue() === start) return side === 'width' ? this.#settings.Width : this.#settings.Height;
      return Metric.fnRecalcToMM(value);
    };
    const shareOf = (side: Side, page: number): kwe_CImgProperty['SizeRelH'] => {
      if (!this.#sides[side].relation) return null;
      // Zero percent with the page as its area stands for no share, just as #makeSide reads zero
      // as a length.
      if (!this.#isShare(side)) return { RelativeFrom: page, Percent: 0 };
      // A share of 50 goes out as 0.5, and an empty field as 1.
      return { RelativeFrom: this.#relationOf(side), Percent: (this.#sides[side].share.getNumberValue() ?? 100) / 100 };
    };
    this.change({
      Width: read('width'),
      Height: read('height'),
      SizeRelH: shareOf('width', H.sizerelfromhPage),
      SizeRelV: shareOf('height', V.sizerelfromvPage),
    });
  }
}
