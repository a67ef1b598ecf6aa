/*
 * Lays out the rows for editing a gradient fill and keeps the controls, the slider's thumbs and
 * the record for the engine in step. `show` loads a gradient from the engine, and `begin` supplies
 * two stops where no colours are known yet. A change by the user alters the thumbs, angle or type
 * first and then goes through `#finish`, which sends the changed part as built by `read`, redraws
 * the controls and tells the panel. Steps of a drag go through the panel's preview instead, and
 * `#finish` then closes it.
 */
import { c_oKweFill, c_oKweFillGradType, GradPathKind } from '#pravik/common/base/codes/drawing.ts';
import { kwe_CFillGrad, kwe_CShapeFill } from '#pravik/common/format/interface/fills.ts';
import { kwe_CColor } from '#pravik/common/format/interface/kwe_CColor.ts';
import type { Button } from '../../component/Button.ts';
import type { ButtonColored } from '../../component/ButtonColored.ts';
import { ComboBox } from '../../component/fields/ComboBox.ts';
import { MetricSpinner } from '../../component/fields/MetricSpinner.ts';
import { type GradientThumb, MultiSliderGradient } from '../../component/fields/MultiSliderGradient.ts';
import { Menu } from '../../component/menus/Menu.ts';
import type { MenuItem } from '../../component/menus/MenuItem.ts';
import { element, html, type Markup } from '../../core/markup.ts';
import { ThemeColor } from '../../util/ThemeColor.ts';
import { fillTexts as t } from './fillTexts.ts';
import { type PanelApi, type PanelBase, type PanelControl, row, showColor } from './PanelBase.ts';

/**
 * The engine's units in one degree: 90° is sent as 5,400,000, and `show` divides by this what
 * `read` multiplies by it.
 */
const degree = 60_000;
/** Positions of the engine in one per cent. */
const percent = 1000;
const [fewestStops, mostStops] = [2, 10];
const trackWidth = 400;
const nearlyWhite = 240;
/** The directions to choose from, in degrees: from the left, and on clockwise. */
const directions = [0, 45, 90, 135, 180, 225, 270, 315];
/** Colours of a radial gradient come closer to the middle on a small button. */
const radialShare = 0.7;

const { GRAD_LINEAR, GRAD_PATH } = c_oKweFillGradType;

/**
 * The constructor looks up these class names through `panel.place`, so the rows have to be in the
 * panel's form before a `GradientEditor` is made.
 */
export const gradientRows = (): Markup => html`
  <div class="setting-group fill-gradient">
    ${row(t.textGradientType, 'gradient-type field')}
    ${row(t.textDirection, 'gradient-direction')}
    ${row(t.textAngle, 'gradient-angle field')}
    <div class="setting wide"><span>${t.textStops}</span><span class="gradient-stops"></span></div>
    <div class="setting"><span class="buttons"><span class="gradient-color"></span><span class="gradient-add"></span><span class="gradient-remove"></span></span><span class="gradient-position"></span></div>
  </div>`;

/** Its colours and their places, or the way in which they follow each other. */
type GradientPart = 'stops' | 'way';

/**
 * Edits a gradient. Its stops are the thumbs of the slider, in their order: each has its place, its colour, and the colour of
 * the theme that it came from.
 */
export class GradientEditor implements PanelControl {
  readonly sldrGradient: MultiSliderGradient;
  readonly spnGradPosition: MetricSpinner;
  readonly numGradientAngle: MetricSpinner;
  readonly btnDirection: Button;
  GradFillType: number = GRAD_LINEAR;
  readonly #type: ComboBox;
  readonly #color: ButtonColored;
  readonly #swatch: HTMLElement;
  readonly #buttons: readonly Button[];
  /** The colours as the engine knows them. */
  readonly #colors = new Map<GradientThumb, kwe_CColor>();
  /**
   * No control changes this. It is kept from the last shown gradient that named a path, so a
   * radial gradient goes back with the path it came with.
   */
  #pathType: number = GradPathKind.circle;
  #angle = 90;
  #isDisabled = false;

  constructor(
    private readonly panel: PanelBase<PanelApi, object>,
    private readonly apply: (fill: kwe_CShapeFill) => void,
  ) {
    this.#type = new ComboBox({
      el: panel.place('gradient-type'),
      editable: false,
      ariaLabel: t.textGradientType,
      data: [
        { value: GRAD_LINEAR, displayValue: t.textLinear },
        { value: GRAD_PATH, displayValue: t.textRadial },
      ],
    });
    this.#type.on('selected', (_combo: ComboBox, { value }: { value: number }) => {
      this.GradFillType = value;
      this.#finish('way');
    });
    const menu = new Menu({
      cls: 'gradient-directions',
      items: directions.map((value) => ({
        value,
        template: () => html`<a class="menu-item" tabindex="-1" aria-label="${value}°"><i class="swatch"></i></a>`,
      })),
    });
    menu.on('show:before', () => this.#paintDirections(menu));
    menu.on('item:click', (_menu: Menu, { value }: MenuItem) => this.#turn(Number(value)));
    this.btnDirection = panel.button('gradient-direction', {
      cls: 'btn-toolbar btn-swatch',
      hint: t.textDirection,
      menu,
    });
    this.#swatch = element(html`<i class="swatch" aria-hidden="true"></i>`);
    this.btnDirection.btnEl.prepend(this.#swatch);
    this.numGradientAngle = new MetricSpinner({
      el: panel.place('gradient-angle'),
      ariaLabel: t.textAngle,
      defaultUnit: '°',
      maxValue: 359.9,
      step: 10,
    });
    // Where the field gives no number, the current angle stays, and the redraw in `#finish` writes
    // it back into the field.
    this.numGradientAngle.on('change', () => this.#turn(this.numGradientAngle.getNumberValue() ?? this.#angle));
    this.sldrGradient = new MultiSliderGradient({
      el: panel.place('gradient-stops'),
      width: trackWidth,
      ariaLabel: t.textStops,
    });
    this.sldrGradient.on({
      change: () => this.onGradientChange(),
      changecomplete: () => this.#finish('stops'),
      thumbclick: () => this.#showStop(),
      removethumb: (_slider: unknown, index: number) => this.#remove(index),
    });
    this.spnGradPosition = new MetricSpinner({
      el: panel.place('gradient-position'),
      ariaLabel: t.textPosition,
      defaultUnit: '%',
      allowDecimal: false,
      width: 74,
    });
    this.spnGradPosition.on('change', () => this.#move(this.spnGradPosition.getNumberValue()));
    // With `false` the colour is applied at once. The default would merely close a preview that
    // happened to be open and leave the colour unsent.
    this.#color = panel.colorButton('gradient-color', t.textStopColor, (color) => {
      this.#paint(this.#activeThumb, ThemeColor.getRgbColor(color));
      this.#finish('stops', false);
    });
    this.#buttons = [
      panel.button('gradient-add', { iconCls: 'btn-add', hint: t.textAddStop }),
      panel.button('gradient-remove', { iconCls: 'btn-delete', hint: t.textRemoveStop }),
    ];
    this.#buttons[0]!.on('click', () => this.onAddGradientStep());
    this.#buttons[1]!.on('click', () => this.onRemoveGradientStep());
    // The editor joins the list after its own buttons, which `panel.button` and
    // `panel.colorButton` have locked already. `disableControls` goes through the list in order,
    // so on unlocking, `setDisabled` here runs after theirs and restores the finer limits: with
    // two stops, the remove button is disabled again.
    panel.lockedControls.push(this);
  }

  // Stops

  /** What panels and tests read of the stops. */
  get GradColor(): { values: number[]; colors: string[]; currentIdx: number } {
    const { sldrGradient: slider } = this;
    return {
      values: slider.getValues(),
      colors: slider.getColorValues().map((color) => color.slice(1)),
      currentIdx: slider.getActiveThumb(),
    };
  }

  /**
   * The first thumb stands in when the slider's active index matches no thumb, such as -1.
   */
  get #activeThumb(): GradientThumb {
    const { thumbs } = this.sldrGradient;
    return thumbs[this.sldrGradient.getActiveThumb()] ?? thumbs[0]!;
  }

  /**
   * Writes a colour to both places that hold it: `#colors` keeps the engine's own object, which
   * `read` sends back, and the slider gets the hex value for display. Setting one alone would make
   * the screen and the document differ.
   */
  #paint(thumb: GradientThumb, color: kwe_CColor): void {
    const { sldrGradient: slider } = this;
    this.#colors.set(thumb, color);
    slider.setColorValue(ThemeColor.getHexColor(color.r, color.g, color.b), slider.thumbs.indexOf(thumb));
  }

  /**
   * Parts that the gradient lacks do not reset the editor: a null angle or path keeps the last
   * one, and fewer than two stops leave the thumbs alone. A missing type, though, counts as
   * linear.
   */
  show({ Colors, Positions, GradType, LinearAngle, PathType }: kwe_CFillGrad): void {
    const { sldrGradient: slider } = this;
    this.GradFillType = GradType ?? GRAD_LINEAR;
    this.#type.setValue(this.GradFillType);
    if (LinearAngle !== null) this.#angle = LinearAngle / degree;
    this.#pathType = PathType ?? this.#pathType;
    // A position of 50,000 becomes 50, and a stop without one goes to 0. Sorting keeps each colour
    // with its position and puts the stops in the order of the thumbs.
    const stops = (Colors ?? [])
      .map((color, index) => ({ color, position: (Positions?.[index] ?? 0) / percent }))
      .sort((first, second) => first.position - second.position);
    if (stops.length >= fewestStops) {
      // The number of thumbs is matched first, so that stop and thumb share an index in the loop
      // below. Surplus thumbs go from the end through `#takeAway`, which forgets their colours
      // too.
      while (slider.thumbs.length < stops.length) slider.addThumb();
      while (slider.thumbs.length > stops.length) this.#takeAway(slider.thumbs.length - 1);
      for (const [index, { color, position }] of stops.entries()) {
        slider.setValue(index, position);
        this.#paint(slider.thumbs[index]!, color);
      }
      if (slider.getActiveThumb() < 0) slider.setActiveThumb(0);
    }
    this.#showAll();
  }

  /** A new gradient goes from a colour to white, and from white to another colour. */
  begin(color: kwe_CColor, other = new kwe_CColor(0, 0, 0)): void {
    // Once any colour is known, the present gradient is kept, so calling this again does no harm
    // to edited stops.
    if (this.#colors.size > 0) return;
    const { r, g, b } = color;
    // The smallest channel decides: (241, 245, 250) counts as white and is paired with `other`,
    // while (255, 255, 240) does not and is paired with white.
    const isWhite = Math.min(r, g, b) > nearlyWhite;
    this.#paint(this.sldrGradient.thumbs[0]!, color);
    this.#paint(this.sldrGradient.thumbs[1]!, isWhite ? other : new kwe_CColor(255, 255, 255));
    this.#showAll();
  }

  #takeAway(index: number): void {
    const { sldrGradient: slider } = this;
    // The colour goes first, because after `removeThumb` the index no longer leads to this thumb.
    this.#colors.delete(slider.thumbs[index]!);
    slider.removeThumb(index);
  }

  #showAll(): void {
    this.sldrGradient.changeGradientStyle();
    // An angle of 33.333 is shown as 33.3, while `#angle` keeps its precision for the engine.
    this.numGradientAngle.setValue(Math.round(this.#angle * 10) / 10, true);
    this.#enable();
    this.btnDirectionRedraw();
    this.#showStop();
  }

  #showStop(): void {
    const thumb = this.#activeThumb;
    this.spnGradPosition.setValue(Math.round(thumb.value), true);
    showColor(this.#color, this.#colors.get(thumb));
    const count = this.sldrGradient.thumbs.length;
    this.#buttons[0]!.setDisabled(this.#isDisabled || count >= mostStops);
    this.#buttons[1]!.setDisabled(this.#isDisabled || count <= fewestStops);
  }

  /** A stop is on its way: the drawing follows. */
  onGradientChange(): void {
    this.spnGradPosition.setValue(Math.round(this.#activeThumb.value), true);
    this.panel.preview.move(() => this.apply(this.read('stops')));
  }

  /** A change is made. That of a drag is applied already. */
  #finish(changed: GradientPart, isDrag = this.panel.preview.isOpen): void {
    // The default of `isDrag` is read at the moment of the call, before `end` closes the preview.
    if (isDrag) this.panel.preview.end();
    else this.apply(this.read(changed));
    this.#showAll();
    this.panel.complete();
  }

  #move(position: number | null): void {
    const { sldrGradient: slider } = this;
    if (position === null) {
      this.#showStop();
      return;
    }
    slider.setValue(slider.getActiveThumb(), position);
    // A typed position can jump over a neighbour: with stops at 0, 50 and 100, moving the first to
    // 80 puts it after the second. `#colors` goes by thumb and not by index, so a new order needs
    // no change there.
    slider.sortThumbs();
    this.#finish('stops');
  }

  /** The new stop comes between the current one and the next, in a colour between theirs. */
  onAddGradientStep(): void {
    const { sldrGradient: slider } = this;
    const { thumbs } = slider;
    if (thumbs.length >= mostStops) return;
    const current = slider.getActiveThumb();
    // The last stop has no next one and uses the previous: with stops at 0, 40 and 100 and the
    // last one active, the new stop lands at 70. With the first active, it lands at 20.
    const neighbour = thumbs[current + 1] ?? thumbs[current - 1]!;
    // A copy of the thumbs from before the addition. The new thumb is the one missing from it, so
    // its index need not be guessed.
    const before = new Set(thumbs);
    slider.addNewThumb(undefined, (thumbs[current]!.value + neighbour.value) / 2, current);
    slider.setActiveThumb(slider.thumbs.findIndex((thumb) => !before.has(thumb)));
    // The slider has given the new thumb a colour for display; painting it with the same colour
    // enters it in `#colors` as well.
    const { colorValue } = this.#activeThumb;
    this.#paint(this.#activeThumb, ThemeColor.getRgbColor(colorValue));
    this.#finish('stops');
  }

  onRemoveGradientStep(): void {
    this.#remove(this.sldrGradient.getActiveThumb());
  }

  /** Also a stop that was dragged off the slider. Two remain. */
  #remove(index: number): void {
    const { sldrGradient: slider } = this;
    if (slider.thumbs.length > fewestStops) {
      this.#takeAway(index);
      // The stop that moves into the gap becomes active: taking index 1 of four leaves 1 active,
      // and taking index 3 makes the new last one, 2, active.
      slider.setActiveThumb(Math.min(index, slider.thumbs.length - 1));
      // During a drag `#finish` does nothing but close the preview as far as the engine is
      // concerned, so the removal has to be sent here first.
      if (this.panel.preview.isOpen) this.panel.preview.move(() => this.apply(this.read('stops')));
    }
    this.#finish('stops');
  }

  // Direction

  #turn(angle: number): void {
    this.#angle = angle;
    this.#finish('way');
  }

  /** The gradient as pages write it. */
  #style(angle: number): string {
    const isLinear = this.GradFillType === GRAD_LINEAR;
    const stops = this.sldrGradient.thumbs.map(
      ({ colorValue, value }) => `${colorValue} ${isLinear ? value : value * radialShare}%`,
    );
    // In CSS 0deg points up and 90deg to the right, whereas 0 here means from the left, hence the
    // added 90: an angle of 90 becomes 180deg, from top to bottom. In a radial gradient a stop at
    // 100 is drawn at 70%.
    return isLinear ? `linear-gradient(${angle + 90}deg, ${stops.join(', ')})` : `radial-gradient(${stops.join(', ')})`;
  }

  btnDirectionRedraw(): void {
    this.#swatch.style.background = this.#style(this.#angle);
  }

  #paintDirections(menu: Menu): void {
    // The items have to exist before their swatches can be found. The swatches come in the order
    // of `directions`, so the index gives the angle.
    menu.makeItems();
    for (const [index, swatch] of menu.menuRoot.querySelectorAll<HTMLElement>('.swatch').entries())
      swatch.style.background = this.#style(directions[index]!);
  }

  // The record

  /** The whole gradient, or the part that was changed: several drawings keep what they have of the other. */
  read(changed?: GradientPart): kwe_CShapeFill {
    const gradient = new kwe_CFillGrad();
    // Without an argument both halves are filled. With 'stops' the type and angle stay unset, and
    // with 'way' the colours and positions do, so that a change of angle does not give every
    // selected drawing the same colours.
    if (changed !== 'way') {
      const { thumbs } = this.sldrGradient;
      gradient.Colors = thumbs.map((thumb) => this.#colors.get(thumb) ?? ThemeColor.getRgbColor(thumb.colorValue));
      gradient.Positions = thumbs.map(({ value }) => Math.round(value * percent));
    }
    if (changed !== 'stops') {
      gradient.GradType = this.GradFillType;
      if (this.GradFillType === GRAD_LINEAR) gradient.LinearAngle = Math.round(this.#angle * degree);
      else gradient.PathType = this.#pathType;
    }
    const fill = new kwe_CShapeFill();
    fill.type = c_oKweFill.FILL_TYPE_GRAD;
    fill.fill = gradient;
    return fill;
  }

  /**
   * The angle, direction, add and remove controls are not locked directly: `#enable` and
   * `#showStop` combine the lock with the type of gradient and the number of stops. Unlocking a
   * radial gradient thus leaves its angle disabled.
   */
  setDisabled(isDisabled: boolean): void {
    this.#isDisabled = isDisabled;
    for (const control of [this.#type, this.sldrGradient, this.spnGradPosition]) control.setDisabled(isDisabled);
    this.#enable();
    this.#showStop();
  }

  /** Only straight gradients have a direction. */
  #enable(): void {
    const isFixed = this.#isDisabled || this.GradFillType !== GRAD_LINEAR;
    this.numGradientAngle.setDisabled(isFixed);
    this.btnDirection.setDisabled(isFixed);
  }
}
