/*
 * Extends the slider so that each thumb carries a colour, painted on a small canvas, and the track
 * shows the resulting gradient. The gradient is made in two stages: changeSliderStyle writes a
 * pattern for the present number of thumbs, and changeGradientStyle fills in their colours and
 * values. The pattern must therefore be renewed after thumbs are added or removed, before the
 * track is painted. Thumbs are drawn for the screen's density and the theme's colours, and are
 * redrawn when either changes.
 */
import { Themes } from '../../controller/Themes.ts';
import { html, type Markup } from '../../core/markup.ts';
import { NotificationCenter } from '../../core/NotificationCenter.ts';
import { applicationPixelRatio } from '../../util/geometry.ts';
import { strings } from '../../util/strings.ts';
import { hexToRgb, type Rgb, rgbToHex } from '../colors/colors.ts';
import { MultiSlider, type MultiSliderOptions, type Thumb } from './MultiSlider.ts';

export interface GradientThumb extends Thumb {
  thumbcolor: HTMLCanvasElement;
  context: CanvasRenderingContext2D;
  /** "#" and six hex digits. */
  colorValue: string;
}

export interface MultiSliderGradientOptions extends MultiSliderOptions {
  /** The stops' colours at the start, in order. */
  colorValues?: readonly string[];
}

const withHash = (color: string): string => (color.startsWith('#') ? color : `#${color}`);

/** Edits the stops of a gradient: a thumb for each, in its colour, on a track that shows the gradient. */
export class MultiSliderGradient extends MultiSlider<GradientThumb> {
  declare options: MultiSlider['options'] & MultiSliderGradientOptions;
  /** The gradient, with places for the colours and the values. */
  readonly styleStr = { common: '' };
  /**
   * Sizes are in CSS pixels, but x2 and y2 are in canvas pixels: drawThumb works them out, and
   * thumbFill relies on them.
   */
  readonly tmbOptions = { width: 12, height: 16, border: 0.5, borderColor: '', borderColorActive: '', x2: 0, y2: 0 };
  scale = 1;

  constructor(options: MultiSliderGradientOptions = {}) {
    super(options);
    // Comes before render, since drawing the thumbs needs the scale and the border colours.
    this.readTheme();
    if (options.el && new.target === MultiSliderGradient) this.render();
  }

  private readTheme(): void {
    this.scale = Math.max(applicationPixelRatio(), 1);
    this.tmbOptions.borderColor = Themes.currentThemeColor('--border-regular-control');
    this.tmbOptions.borderColorActive = Themes.currentThemeColor('--border-control-focus');
  }

  override render(parentEl?: HTMLElement | string): this {
    // A second render must not subscribe the listeners again.
    if (this.rendered) return super.render(parentEl);
    super.render(parentEl);
    this.cmpEl.classList.add('slider-gradient');
    const { colorValues = [] } = this.options;
    // The base has made the thumbs by now, in black; a stop without a colour of its own stays
    // black.
    for (const index of this.thumbs.keys()) this.setColorValue(colorValues[index] ?? '#000000', index);
    this.changeSliderStyle();
    this.changeGradientStyle();
    this.on('change', this.changeGradientStyle);
    this.on('thumbclick', this.onActiveThumb);
    NotificationCenter.on('window:resize', this.onResize, this);
    NotificationCenter.on('uitheme:changed', this.changeColors, this);
    return this;
  }

  protected override thumbContent(): Markup {
    return html`<canvas></canvas>`;
  }

  protected override appendThumb(): GradientThumb {
    const thumb = super.appendThumb();
    thumb.thumb.addEventListener('dblclick', () => this.trigger('thumbdblclick', this));
    thumb.thumbcolor = thumb.thumb.querySelector('canvas')!;
    thumb.context = thumb.thumbcolor.getContext('2d')!;
    thumb.colorValue = '#000000';
    // Setting the size of a canvas clears it, so this comes before the drawing.
    this.setSizeThumb(thumb.thumb, thumb.thumbcolor);
    this.drawThumb(thumb);
    return thumb;
  }

  /** The new stop takes the colour of the one before it. */
  override addThumb(): void {
    const before = this.thumbs.at(-1);
    this.appendThumb();
    // The colour is copied from the last thumb in the list. The track keeps its old picture until
    // changeGradientStyle is called.
    if (before) this.setColorValue(before.colorValue, this.thumbs.length - 1);
    this.changeSliderStyle();
  }

  override removeThumb(index?: number): void {
    // An undefined index lets the default of the base apply, which is the last thumb.
    super.removeThumb(index);
    if (this.rendered) this.changeSliderStyle();
  }

  setColorValue(color: string, index: number): void {
    const thumb = this.thumbs[index];
    if (!thumb) return;
    thumb.colorValue = withHash(color);
    // Paints over the old fill and leaves the outline as it is. The track isn't repainted here.
    this.thumbFill(thumb.context, thumb.colorValue);
  }

  getColorValue(index: number): string {
    return this.thumbs[index]!.colorValue;
  }

  getColorValues(): string[] {
    return this.thumbs.map(({ colorValue }) => colorValue);
  }

  changeSliderStyle(): void {
    const count = this.thumbs.length;
    // Colours take the first numbers and values the following ones: two thumbs give
    // "linear-gradient(to right, {0} {2}%, {1} {3}%)".
    const stops = this.thumbs.map((_, index) => `, {${index}} {${count + index}}%`);
    this.styleStr.common = `linear-gradient(to right${stops.join('')})`;
  }

  changeGradientStyle(): void {
    if (!this.rendered) return;
    // The order of the arguments must match the pattern: first the colours, then the values, which
    // serve as percentages.
    this.trackEl.style.background = strings.format(this.styleStr.common, ...this.getColorValues(), ...this.getValues());
  }

  /** The stop on the left of a position; of several at one place, the last. */
  findLeftThumb(position: number): number {
    let answer = 0;
    let nearest = 100;
    for (const [index, thumb] of this.thumbs.entries()) {
      const distance = position - thumb.position;
      const before = this.thumbs[index - 1];
      const after = this.thumbs[index + 1];
      // Skips a stop when the list around it doesn't enclose the position. For stops at 0, 40 and
      // 100 and a position of 60, the first is skipped because 40 is also on the left, and the
      // answer is 1. With no stop on the left the answer is 0.
      const isOutOfOrder = (before && before.position > position) || (after && after.position < position);
      if (distance <= 0 || distance > nearest || isOutOfOrder) continue;
      answer = index;
      nearest = distance;
    }
    return answer;
  }

  calculationNewColor(color1: string, color2: string, ratio?: number): string {
    // The ratio is the second colour's share in percent, and without one the two mix evenly. From
    // black to white, 25 gives 63.75 in each channel, rounded to 64.
    const weight = ratio ? ratio / 100 : 0.5;
    const second = hexToRgb(color2);
    const mixed = hexToRgb(color1).map((channel, index) =>
      Math.round(channel * (1 - weight) + second[index]! * weight),
    );
    return rgbToHex(mixed as unknown as Rgb);
  }

  /**
   * Adds a stop at a position, in a colour between its neighbours. Without `curIndex` the stop exists already, at `index`.
   * The answer is its colour, without "#".
   */
  addNewThumb(index: number | undefined, position: number, curIndex?: number): string {
    // Searched before the new thumb joins the list, so that it can't be its own neighbour.
    const left = this.findLeftThumb(position);
    const isNew = curIndex !== undefined;
    if (isNew) this.addThumb();
    const place = isNew || index === undefined ? this.thumbs.length - 1 : index;
    const leftColor = this.getColorValue(left);
    // If the left stop is directly before this thumb, left + 1 would be the thumb itself, so the
    // left colour stands in for the right one.
    const rightColor = left === place - 1 ? leftColor : this.getColorValue(left + 1);
    let color: string;
    if (isNew) {
      color = this.calculationNewColor(leftColor, rightColor);
      this.setThumbPosition(place, position);
    } else {
      const start = this.getValue(left);
      // How far the position lies between the two stops, in percent: for stops at 20 and 60, a
      // position of 30 gives 25.
      const ratio = (100 * (position - start)) / (this.getValue(left + 1) - start);
      color = ratio < 0 ? leftColor.slice(1) : this.calculationNewColor(leftColor, rightColor, ratio);
    }
    this.setColorValue(color, place);
    // Sorting comes before the painting, as the colours and values are read in the order of the
    // list. Placing the thumb sends no "change", so the track is repainted here.
    this.sortThumbs();
    this.changeSliderStyle();
    this.changeGradientStyle();
    return color;
  }

  setSizeThumb(_thumb: HTMLElement, canvas: HTMLCanvasElement): void {
    const { width, height } = this.tmbOptions;
    // The canvas has the pixels of the screen but keeps its size on the page: at a scale of 1.5 it
    // is 18 by 24 pixels, shown as 12 by 16.
    canvas.width = Math.trunc(width * this.scale);
    canvas.height = Math.trunc(height * this.scale);
    canvas.style.width = `${width}px`;
    canvas.style.height = `${height}px`;
  }

  /** The horizontal places of the tip: it is flat where the outline has an even width. */
  private getTip(lineWidth: number): [number, number] {
    const { width: w, border: b } = this.tmbOptions;
    const x3 = Math.round(((w - b) / 2) * this.scale) + lineWidth / 2;
    return [x3, Math.trunc((w - b / 2) * this.scale - 0.5) + lineWidth / 2 - x3];
  }

  private trace(
    context: CanvasRenderingContext2D,
    x1: number,
    x2: number,
    y1: number,
    y2: number,
    y3: number,
    lineWidth: number,
  ): void {
    // At a scale of 1 with a line of 1 these are 6.5 and 5, so the tip is a short flat edge; equal
    // numbers would make it a single point.
    const [x3, x4] = this.getTip(lineWidth);
    context.beginPath();
    context.moveTo(x1, y1);
    context.lineTo(x1, y2);
    context.lineTo(x2, y2);
    context.lineTo(x2, y1);
    context.lineTo(x3, y3);
    if (x3 !== x4) context.lineTo(x4, y3);
    context.closePath();
  }

  private get lineWidth(): number {
    // A whole number of at least 1, so the outline doesn't vanish at low densities.
    return Math.max(Math.round(this.tmbOptions.border * this.scale), 1);
  }

  /** A marker whose top points to the track, sharp at every density of the screen. */
  drawThumb({ thumb, context }: GradientThumb): void {
    const { tmbOptions: options, scale, lineWidth: line } = this;
    // Pulls an edge back by one line when it would fall outside the canvas. At a scale of 1.05 the
    // canvas is 16 pixels high and the lower edge comes to 16.5, so it becomes 15.5.
    const inside = (value: number, size: number): number => value - (value >= Math.trunc(size * scale) ? line : 0);
    options.x2 = inside(Math.round((options.width - options.border / 2) * scale) - line / 2, options.width);
    options.y2 = inside(Math.round(options.height * scale) - line / 2, options.height);
    context.lineWidth = line;
    context.strokeStyle = thumb.classList.contains('active') ? options.borderColorActive : options.borderColor;
    // The halves of a line place the stroke's middle inside a pixel, so that a line of 1 covers
    // whole pixels and isn't blurred.
    this.trace(
      context,
      line / 2,
      options.x2,
      Math.round((options.width / 2) * scale) + line / 2,
      options.y2,
      Math.round(scale) + line / 2,
      line,
    );
    context.stroke();
  }

  thumbFill(context: CanvasRenderingContext2D, color: string): void {
    const { tmbOptions: options, scale, lineWidth: line } = this;
    // The fill keeps a gap to the outline. At a scale of 1 it spans 2 to 10 across, its sides run
    // from 8 down to 14, and its tip is at 4, while the outline reaches from 0.5 to 11.5 and down
    // to 15.5.
    const top = Math.trunc((options.width / 2) * scale + 2 * line + 0.5);
    const tip = Math.trunc(scale + 0.5 + 3 * line);
    this.trace(context, 2 * line, options.x2 - 1.5 * line, top, Math.trunc(options.y2 - 1.5 * line), tip, line);
    context.fillStyle = color;
    context.fill();
  }

  redrawThumb(thumb: GradientThumb): void {
    thumb.context.clearRect(0, 0, thumb.thumbcolor.width, thumb.thumbcolor.height);
    // The outline goes first, because it sets the x2 and y2 that the fill needs.
    this.drawThumb(thumb);
    this.thumbFill(thumb.context, thumb.colorValue);
  }

  onActiveThumb(): void {
    // Redraws the whole list, as the thumb that was active before must lose its border colour too.
    for (const thumb of this.thumbs) this.redrawThumb(thumb);
  }

  override setActiveThumb(index: number): void {
    super.setActiveThumb(index);
    this.onActiveThumb();
  }

  onResize(): void {
    this.readTheme();
    for (const thumb of this.thumbs) {
      // Another scale needs another canvas size, and setting it clears the picture, so a redraw
      // follows.
      this.setSizeThumb(thumb.thumb, thumb.thumbcolor);
      this.redrawThumb(thumb);
    }
  }

  changeColors(): void {
    this.readTheme();
    this.onActiveThumb();
  }

  override remove(): void {
    // The notification centre is shared and would go on calling a removed slider; the function and
    // context must be those given to "on".
    NotificationCenter.off('window:resize', this.onResize, this);
    NotificationCenter.off('uitheme:changed', this.changeColors, this);
    super.remove();
  }
}
