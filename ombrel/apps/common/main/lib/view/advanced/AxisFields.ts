import { longestLength } from '#pravik/common/base/units.ts';
import type { CImagePositionH } from '#pravik/common/format/interface/drawingProperties.ts';
import type { ComboBox } from '../../component/fields/ComboBox.ts';
import type { MetricSpinner } from '../../component/fields/MetricSpinner.ts';
import { html, type Markup } from '../../core/markup.ts';
import { Metric } from '../../util/Metric.ts';
import { type Choice, type FieldsDialog, fieldRow } from '../FieldsDialog.ts';
import { advancedTexts as t } from './texts.ts';

/** The ways to say where something stands along an axis. */
type Rule = 'alignment' | 'distance' | 'share';
export type Place = CImagePositionH;

/** What differs between the two directions. */
export interface Axis {
  readonly name: 'across' | 'down';
  alignments(): readonly Choice<number>[];
  /** What each rule can count from, the usual one first. Rules without any are not offered. */
  areas(): Readonly<Partial<Record<Rule, readonly Choice<number>[]>>>;
  make(): Place;
}

export const axisRows = ({ name }: Axis, caption: string): Markup => html`<h3>${caption}</h3>
  <div class="setting-columns thirds">
    ${fieldRow(t.textPlacedBy, `${name}-rule`)}
    <div class="setting"><span>${t.textPlace}</span><span class="${name}-alignment"></span><span class="${name}-distance"></span><span class="${name}-share"></span></div>
    ${fieldRow(t.textRelative, `${name}-area`)}
  </div>`;

/** The fields for one direction. */
export class AxisFields {
  readonly #rule: ComboBox;
  readonly #area: ComboBox;
  readonly #alignment: ComboBox;
  readonly #distance: MetricSpinner;
  readonly #share: MetricSpinner;

  constructor(
    private readonly dialog: FieldsDialog,
    private readonly axis: Axis,
    caption: string,
    place: Place | null,
    /** The distance from an area at which the drawing stands now. */
    private readonly distanceFrom: (area: number) => number,
    private readonly onChange: (place: Place) => void,
  ) {
    const { name } = axis;
    const label = (part: string): string => `${caption}: ${part}`;
    const rule: Rule | null = place && (place.UseAlign ? 'alignment' : place.Percent ? 'share' : 'distance');
    const captions = { alignment: t.textAlignment, distance: t.textDistance, share: t.textShare };
    const rules = (Object.keys(axis.areas()) as Rule[]).map((one): Choice<Rule> => [one, captions[one]]);
    const send = (): void => this.#send();
    this.#rule = dialog.choiceField(`${name}-rule`, label(t.textPlacedBy), rules, rule, () => {
      this.#offerAreas();
      this.#showPlace();
      send();
    });
    const aligned = place?.UseAlign ? place.Align : axis.alignments()[0]![0];
    this.#alignment = dialog.choiceField(`${name}-alignment`, label(t.textPlace), axis.alignments(), aligned, send);
    this.#distance = dialog.lengthField(
      `${name}-distance`,
      label(t.textPlace),
      rule === 'distance' ? place?.Value : null,
      send,
      { minValue: -longestLength },
    );
    this.#share = dialog.numberField(`${name}-share`, rule === 'share' ? place?.Value : null, send, {
      defaultUnit: '%',
      minValue: -1000,
      maxValue: 1000,
      ariaLabel: label(t.textPlace),
    });
    this.#area = dialog.choiceField(`${name}-area`, label(t.textRelative), [], null, () => {
      // Counted from elsewhere, the drawing stays where it is.
      if (this.rule === 'distance') this.#showDistance();
      send();
    });
    this.#offerAreas(place?.RelativeFrom ?? null);
    this.#showPlace();
  }

  get rule(): Rule | null {
    return this.#rule.getValue() as Rule | null;
  }

  /** A part of the page, a `c_oKweRelativeFromH` or a `c_oKweRelativeFromV`. */
  get area(): number | null {
    return this.#area.getValue() as number | null;
  }

  /** Counts the place as it is now from an area. */
  countFrom(area: number): void {
    this.#rule.setValue('distance');
    this.#offerAreas(area);
    this.#showDistance();
    this.#showPlace();
    this.#send();
  }

  #offerAreas(wanted: number | null = this.area): void {
    const areas = this.axis.areas()[this.rule ?? 'distance'] ?? [];
    this.#area.setData(areas.map(([value, displayValue]) => ({ value, displayValue })));
    const isOffered = areas.some(([value]) => value === wanted);
    this.#area.setValue(isOffered || this.rule === null ? wanted : areas[0]![0], '');
  }

  #showDistance(): void {
    if (this.area !== null) this.dialog.showLength(this.#distance, this.distanceFrom(this.area));
  }

  #showPlace(): void {
    const { rule, dialog } = this;
    for (const one of ['alignment', 'distance', 'share'] as const)
      dialog.place(`${this.axis.name}-${one}`).hidden = one !== (rule ?? 'distance');
    if (rule === 'distance' && this.#distance.getNumberValue() === null) this.#showDistance();
    if (rule === 'share' && this.#share.getNumberValue() === null) this.#share.setValue(0, true);
  }

  #send(): void {
    const { rule } = this;
    const place = this.axis.make();
    place.RelativeFrom = this.area;
    place.UseAlign = rule && rule === 'alignment';
    if (rule === 'alignment') place.Align = this.#alignment.getValue() as number;
    else if (rule === 'share') place.Value = this.#share.getNumberValue();
    else {
      const distance = this.#distance.getNumberValue();
      place.Value = distance === null ? null : Metric.fnRecalcToMM(distance);
    }
    place.Percent = rule && rule === 'share';
    this.onChange(place);
  }
}
