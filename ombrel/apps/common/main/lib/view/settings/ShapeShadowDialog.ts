import { mmPerPoint } from '#pravik/common/base/units.ts';
import type { kwe_CShadowProperty } from '#pravik/common/format/effects/kwe_CShadowProperty.ts';
import { kwe_CShapeProperty } from '#pravik/common/format/interface/shapeProperties.ts';
import { MetricSpinner } from '../../component/fields/MetricSpinner.ts';
import { MultiSlider } from '../../component/fields/MultiSlider.ts';
import { Window } from '../../component/Window.ts';
import { html } from '../../core/markup.ts';
import { Common } from '../../core/namespaces.ts';
import { texts } from '../../util/Locale.ts';
import { Metric } from '../../util/Metric.ts';
import type { PreviewHistory } from './DragPreview.ts';
import { panelTexts } from './texts.ts';

declare module '../../core/namespaces.ts' {
  interface CommonViews {
    ShapeShadowDialog: typeof ShapeShadowDialog;
  }
}

const t = texts('Common.Views.ShapeShadowDialog', {
  txtTitle: 'Adjust shadow',
  txtSize: 'Size',
  txtAngle: 'Angle',
  txtDistance: 'Distance',
});

const sliderWidth = 180;

export interface ShapeShadowOptions {
  api: PreviewHistory;
  shadowProps: kwe_CShadowProperty;
  /** Gives what is selected its new look. */
  methodApplySettings?(settings: kwe_CShapeProperty): void;
  /** Hears how the dialog ended: "ok" or "cancel". */
  handler?(result: string): void;
}

/** Adjusts the shadow of the selected shapes, which follow at once. All of it is one step to undo; cancelled, there is none. */
export class ShapeShadowDialog extends Window {
  readonly #own: ShapeShadowOptions;
  /** Transparency, size, angle and distance in points. */
  readonly #values: number[];
  #isOver = false;

  constructor(options: ShapeShadowOptions) {
    const rows = [
      [panelTexts.textTransparency, '%', 100],
      [t.txtSize, '%', 200],
      [t.txtAngle, '°', 360],
      [t.txtDistance, Metric.txtPt, 200],
    ] as const;
    super({
      title: t.txtTitle,
      cls: 'shadow-dialog',
      width: 370,
      // The shapes are to be seen meanwhile.
      transparentMask: true,
      buttons: ['ok', 'cancel'],
      tpl: html`<div class="dialog-fields">${rows.map(
        ([caption], index) =>
          html`<div class="shadow-row"><span>${caption}</span><span class="track-${index}"></span><span class="value-${index}"></span></div>`,
      )}</div>`,
      handler: (result) => this.#end(result === 'ok'),
    });
    this.#own = options;
    const { shadowProps: shadow, api } = options;
    this.#values = [shadow.getTransparency(), shadow.getSize(), shadow.getAngle(), shadow.getDistance() / mmPerPoint];
    this.render();
    for (const [index, [ariaLabel, defaultUnit, maxValue]] of rows.entries()) {
      const value = Math.round(this.#values[index]!);
      const slider = new MultiSlider({
        el: this.getChild(`.track-${index}`),
        width: sliderWidth,
        maxValue,
        values: [value],
        ariaLabel,
      });
      const field = { width: 84, allowDecimal: false, defaultUnit, maxValue, ariaLabel, value };
      const spinner = new MetricSpinner({ el: this.getChild(`.value-${index}`), ...field });
      slider.on('change', (_slider: MultiSlider, moved: number) => {
        spinner.setValue(Math.round(moved), true);
        this.#set(index, moved);
      });
      spinner.on('change changing', () => {
        const typed = spinner.getNumberValue();
        if (typed === null) return;
        slider.setValue(0, typed);
        this.#set(index, typed);
      });
    }
    api.setStartPointHistory();
    this.on('close', () => this.#end(false));
  }

  #set(index: number, value: number): void {
    // An emptied field keeps what it showed, rounded: the shapes keep theirs.
    if (Math.round(value) === Math.round(this.#values[index]!)) return;
    this.#values[index] = value;
    this.setAllProperties(...(this.#values as [number, number, number, number]));
  }

  /** Gives the shapes a shadow. The distance is in points. */
  setAllProperties(transparency: number, size: number, angle: number, distance: number): void {
    const { shadowProps: shadow } = this.#own;
    shadow.putTransparency(transparency);
    shadow.putSize(size);
    shadow.putAngle(angle);
    shadow.putDistance(distance * mmPerPoint);
    const settings = new kwe_CShapeProperty();
    settings.kwe_putShadow(shadow);
    this.#own.methodApplySettings?.(settings);
  }

  /** The shapes look as before, and there is nothing to undo: a value that sets nothing takes the place of the others. */
  handleCancelClose(): void {
    const { api, methodApplySettings, handler } = this.#own;
    methodApplySettings?.(new kwe_CShapeProperty());
    api.setEndPointHistory();
    handler?.('cancel');
  }

  #end(isWanted: boolean): void {
    if (this.#isOver) return;
    this.#isOver = true;
    if (!isWanted) {
      this.handleCancelClose();
      return;
    }
    this.#own.api.setEndPointHistory();
    this.#own.handler?.('ok');
  }
}

Common.Views.ShapeShadowDialog = ShapeShadowDialog;
