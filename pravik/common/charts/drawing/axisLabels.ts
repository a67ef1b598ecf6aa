import { historyitem_type_DateAx } from '../../base/codes/objectTypes.ts';
import { isRealNumber } from '../../format/base/comparison.ts';
import { CTextPr } from '../../formatting/text/CTextPr.ts';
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
const nearlyAsWide = 0.8;
const flattest = 0.1;
const usualSize = 10;
/** In points: smaller letters can't be read. */
const leastSize = 5;
/** The share of the height of a chart that the table under it may take. */
const tableShare = 0.5;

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

interface TableLook {
  readonly style: ChartTextStyle;
  /** How many the names of the series may have. */
  readonly lines: number;
  /** Between the rows. */
  readonly gap: number;
}

type PlainLabels = Omit<AxisLabels, 'groups'>;

/** What a line takes where others stand beside it. */
const widthBeside = ({ w, h }: Pick<ChartText, 'w' | 'h'>): number => w + blankShare * h;

const radians = (units: number): number => ((units / degree) * Math.PI) / 180;

type Names = PlainLabels['texts'];

/**
 * A name in its room. Half a number would be another one: without room for all of it, there is none, nor for a name that has
 * room for none of its letters.
 */
function within({ value, text }: Names[number], width: number, height: number): Names {
  const shown = text.within(width, height);
  const isNumber = /^[^\p{L}]*\d[^\p{L}]*$/u;
  const textOf = ({ txBody }: ChartText): string => txBody.content.GetText();
  const isLost = shown !== text && (isNumber.test(textOf(text)) || !/[\p{L}\p{N}]/u.test(textOf(shown)));
  return isLost ? [] : [{ value, text: shown }];
}

/** Names beside each other, with a blank between them. Those that are nearly as wide as a broken one break, too. */
function lyingNames(names: Names, slot: number, most: number): Names {
  const room = Math.min(...names.map(({ text }) => slot - blankShare * text.lineHeight));
  const broken = names.flatMap(({ text: { maxWidth } }) => (maxWidth > room ? maxWidth : []));
  const width = Math.min(room, nearlyAsWide * Math.min(...broken));
  return names.flatMap((name) => {
    const { minWidth, lineHeight } = name.text;
    return within(name, Math.max(width, minWidth), Math.max(lineHeight, most));
  });
}

/** Names that are turned have as many lines as there is room for beside each other. */
function turnedNames(names: Names, slot: number, angle: number, room: number): Names {
  const slope = Math.abs(Math.sin(angle));
  return names.flatMap((name) =>
    within(name, (heightShare * room) / slope, Math.max(name.text.lineHeight, slot * slope)),
  );
}

/** Makes the texts of an axis once, however often the plot is fitted around them. */
export class AxisLabelMaker {
  private readonly axis: ChartAxis;
  private readonly style: ChartTextStyle;
  private readonly made = new Map<string, ChartText>();
  private readonly rotation: number | null;
  private readonly tableStyles = new Map<number, ChartTextStyle>();

  constructor(axis: ChartAxis, style: ChartTextStyle) {
    this.axis = axis;
    this.style = style;
    const rot = axis.axis.txPr?.bodyPr?.rot;
    this.rotation = isRealNumber(rot) && rot !== 0 && Math.abs(rot) <= mostTurned ? rot : null;
  }

  private text(place: number | string, text: string, style = this.style): ChartText {
    const key = `${style.textPr.FontSize ?? ''} ${place} ${text}`;
    let made = this.made.get(key);
    if (!made) this.made.set(key, (made = new ChartText(style, text)));
    return made;
  }

  /**
   * How the texts of a table under the plot look: they are as small as its numbers need to stand beside each other, and as its
   * rows need to leave room for the plot. Names have two lines where they can.
   */
  private tableLook(room: number): TableLook {
    const { axis, style } = this;
    const longest = axis.levels
      .flatMap(({ groups }) => groups.map(({ text }) => text))
      .reduce((one, other) => (other.length > one.length ? other : one), '');
    const { h, w } = this.text(Number.NaN, longest).fit(endlessWidth);
    const share = Math.min(1, axis.slot / widthBeside({ w, h }));
    const heightOf = (lines: number): number => share * (axis.levels.length * (lines * h + gap) + 2 * h);
    const most = tableShare * room;
    const lines = heightOf(2) <= most ? 2 : 1;
    const size = style.textPr.FontSize ?? usualSize;
    const fitting = Math.floor(2 * size * share * Math.min(1, most / heightOf(lines))) / 2;
    const wanted = Math.max(Math.min(size, leastSize), fitting);
    let own = this.tableStyles.get(wanted);
    if (!own) this.tableStyles.set(wanted, (own = style.with(Object.assign(new CTextPr(), { FontSize: wanted }))));
    return { style: wanted < size ? own : style, lines, gap: (gap * wanted) / size };
  }

  /** The names of the categories, as the head of a table. */
  private head(look: TableLook): PlainLabels {
    const { marks, slot } = this.axis;
    const texts = this.readable(marks).flatMap(({ value, text }) => {
      const whole = this.text(value, text, look.style);
      return within({ value, text: whole }, slot - blankShare * whole.lineHeight, 2 * whole.lineHeight);
    });
    return { texts, angle: 0, across: Math.max(0, ...texts.map(({ text }) => text.h)) };
  }

  /** Of thousands of columns, nobody reads those that are narrower than a letter. */
  private readable<T>(columns: readonly T[]): readonly T[] {
    const skip = Math.ceil(1 / this.axis.slot);
    return columns.filter((_column, index) => index % skip === 0);
  }

  private rows(look: TableLook, widest: number): AxisLabels['groups'] {
    const { levels, slot } = this.axis;
    return levels.map(({ groups, name, series = null }, depth) => {
      const whole = name === null ? null : this.text(`name ${depth}`, name, look.style);
      const label = whole?.within(widest, look.lines * whole.lineHeight) ?? null;
      const texts = this.readable(groups).flatMap((group) => {
        const place = `${depth} ${group.first}`;
        // Half a number would be another one.
        const number = this.text(place, group.text, look.style);
        const label = number.maxWidth <= slot ? number : this.text(place, '…', look.style);
        return label.maxWidth <= slot ? { ...group, label } : [];
      });
      const across = Math.max(label?.h ?? 0, ...texts.map((one) => one.label.h)) + look.gap;
      return { name: label, series, texts, across };
    });
  }

  /** The labels for an axis of a length, with the room that the chart has across it. */
  make(length: number, room: number): AxisLabels {
    const { axis } = this;
    if (!axis.isLabelled || !axis.marks.length) return { texts: [], angle: 0, across: 0, groups: [] };
    const table = axis.isOverTable ? this.tableLook(room) : null;
    const labels = table
      ? this.head(table)
      : axis.isHorizontal && !axis.isValues
        ? this.sideBySide(length, room)
        : this.plain(length, room);
    axis.named = labels.texts.map(({ value }) => value);
    const groups = table ? this.rows(table, Math.max(room / 2, length / 4)) : this.groups(room);
    return { ...labels, groups, across: labels.across + groups.reduce((sum, { across }) => sum + across, 0) };
  }

  /** The names of the groups of categories, level by level. */
  private groups(room: number): AxisLabels['groups'] {
    const { axis } = this;
    return axis.levels.map((level, depth) => {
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
      return {
        name: null,
        series: null,
        texts,
        across: Math.max(0, ...texts.map(({ label: { w, h } }) => (axis.isHorizontal ? h : w + besideGap))) + gap,
      };
    });
  }

  /** Above each other, or numbers that were spread so that they fit. */
  private plain(length: number, room: number): PlainLabels {
    const { axis, rotation } = this;
    const angle = rotation === null ? 0 : radians(rotation);
    const height = this.text(axis.marks[0]!.value, axis.marks[0]!.text).h;
    // What is turned needs more room above the next one.
    const slope = Math.max(flattest, Math.cos(angle));
    const skip = axis.isValues
      ? this.numberSkip(length, angle)
      : (axis.ownSkip ?? Math.max(1, Math.ceil((axis.marks.length * height) / (slope * length))));
    const widest = Math.min(room / 2, (heightShare * length) / Math.abs(Math.sin(angle)));
    const texts = axis.marks
      .filter((_mark, index) => index % skip === 0)
      .flatMap(({ value, text }) => {
        const made = this.text(value, text).fit(endlessWidth);
        if (axis.isValues) return { value, text: made };
        // Broken names must not run into each other.
        const most = Math.max(made.lineHeight, slope * (length / axis.marks.length) * skip);
        return within({ value, text: made }, widest, most);
      });
    const sizes = texts.map(({ text }) => text.extent(angle));
    return { texts, angle, across: Math.max(0, ...sizes.map(({ w, h }) => (axis.isHorizontal ? h : w))) };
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
    const all = sample.map(({ value, text }) => this.text(value, text));
    const height = Math.min(...all.map(({ lineHeight }) => lineHeight));
    // A name may go on after its hyphen, a date such as Mar-23 may not.
    const isWhole = axis.isOfNumbers && !sample.some(({ text }) => text.includes(' '));
    const widest = Math.max(...all.map(({ maxWidth, minWidth }) => (isWhole ? maxWidth : minWidth)));
    const own = this.rotation;
    const turned = Math.min(widest, height / Math.sin(own === null ? Math.PI / 2 : Math.abs(radians(own))));
    const fitting = length >= turned ? Math.max(1, Math.floor((length + gap) / (turned + gap))) : 1;
    const needed = Math.ceil(axis.marks.length / fitting);
    const skip = axis.ownSkip ?? (axis.isDaily ? wholeDays(needed) : needed);
    const shown = axis.marks
      .filter((_mark, index) => index % skip === 0)
      .map(({ value, text }) => ({ value, text: this.text(value, text) }));
    const slot = length / shown.length;
    const angle = own === null ? this.findAngle(shown.length, widest, height, length) : radians(own);
    const texts = angle === 0 ? lyingNames(shown, slot, heightShare * room) : turnedNames(shown, slot, angle, room);
    return { texts, angle, across: Math.max(0, ...texts.map(({ text }) => text.extent(angle).h)) };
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
