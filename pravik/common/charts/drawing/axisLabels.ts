import { historyitem_type_DateAx } from '../../base/codes/objectTypes.ts';
import { isRealNumber } from '../../format/base/comparison.ts';
import type { CSeriesBase } from '../model/series.ts';
import type { CategoryGroup, ChartAxis } from './ChartAxis.ts';
import { ChartText, type ChartTextStyle } from './ChartText.ts';
import { wholeDays } from './dateSteps.ts';

const degree = 60_000;
const mostTurned = 90 * degree;
/** How much wider than high a label must be to be turned by half a right angle, rather than by a whole one. */
const slantedFrom = 2;
const slantedFromOfDates = 2.5;
const gap = 1;
/** Names beside each other need more than names above each other. */
const besideGap = 1.5;
const heightShare = 0.45;
/** The width of a blank, by the height of its line: names with less between them read as one. */
const blankShare = 0.25;
const endlessWidth = 20_000;

/** The texts along an axis, the angle at which all of them stand, and how far they reach away from the axis. */
export interface AxisLabels {
  readonly texts: readonly { readonly value: number; readonly text: ChartText }[];
  readonly angle: number;
  readonly across: number;
  /** Under the names those of their groups, each level as high, or as wide, as it says. */
  readonly groups: readonly {
    readonly across: number;
    readonly texts: readonly GroupLabel[];
    readonly name: ChartText | null;
    readonly series: CSeriesBase | null;
  }[];
}

export interface GroupLabel extends CategoryGroup {
  readonly label: ChartText;
}

type PlainLabels = Omit<AxisLabels, 'groups'>;

/** What a line takes where others stand beside it. */
const widthBeside = ({ w, h }: Pick<ChartText, 'w' | 'h'>): number => w + blankShare * h;

const radians = (units: number): number => ((units / degree) * Math.PI) / 180;

/** Makes the texts of an axis once, however often the plot is fitted around them. */
export class AxisLabelMaker {
  private readonly axis: ChartAxis;
  private readonly style: ChartTextStyle;
  private readonly made = new Map<string, ChartText>();
  private readonly rotation: number | null;

  constructor(axis: ChartAxis, style: ChartTextStyle) {
    this.axis = axis;
    this.style = style;
    const rot = axis.axis.txPr?.bodyPr?.rot;
    this.rotation = isRealNumber(rot) && rot !== 0 && Math.abs(rot) <= mostTurned ? rot : null;
  }

  private text(value: number, text: string): ChartText {
    const key = `${value} ${text}`;
    let made = this.made.get(key);
    if (!made) this.made.set(key, (made = new ChartText(this.style, text)));
    return made;
  }

  /** The labels for an axis of a length, with the room that the chart has across it. */
  make(length: number, room: number): AxisLabels {
    const { axis } = this;
    if (!axis.isLabelled || !axis.marks.length) return { texts: [], angle: 0, across: 0, groups: [] };
    const labels = axis.isHorizontal && !axis.isValues ? this.sideBySide(length, room) : this.plain(length, room);
    axis.named = labels.texts.map(({ value }) => value);
    const groups = axis.levels.map((level, depth) => {
      let next = 0;
      // As for names: of groups that are narrower than a letter, some are left out before their texts are made.
      const sample = level.groups.filter(({ first }) => {
        const isApart = first * axis.slot >= next;
        if (isApart) next = first * axis.slot + 1;
        return isApart;
      });
      const texts = sample.map((group) => {
        const label = this.text(-1 - group.first - depth * axis.count, group.text);
        return {
          ...group,
          label: label.fit(axis.isHorizontal ? (group.last - group.first + 1) * axis.slot : room / 5),
        };
      });
      const name = level.name === null ? null : this.text(Number.NEGATIVE_INFINITY, level.name).fit(room / 2);
      return {
        name,
        series: level.series ?? null,
        texts,
        across: Math.max(0, ...texts.map(({ label: { w, h } }) => (axis.isHorizontal ? h : w + besideGap))) + gap,
      };
    });
    return { ...labels, groups, across: labels.across + groups.reduce((sum, { across }) => sum + across, 0) };
  }

  /** Above each other, or numbers that were spread so that they fit. */
  private plain(length: number, room: number): PlainLabels {
    const { axis, rotation } = this;
    const angle = rotation === null ? 0 : radians(rotation);
    const height = this.text(axis.marks[0]!.value, axis.marks[0]!.text).h;
    const skip = axis.isValues
      ? this.numberSkip(length, angle)
      : (axis.ownSkip ?? Math.max(1, Math.ceil((axis.marks.length * height) / length)));
    const texts = axis.marks
      .filter((_mark, index) => index % skip === 0)
      .map(({ value, text }) => ({ value, text: this.text(value, text).fit(axis.isValues ? endlessWidth : room / 2) }));
    // Broken names must not run into each other.
    for (const { text } of texts)
      if (!axis.isValues && text.h > (length / axis.marks.length) * skip) text.fit(endlessWidth);
    const sizes = texts.map(({ text }) => text.extent(angle));
    return { texts, angle, across: Math.max(...sizes.map(({ w, h }) => (axis.isHorizontal ? h : w))) };
  }

  /** Numbers whose steps somebody has set, or that grow by powers, may have no room beside each other. */
  private numberSkip(length: number, angle: number): number {
    const { isHorizontal, marks } = this.axis;
    if (!isHorizontal || angle !== 0 || marks.length < 3) return 1;
    const needed = marks.map(({ value, text }) => widthBeside(this.text(value, text).fit(endlessWidth)));
    return Math.max(1, Math.ceil((Math.max(...needed) * (marks.length - 1)) / length));
  }

  /** Names that lie beside each other: some are left out, and all are turned, when there is no room for them. */
  private sideBySide(length: number, room: number): PlainLabels {
    const { axis } = this;
    // Long rows are thinned before their texts are made: nobody reads a label that is narrower than a letter.
    const coarse = Math.max(1, Math.ceil(axis.marks.length / Math.max(1, length)));
    const sample = axis.marks.filter((_mark, index) => index % coarse === 0);
    const all = sample.map(({ value, text }) => ({ value, text: this.text(value, text).fit(endlessWidth) }));
    const height = Math.min(...all.map(({ text }) => text.h));
    // A name may go on after its hyphen, a date such as Mar-23 may not.
    const isWhole = axis.isOfNumbers && !sample.some(({ text }) => text.includes(' '));
    const widest = Math.max(...all.map(({ text }) => (isWhole ? text.w : text.minWidth)));
    const own = axis.isOverTable ? 0 : this.rotation;
    const turned = Math.min(widest, height / Math.sin(own === null ? Math.PI / 2 : Math.abs(radians(own))));
    const fitting = length >= turned ? Math.max(1, Math.floor((length + gap) / (turned + gap))) : 1;
    const needed = Math.ceil(axis.marks.length / fitting);
    const skip = axis.isOverTable ? 1 : (axis.ownSkip ?? (axis.isDaily ? wholeDays(needed) : needed));
    const shown = axis.marks
      .filter((_mark, index) => index % skip === 0)
      .map(({ value, text }) => ({ value, text: this.text(value, text).fit(endlessWidth) }));
    const slot = length / shown.length;
    const angle = own === null ? this.findAngle(shown.length, widest, height, length) : radians(own);
    for (const { text } of shown) text.fit(angle === 0 ? slot : (heightShare * room) / Math.abs(Math.sin(angle)));
    return { texts: shown, angle, across: Math.max(...shown.map(({ text }) => text.extent(angle).h)) };
  }

  private findAngle(count: number, widest: number, height: number, length: number): number {
    // What is narrower than high needs more room when it is turned.
    if (widthBeside({ w: widest, h: height }) * count <= length || widest < height) return 0;
    const isDate = this.axis.axis.getObjectType() === historyitem_type_DateAx;
    const isSlanted =
      (Math.SQRT2 * height + gap) * count <= length + gap &&
      widest > (isDate ? slantedFromOfDates : slantedFrom) * height;
    return isSlanted ? -Math.PI / 4 : -Math.PI / 2;
  }
}
