/*
 * Holds a colour as hue, saturation and brightness and lets the pointer or the arrow keys change
 * it on two areas. Either input ends in choose, which stores the colour, redraws and triggers
 * "changecolor". setColor redraws without the event, so an owner can write a colour here without
 * getting it back.
 */
import { html } from '../../core/markup.ts';
import { texts } from '../../util/Locale.ts';
import { BaseView, type ControlOptions } from '../BaseView.ts';
import { consume, Keys } from '../keys.ts';
import { type Hsb, hexToRgb, hsbToRgb, rgbToHex, rgbToHsb } from './colors.ts';

const pickerTexts = texts('Common.UI.HSBColorPicker', {
  textSaturation: 'Saturation and brightness',
  textHue: 'Hue',
});

const inside = (value: number, most: number): number => Math.max(0, Math.min(value, most));

/** Mixes a colour on a field of saturation and brightness beside a strip of hues: "changecolor" (picker, "#" and hex). */
export class HSBColorPicker extends BaseView<ControlOptions> {
  /**
   * Kept in this form because hex has no hue for a grey and rounds the rest.
   */
  #color: Hsb = [0, 100, 100];

  constructor(options: ControlOptions = {}) {
    super(options);
    this.setContent(html`<div class="colorpicker">
      <div class="colorpicker-field" tabindex="0" role="slider" aria-label="${pickerTexts.textSaturation}"><i></i></div>
      <div class="colorpicker-hue" tabindex="0" role="slider" aria-label="${pickerTexts.textHue}" aria-valuemin="0" aria-valuemax="360"><i></i></div>
    </div>`);
    // The top is bright: x 0.25 and y 0.4 give saturation 25 and brightness 60.
    this.follow('.colorpicker-field', (x, y) => [this.#color[0], x * 100, (1 - y) * 100]);
    // Ends just short of 360, which would be the same red as 0.
    this.follow('.colorpicker-hue', (_x, y) => [inside(y * 360, 359.9), this.#color[1], this.#color[2]]);
    this.showColor();
  }

  /** Reads the colour from where the pointer is, or one step beside where it was. */
  private follow(selector: string, read: (x: number, y: number) => Hsb): void {
    const area = this.find(selector)!;
    const isField = selector.endsWith('field');
    // The share is held between 0 and 1, so a drag past the edge gives the edge's value.
    const take = (event: PointerEvent): void => {
      const box = area.getBoundingClientRect();
      this.choose(
        read(inside((event.clientX - box.left) / box.width, 1), inside((event.clientY - box.top) / box.height, 1)),
      );
    };
    area.addEventListener('pointerdown', (event) => {
      if (event.button) return;
      // With the capture, moves keep arriving when the pointer leaves the area. It also tells
      // pointermove that a drag is on, and ends by itself at pointerup.
      area.setPointerCapture(event.pointerId);
      take(event);
    });
    area.addEventListener('pointermove', (event) => area.hasPointerCapture(event.pointerId) && take(event));
    area.addEventListener('keydown', (event) => {
      const [hue, saturation, brightness] = this.#color;
      const right = Number(event.keyCode === Keys.RIGHT) - Number(event.keyCode === Keys.LEFT);
      const down = Number(event.keyCode === Keys.DOWN) - Number(event.keyCode === Keys.UP);
      // Other keys pass unconsumed, so Tab still leaves the area.
      if (!right && !down) return;
      consume(event);
      // An arrow moves the field by 1; on the strip, right and down both add 3, so 358 stops at
      // 359.9.
      if (isField) this.choose([hue, inside(saturation + right, 100), inside(brightness - down, 100)]);
      else this.choose([inside(hue + 3 * (right + down), 359.9), saturation, brightness]);
    });
  }

  private choose(color: Hsb): void {
    this.#color = color;
    this.showColor();
    this.trigger('changecolor', this, this.getColor());
  }

  private showColor(): void {
    const [hue, saturation, brightness] = this.#color;
    const field = this.find('.colorpicker-field')!;
    const strip = this.find('.colorpicker-hue')!;
    field.style.backgroundColor = `hsl(${hue} 100% 50%)`;
    field.setAttribute('aria-valuetext', `${Math.round(saturation)}%, ${Math.round(brightness)}%`);
    strip.setAttribute('aria-valuenow', String(Math.round(hue)));
    const mark = field.firstElementChild as HTMLElement;
    mark.style.left = `${saturation}%`;
    mark.style.top = `${100 - brightness}%`;
    // Hue 90 puts the mark at 25% of the strip's height.
    (strip.firstElementChild as HTMLElement).style.top = `${(hue / 360) * 100}%`;
  }

  getColor(): string {
    return `#${rgbToHex(hsbToRgb(this.#color))}`;
  }

  setColor(color: string): void {
    const [hue, saturation, brightness] = rgbToHsb(hexToRgb(color));
    // Greys have no hue: the strip stays where it is.
    this.#color = [saturation > 0 ? hue : this.#color[0], saturation, brightness];
    this.showColor();
  }
}
