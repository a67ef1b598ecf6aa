/*
 * Ties a slider and a number field together, so that both show one value and either can change it.
 * A drag goes through the panel's preview and completes when it ends, whereas a typed number is
 * applied directly. The field adds itself to the panel's locked controls, and setDisabled() passes
 * the lock on to both parts.
 */
import { MetricSpinner } from '../../component/fields/MetricSpinner.ts';
import { MultiSlider } from '../../component/fields/MultiSlider.ts';
import { element, html } from '../../core/markup.ts';
import type { PanelBase, PanelControl } from './PanelBase.ts';

export interface SliderFieldOptions {
  ariaLabel: string;
  /** Applies a value to what is selected. */
  apply(value: number): void;
  unit?: string;
  minValue?: number;
  maxValue?: number;
}

type Panel = Pick<PanelBase<never, object>, 'place' | 'preview' | 'complete' | 'lockedControls'>;

const sliderWidth = 400;

/** A number that is dragged or typed. The object follows while it is dragged. */
export class SliderField implements PanelControl {
  readonly slider: MultiSlider;
  readonly spinner: MetricSpinner;
  /**
   * The value last given to setValue(). Dragging and typing don't touch it.
   */
  #value: number | null = null;

  constructor(panel: Panel, name: string, options: SliderFieldOptions) {
    const { ariaLabel, apply, unit = '%', minValue = 0, maxValue = 100 } = options;
    const place = panel.place(name);
    place.classList.add('with-slider');
    const [track, number] = [element(html`<span></span>`), element(html`<span class="number"></span>`)];
    place.append(track, number);
    const range = { minValue, maxValue, ariaLabel };
    this.slider = new MultiSlider({ el: track, width: sliderWidth, values: [minValue], ...range });
    this.spinner = new MetricSpinner({ el: number, width: 74, defaultUnit: unit, allowDecimal: false, ...range });
    this.slider.on('change', (_slider: MultiSlider, value: number) => {
      // The field takes no decimals, but the object gets the value as it was dragged: 41.6 shows
      // as 42 and is applied as 41.6.
      this.spinner.setValue(Math.round(value), true);
      panel.preview.move(() => apply(value));
    });
    // The second event tells of a drag that ended far below.
    this.slider.on('changecomplete removethumb', () => {
      panel.preview.end();
      panel.complete();
    });
    this.spinner.on('change', () => {
      const value = this.spinner.getNumberValue();
      // An entry without a number applies nothing, and both controls go back to the last value
      // that was set.
      if (value === null) this.setValue(this.#value);
      else {
        this.slider.setValue(0, value);
        apply(value);
      }
      panel.complete();
    });
    panel.lockedControls.push(this);
  }

  /** Null where the selected objects differ. */
  setValue(value: number | null): void {
    this.#value = value;
    this.spinner.setValue(value === null ? '' : Math.round(value), true);
    // A slider can't be empty, so for differing objects it rests at its minimum while the number
    // field is blank.
    this.slider.setValue(0, value ?? this.slider.minValue);
  }

  setDisabled(isDisabled: boolean): void {
    this.slider.setDisabled(isDisabled);
    this.spinner.setDisabled(isDisabled);
  }
}
