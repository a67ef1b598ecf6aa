/*
 * Changes the size of the selected drawings, turns and mirrors them, and sets how text flows
 * around them. Sizes, the ratio lock and the wrapping go out as new records holding only the
 * changed values, through the apply that the constructor is given. Turns and flips go straight to
 * the engine's api instead. show brings the controls in line with the selection, and also sets the
 * ratio and the limits that the next resize reads.
 */
import { c_oKweWrapStyle2 } from '#pravik/common/base/codes/binary/documentDrawings.ts';
import { longestLength } from '#pravik/common/base/units.ts';
import { kwe_CImgProperty } from '#pravik/common/format/interface/drawingProperties.ts';
import type { CGraphicObjectBase } from '#pravik/common/shapes/objects/CGraphicObjectBase.ts';
import type { Button } from '../../component/Button.ts';
import { ComboBox } from '../../component/fields/ComboBox.ts';
import type { MetricSpinner } from '../../component/fields/MetricSpinner.ts';
import { html, type Markup } from '../../core/markup.ts';
import { longestSide, shortestSide } from '../../util/lengths.ts';
import { Metric } from '../../util/Metric.ts';
import { wrapStyles } from '../drawing/drawingMenu.ts';
import { drawingTexts as t } from '../drawing/texts.ts';
import { fitSides } from './fitSides.ts';
import { type PanelApi, type PanelBase, row } from './PanelBase.ts';
import { panelTexts } from './texts.ts';

/**
 * The rows of wrapping and turn-left are hidden through their closest element of class setting, so
 * both must stay inside one.
 */
export const frameRows = (): Markup => html`<div class="setting-group frame-rows">
  <h3>${panelTexts.textSize}</h3>
  ${row(panelTexts.textWidth, 'width field')}
  ${row(panelTexts.textHeight, 'height field')}
  ${row(panelTexts.textKeepRatio, 'ratio')}
  <div class="setting"><span>${t.textTurn}</span><span class="buttons"><span class="turn-left"></span><span class="turn-right"></span><span class="flip-h"></span><span class="flip-v"></span></span></div>
  ${row(t.textWrapping, 'wrapping', 'wide')}
</div>`;

type Panel = PanelBase<PanelApi, kwe_CImgProperty>;

/** The rows for the size of drawings, for the way they are turned and, in texts, for how these flow around them. */
export class FrameSection {
  readonly spnWidth: MetricSpinner;
  readonly spnHeight: MetricSpinner;
  readonly btnRatio: Button;
  readonly btnFlipH: Button;
  readonly btnFlipV: Button;
  /**
   * Kept apart from the flips, which have one more reason to be disabled.
   */
  readonly #turns: readonly Button[];
  readonly #wrapping: ComboBox;
  /** The width of what is selected for one millimetre of its height. */
  _nRatio: number | null = null;

  constructor(
    private readonly panel: Panel,
    private readonly apply: (settings: kwe_CImgProperty) => void,
  ) {
    // Functions rather than values, so that the fields read what is selected when they ask, not
    // what was selected when the section was made.
    const shown = (): kwe_CImgProperty | null => panel._originalProps;
    const first = (): CGraphicObjectBase | undefined => panel.api?.getGraphicController()?.getSelectedArray()[0];
    this.spnWidth = panel.lengthField(
      'width',
      panelTexts.textWidth,
      () => shown()?.Width,
      (width) => this.#resize(width, true),
      { readFirst: () => first()?.extX },
    );
    this.spnHeight = panel.lengthField(
      'height',
      panelTexts.textHeight,
      () => shown()?.Height,
      (height) => this.#resize(height, false),
      { readFirst: () => first()?.extY },
    );
    this.btnRatio = panel.button('ratio', {
      iconCls: 'btn-lock',
      hint: panelTexts.textKeepRatio,
      enableToggle: true,
    });
    this.btnRatio.on('click', () => this.#send({ lockAspect: this.btnRatio.pressed }));
    // These buttons send no record: the engine works on the selection itself. Without an api the
    // click does nothing but complete.
    const button = (place: string, iconCls: string, hint: string, run: (api: PanelApi) => void): Button => {
      const made = panel.button(place, { iconCls, hint });
      made.on('click', () => {
        if (panel.api) run(panel.api);
        panel.complete();
      });
      return made;
    };
    // Each drawing turns from where it is, and is mirrored as it is seen.
    this.#turns = [
      button('turn-left', 'btn-rotate-270', t.textTurnLeft, (api) => api.kwe_turnDrawings(-90)),
      button('turn-right', 'btn-rotate-90', t.textTurnRight, (api) => api.kwe_turnDrawings(90)),
    ];
    this.btnFlipH = button('flip-h', 'btn-flip-hor', t.textFlipAcross, (api) => api.kwe_flipDrawings(true));
    this.btnFlipV = button('flip-v', 'btn-flip-vert', t.textFlipDown, (api) => api.kwe_flipDrawings(false));
    this.#wrapping = panel.lock(
      new ComboBox({
        el: panel.place('wrapping'),
        editable: false,
        ariaLabel: t.textWrapping,
        data: wrapStyles.map(([style, caption]) => ({
          value: c_oKweWrapStyle2[style],
          displayValue: t[caption],
        })),
      }),
    );
    // What stood in a line stays where it was: the engine sees to that.
    this.#wrapping.on('selected', (_combo: ComboBox, { value }: { value: number }) =>
      this.#send({ WrappingStyle: value }),
    );
  }

  #send(values: Partial<kwe_CImgProperty>): void {
    this.apply(Object.assign(new kwe_CImgProperty(), values));
    this.panel.complete();
  }

  /**
   * Lengths are in millimetres, while the fields keep their limits in the unit on show, so these
   * are converted first. With the ratio locked, the other side follows: a drawing of 100 × 50 has
   * the ratio 2, so a width of 80 asks for a height of 80 × 1/2 = 40, and a height of 30 for a
   * width of 30 × 2 = 60. fitSides gets both limits, as the side that follows has one too.
   */
  #resize(length: number, isWidth: boolean): void {
    const settings = new kwe_CImgProperty();
    const { btnRatio, _nRatio, spnWidth, spnHeight } = this;
    const longestOf = (field: MetricSpinner): number => Metric.fnRecalcToMM(field.options.maxValue);
    const longest = { width: longestOf(spnWidth), height: longestOf(spnHeight) };
    // Without a known ratio only the given side is set, even when the lock is pressed.
    if (btnRatio.pressed && _nRatio) {
      const { own, other } = isWidth
        ? fitSides(length, 1 / _nRatio, { own: longest.width, other: longest.height })
        : fitSides(length, _nRatio, { own: longest.height, other: longest.width });
      Object.assign(settings, isWidth ? { Width: own, Height: other } : { Width: other, Height: own });
    } else if (isWidth) settings.Width = length;
    else settings.Height = length;
    this.apply(settings);
  }

  show(settings: kwe_CImgProperty): void {
    const { Width, Height, lockAspect, WrappingStyle, ShapeProperties } = settings;
    // Null if either side is missing or zero, which also rules out a division by zero here and in
    // #resize.
    this._nRatio = Width && Height ? Width / Height : null;
    this.btnRatio.toggle(lockAspect === true, true);
    // Turning needs both an unlocked panel and the engine's consent for this selection. Without an
    // api it is off.
    const canTurn = !this.panel._state.DisabledControls && this.panel.api?.kwe_canTurnDrawings() === true;
    for (const turn of this.#turns) turn.setDisabled(!canTurn);
    // The parts of a diagram stand as it places them.
    const canFlip = canTurn && ShapeProperties?.isFromSmartArtInternal !== true;
    for (const flip of [this.btnFlipH, this.btnFlipV]) flip.setDisabled(!canFlip);
    // Either value is enough to tell that the drawings are in a text. Both are compared with null
    // alone, so elsewhere they must be null and not undefined.
    const isInText = WrappingStyle !== null || settings.PositionH !== null;
    this.panel.place('wrapping').closest<HTMLElement>('.setting')!.hidden = !isInText;
    this.#wrapping.setValue(WrappingStyle, '');
    // The limits depend on the selection and on the unit, so they are set at each show. #resize
    // later reads the upper ones back from the fields.
    for (const field of [this.spnWidth, this.spnHeight]) {
      field.setMinValue(Metric.fnRecalcFromMM(shortestSide(settings)));
      field.setMaxValue(Metric.fnRecalcFromMM(isInText ? longestLength : longestSide));
    }
  }

  /** Some drawings always stand upright. */
  hideTurns(): void {
    // The flips stand in the same row and go with it. show disables these buttons but does not
    // bring the row back, so one call is enough.
    this.panel.place('turn-left').closest<HTMLElement>('.setting')!.hidden = true;
  }
}
