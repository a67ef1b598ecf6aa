/*
 * Finds how the parts of a timeline look under a named style. Styles defined in the workbook are
 * parsed from its style record once, when timelineStylesOf is first asked for that workbook. The
 * built-in ones are not stored here: their names lead to the slicer style of the same tone and
 * number, whose formats are carried over to the parts of a timeline. A style of the workbook wins
 * over a built-in one of the same name.
 */
import {
  c_oSerStylesTypes,
  c_oSer_TimelineStyles as Item,
  timelineStyleElements,
} from '../../common/base/codes/binary/spreadsheetStyles.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { items, properties } from '../../common/base/memory/itemFraming.ts';
import type { CellXfs } from '../styles/CellXfs.ts';
import type { Workbook } from '../workbook/Workbook.ts';
import { formatsIn, frameLook, slicerStylesOf, styleRecord } from './slicerStyles.ts';

/** A part of a timeline: its frame, its header, one of its texts, or a unit of time. */
export type TimelinePart = 'wholeTable' | 'headerRow' | keyof typeof timelineStyleElements;
export type TimelineLook = Readonly<Partial<Record<TimelinePart, CellXfs>>>;

/** Each design for slicers that has an accent colour is also one for timelines. */
const offered: ReadonlyMap<string, string> = new Map(
  ['Light', 'Dark'].flatMap((tone) =>
    [1, 2, 3, 4, 5, 6].map((at) => [`TimeSlicerStyle${tone}${at}`, `SlicerStyle${tone}${at}`] as const),
  ),
);
const usual = 'TimeSlicerStyleLight1';

// The styles of a file

const partNames = new Map(
  Object.entries(timelineStyleElements).map(([name, type]) => [type as number, name as TimelinePart]),
);

class TimelineStyles {
  private readonly own = new Map<string, TimelineLook>();
  private readonly workbook: Workbook;
  readonly usual: string;

  constructor(workbook: Workbook) {
    this.workbook = workbook;
    // Without a record the stream is empty, so no own styles are read, the formats aren't looked
    // up, and the built-in names remain.
    const record = styleRecord(workbook, c_oSerStylesTypes.TimelineStyles) ?? new Uint8Array();
    const formats = record.length > 0 ? formatsIn(workbook, c_oSerStylesTypes.TimelineDxfs) : [];
    const stream = new FT_Stream2(record);
    let named = '';
    items.read(stream, record.length, (item, length) => {
      if (item === Item.DefaultTimelineStyle) named = stream.GetString2LE(length);
      else if (item === Item.TimelineStyle) this.readStyle(stream, length, formats);
    });
    // Checked after the whole record is read, because the default may be named before the style
    // itself comes. A name that is neither own nor built in gives way to the usual one.
    this.usual = this.own.has(named) || offered.has(named) ? named : usual;
  }

  private readStyle(stream: FT_Stream2, length: number, formats: readonly CellXfs[]): void {
    let name = '';
    const look: Partial<Record<TimelinePart, CellXfs>> = {};
    items.read(stream, length, (item, size) => {
      if (item === Item.TimelineStyleName) name = stream.GetString2LE(size);
      if (item !== Item.TimelineStyle) return;
      // These stand for properties that are absent. Index -1 finds no format, so an element
      // without one adds nothing to the look.
      let [type, format] = [0, -1];
      properties.read(stream, size, (property) => {
        if (property === Item.TimelineStyleElementType) type = stream.GetUChar();
        else if (property === Item.TimelineStyleElementDxfId) format = stream.GetLong();
      });
      const part = partNames.get(type);
      if (part && formats[format]) look[part] = formats[format];
    });
    // The parts read here override those of frameLook. If a name comes twice, the later style
    // replaces the earlier one.
    this.own.set(name, { ...frameLook(this.workbook, name), ...look });
  }

  get names(): string[] {
    return [...this.own.keys(), ...offered.keys()];
  }

  /**
   * Null asks for the default of the workbook. TimeSlicerStyleDark3 gets the look of
   * SlicerStyleDark3, and an unknown name gets that of SlicerStyleLight1.
   */
  get(name: string | null): TimelineLook {
    const wanted = name ?? this.usual;
    const own = this.own.get(wanted);
    if (own) return own;
    const { wholeTable, headerRow, ...blocks } = slicerStylesOf(this.workbook).get(
      offered.get(wanted) ?? offered.get(usual)!,
    );
    // Parts without a format are left out altogether, so that no key holds undefined. Chosen and
    // other time blocks look like chosen and other slicer items with data.
    return {
      ...(wholeTable && { wholeTable }),
      ...(headerRow && { headerRow }),
      ...(blocks.selectedItemWithData && { selectedTimeBlock: blocks.selectedItemWithData }),
      ...(blocks.unselectedItemWithData && { unselectedTimeBlock: blocks.unselectedItemWithData }),
    };
  }
}

/**
 * Held weakly, so an entry doesn't keep its workbook alive. The parsed set stays for as long as
 * the workbook does, so later changes to the style record don't show in it.
 */
const known = new WeakMap<Workbook, TimelineStyles>();
export function timelineStylesOf(workbook: Workbook): TimelineStyles {
  const styles = known.get(workbook) ?? new TimelineStyles(workbook);
  known.set(workbook, styles);
  return styles;
}
