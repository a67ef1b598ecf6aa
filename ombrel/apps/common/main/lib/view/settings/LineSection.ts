/*
 * Edits an outline: its width, colour, dashes and transparency. `show` turns a stroke of the
 * engine into what the fields display, converting millimetres to points and opacity to a
 * percentage. In the other direction each field passes just the values it changed to `#send`,
 * which puts them in a fresh stroke for the owner's callback. `_state` links the two: it remembers
 * the type last shown, from which `#send` tells whether a line has to be started.
 */
import { c_oDashType, type DashName } from '#pravik/common/base/codes/drawing.ts';
import { mmPerPoint } from '#pravik/common/base/units.ts';
import { kwe_CColor } from '#pravik/common/format/interface/kwe_CColor.ts';
import { c_oKweStrokeType, kwe_CStroke } from '#pravik/common/format/interface/strokes.ts';
import type { ButtonColored } from '../../component/ButtonColored.ts';
import { ComboBox } from '../../component/fields/ComboBox.ts';
import { error as showError } from '../../component/messageBoxes.ts';
import { html, type Markup } from '../../core/markup.ts';
import { Metric } from '../../util/Metric.ts';
import { ThemeColor } from '../../util/ThemeColor.ts';
import { fillTexts as t } from './fillTexts.ts';
import { type PanelApi, type PanelBase, row, showColor } from './PanelBase.ts';
import { readLineWidth } from './readLineWidth.ts';
import { SliderField } from './SliderField.ts';
import { panelTexts } from './texts.ts';

const { STROKE_NONE, STROKE_COLOR } = c_oKweStrokeType;
/**
 * In points. 0 stands for no line, and the entry at index 2, 1 pt, is the width of a newly started
 * line, so inserting a value before it changes that default.
 */
const widths = [0, 0.5, 1, 1.5, 2.25, 3, 4.5, 6];
const opaque = 255;
const errorDelay = 10;

/** The types of lines with their names, and how their dashes look in widths of the line. */
const dashes: readonly (readonly [DashName, keyof typeof t, string])[] = [
  ['solid', 'textLineSolid', ''],
  ['sysDot', 'textLineDots', '1 1'],
  ['sysDash', 'textLineShortDashes', '3 1'],
  ['dash', 'textLineDashes', '4 3'],
  ['dashDot', 'textLineDashDot', '4 3 1 3'],
  ['lgDash', 'textLineLongDashes', '8 3'],
  ['lgDashDot', 'textLineLongDashDot', '8 3 1 3'],
  ['lgDashDotDot', 'textLineLongDashDotDot', '8 3 1 3 1 3'],
];

/** The dashes of a line that is two pixels wide. */
const scaled = (dash: string): string =>
  dash
    .split(' ')
    .map((length) => 2 * Number(length))
    .join(' ');

const pointName = (): string => Metric.getMetricName(Metric.c_MetricUnits.pt);

export const lineRows = (): Markup => html`<div class="setting-group line-rows">
  <h3>${t.textLine}</h3>
  ${row(t.textLineWidth, 'line-width field')}
  ${row(panelTexts.textColor, 'line-color')}
  ${row(t.textLineType, 'line-type field')}
  <div class="setting wide"><span>${panelTexts.textTransparency}</span><span class="line-transparency"></span></div>
</div>`;

/** The rows for an outline: of a shape, a picture or letters. */
export class LineSection {
  readonly #width: ComboBox;
  readonly #color: ButtonColored;
  readonly #type: ComboBox;
  readonly #transparency: SliderField;
  /** What is shown. An outline that nobody has makes the fields show theirs anew. */
  readonly _state = { StrokeType: null as number | null, StrokeWidth: null as number | null };

  constructor(
    private readonly panel: PanelBase<PanelApi, object>,
    private readonly apply: (stroke: kwe_CStroke) => void,
  ) {
    this.#width = panel.lock(
      new ComboBox({
        el: panel.place('line-width'),
        ariaLabel: t.textLineWidth,
        data: widths.map((value) => ({ value, displayValue: value ? `${value} ${pointName()}` : t.textNoLine })),
      }),
    );
    this.#width._input.inputMode = 'decimal';
    // Typed text passes here twice: before the change it can be refused, and after it the width is
    // applied. A choice from the list needs no check.
    this.#width.on({
      'changed:before': (combo: ComboBox, record: { value?: unknown }, event: Event) =>
        this.onBorderSizeChanged(true, combo, record, event),
      'changed:after': (combo: ComboBox, record: { value?: unknown }) => this.onBorderSizeChanged(false, combo, record),
      selected: (_combo: ComboBox, { value }: { value: number }) => this.applyBorderSize(value),
    });
    this.#color = panel.colorButton('line-color', panelTexts.textColor, (color) =>
      this.#send({ type: STROKE_COLOR, color: ThemeColor.getRgbColor(color) }),
    );
    this.#type = panel.lock(
      new ComboBox({
        el: panel.place('line-type'),
        menuCls: 'line-types',
        ariaLabel: t.textLineType,
        data: dashes.map(([name, caption, dash]) => ({ value: c_oDashType[name], displayValue: t[caption], dash })),
        itemTemplate: (record) =>
          html`<li id="${record.get('id')}"><a tabindex="-1" role="menuitemcheckbox" aria-checked="false">
            <svg width="64" height="10" aria-hidden="true"><path d="M0 5h64" stroke="currentColor" stroke-width="2" stroke-dasharray="${scaled(String(record.get('dash')))}"/></svg>
            ${record.get('displayValue')}</a></li>`,
        editable: false,
      }),
    );
    // `#send` does not tell the panel, so it is done here; for the colour, `colorButton` does it.
    this.#type.on('selected', (_combo: ComboBox, { value }: { value: number }) => {
      this.#send({ type: STROKE_COLOR, prstDash: value });
      panel.complete();
    });
    this.#transparency = new SliderField(panel, 'line-transparency', {
      ariaLabel: panelTexts.textTransparency,
      // A transparency of 25 gives 255 × 0.75 = 191.25, sent as 191. No type goes along, so moving
      // this slider never starts a line.
      apply: (value) => this.#send({ transparent: Math.round(opaque * (1 - value / 100)) }),
    });
  }

  /** What had no line gets a black one with the first thing that is chosen of it. */
  #send(values: Partial<kwe_CStroke>): void {
    // The values chosen are assigned last and win over the defaults: picking 3 pt where there was
    // no line gives a black line of 3 pt, and picking red gives a red one of 1 pt.
    const isNew = this._state.StrokeType === STROKE_NONE && values.type === STROKE_COLOR;
    const start = isNew ? { color: new kwe_CColor(0, 0, 0), width: widths[2]! * mmPerPoint } : {};
    this.apply(Object.assign(new kwe_CStroke(), start, values));
  }

  /** A typed width is checked before it counts. */
  onBorderSizeChanged(before: boolean, combo: ComboBox, record: { value?: unknown }, event?: Event): void {
    // Records from the list carry a number. Typed text goes through `readLineWidth`, where null
    // means that it is not accepted.
    const width =
      typeof record.value === 'number' ? record.value : readLineWidth(String(record.value ?? ''), pointName());
    if (!before) {
      if (width !== null) this.applyBorderSize(width);
      return;
    }
    if (width !== null) return;
    event?.preventDefault();
    Object.assign(this._state, { StrokeType: -1, StrokeWidth: -1 });
    combo.setRawValue(combo.lastValue ?? '');
    // The panel is completed after the message is closed, since completing hands the keys back to
    // the document.
    setTimeout(
      () => showError({ msg: t.textBorderSizeErr, callback: () => setTimeout(() => this.panel.complete()) }),
      errorDelay,
    );
  }

  /**
   * Zero removes the line by its type and sends no width.
   */
  applyBorderSize(points: number): void {
    this.#send(points > 0 ? { type: STROKE_COLOR, width: points * mmPerPoint } : { type: STROKE_NONE });
    this.panel.complete();
  }

  /**
   * A null stroke takes all the defaults below, which shows empty fields for several drawings and
   * "no line" for a single one.
   */
  show(stroke: kwe_CStroke | null): void {
    const isOne = this.panel.api?.getGraphicController()?.getSelectedArray().length === 1;
    // One drawing whose outline nobody knows has none; of several, the outlines differ.
    const {
      type = isOne ? STROKE_NONE : null,
      width = null,
      color = null,
      prstDash = null,
      transparent = null,
    } = stroke ?? {};
    Object.assign(this._state, { StrokeType: type, StrokeWidth: width });
    // Rounded to hundredths, so that a width converted from millimetres matches an entry such as
    // 2.25 again. Null means that the width is unknown or differs.
    const points = type === STROKE_NONE ? 0 : width === null ? null : Math.round((width / mmPerPoint) * 100) / 100;
    // In the list, no width stands for no line. A file can have a line of no width, which is a thin one.
    const isHairline = points === 0 && type === STROKE_COLOR;
    // The value picks the entry in the list, and the text is what is shown if none fits. A
    // hairline passes null with "0 pt", so it is not taken for the entry of no line.
    this.#width.setValue(isHairline ? null : points, points === null ? '' : `${points} ${pointName()}`);
    showColor(this.#color, color);
    // Lines without a type are solid ones; of several, the types may differ.
    this.#type.setValue(prstDash ?? (isOne && type === STROKE_COLOR ? c_oDashType.solid : null), '');
    // The reverse of the sum in the constructor: 191 shows as about 25.1. Without a value, a known
    // type counts as opaque, 0, and an unknown one leaves the slider without a value.
    this.#transparency.setValue(transparent === null ? (type === null ? null : 0) : 100 - (100 * transparent) / opaque);
    // The section sets this lock itself, because a drawing without a line has to keep the slider
    // disabled even when the panel is unlocked.
    this.#transparency.setDisabled(this.panel._state.DisabledControls || type === STROKE_NONE);
  }
}
