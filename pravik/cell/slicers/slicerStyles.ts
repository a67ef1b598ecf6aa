/*
 * Finds the formats for the parts of a slicer by the name of its style. Styles of the file are
 * read from kept bytes once for a workbook: their buttons take formats from a list of their own,
 * their frame and header from the table style of the same name. Styles that every workbook offers
 * are short texts, which become formats when a style is first asked for. A name that neither knows
 * gets the look of the usual style.
 */
import {
  c_oSerStylesTypes,
  SlicerElementAttribute,
  ST_slicerStyleType,
} from '../../common/base/codes/binary/spreadsheetStyles.ts';
import { FT_Stream2 } from '../../common/base/memory/FT_Stream2.ts';
import { items } from '../../common/base/memory/itemFraming.ts';
import { keptOf } from '../../common/base/records/keptItems.ts';
import { byte, DrawingRecord, int32, items as list, text } from '../../common/shapes/binary/DrawingRecord.ts';
import { DocReadResult } from '../../word/binary/DocReadResult.ts';
import { readDxf } from '../binary/StyleTable.ts';
import { readDrawn } from '../binary/slicerItems.ts';
import type { CellXfs } from '../styles/CellXfs.ts';
import { formatOfText } from '../styles/formatText.ts';
import type { Workbook } from '../workbook/Workbook.ts';

/** A part of a slicer: its frame, its header, or a button in one of its states. */
export type SlicerPart = 'wholeTable' | 'headerRow' | keyof typeof ST_slicerStyleType;
/**
 * A part without a format is simply absent, so readers have to expect undefined.
 */
export type SlicerLook = Readonly<Partial<Record<SlicerPart, CellXfs>>>;

// What every workbook offers: designs, each in the accent colours of the theme

type Design = Readonly<Record<SlicerPart, string>>;
/**
 * The word accent stands for the number that goes with the design in the list of offered styles,
 * so one text serves several colours.
 */
const light: Design = {
  wholeTable: 'color 1, fill 0, outline thin accent+40',
  headerRow: 'bold, color 1, bottom thin accent+40',
  unselectedItemWithData: 'color 1, fill 0, outline thin 0-15',
  selectedItemWithData: 'color 1, fill accent+60, outline thin accent+40',
  unselectedItemWithNoData: 'color 0-35, fill 0, outline thin 0-5',
  selectedItemWithNoData: 'color 0-50, fill accent+80, outline thin accent+80',
  hoveredUnselectedItemWithData: 'color 1, fill accent+80, outline thin accent+40',
  hoveredSelectedItemWithData: 'color 1, fill accent+40, outline thin accent',
  hoveredUnselectedItemWithNoData: 'color 0-50, fill accent+80, outline thin accent+60',
  hoveredSelectedItemWithNoData: 'color 0-50, fill accent+60, outline thin accent+40',
};
/**
 * The spread has to come first, so that the lines after it win. Three parts stay as in the light
 * design: the unselected button without data, and both unselected ones under the pointer.
 */
const dark: Design = {
  ...light,
  wholeTable: 'color 1, fill 0, outline thin accent',
  headerRow: 'bold, color 1, bottom thin accent',
  unselectedItemWithData: 'color 1, fill 0-5, outline thin 0-15',
  selectedItemWithData: 'color 0, fill accent, outline thin accent-25',
  selectedItemWithNoData: 'color 0-15, fill accent+40, outline thin accent+40',
  hoveredSelectedItemWithData: 'color 0, fill accent-25, outline thin accent-25',
  hoveredSelectedItemWithNoData: 'color 0, fill accent+40, outline thin accent',
};
const black = 1;
/**
 * The number in a name is one more than the place in the list: Light1 has accent 4, Dark2 has 5
 * and Dark6 has 9. With the last two this makes 14 styles, and their order here is the order in
 * which they are listed.
 */
const offered: ReadonlyMap<string, readonly [Design, accent: number]> = new Map([
  ...[4, 5, 6, 7, 8, 9].map((accent, at) => [`SlicerStyleLight${at + 1}`, [light, accent]] as const),
  ...[4, 5, 6, 7, 8, 9].map((accent, at) => [`SlicerStyleDark${at + 1}`, [dark, accent]] as const),
  ['SlicerStyleOther1', [light, black]] as const,
  ['SlicerStyleOther2', [dark, black]] as const,
]);
/**
 * Has to be a key of the map above, since the lookup of last resort relies on finding it.
 */
const usual = 'SlicerStyleLight1';

// The styles of a file

interface StyleElement {
  type: number;
  dxfId: number;
}
interface OwnStyle {
  name: string;
  elements: StyleElement[];
}
interface OwnStyles {
  usual: string | null;
  styles: OwnStyle[];
}
/**
 * An element that lacks its format keeps -1, which is no place in a list of formats, so the
 * element is passed over later.
 */
const ownStyles = new DrawingRecord<OwnStyles>(
  () => ({ usual: null, styles: [] }),
  [text(0, 'usual')],
  [
    list(
      0,
      new DrawingRecord<OwnStyle>(
        () => ({ name: '', elements: [] }),
        [text(0, 'name')],
        [
          list(
            0,
            new DrawingRecord<StyleElement>(
              () => ({ type: 0, dxfId: -1 }),
              [byte(SlicerElementAttribute.Type, 'type'), int32(SlicerElementAttribute.DxfId, 'dxfId')],
            ),
            ({ elements }) => elements,
            ({ elements }, element) => void elements.push(element),
          ),
        ],
      ),
      ({ styles }) => styles,
      ({ styles }, style) => void styles.push(style),
    ),
  ],
);
/**
 * Leads from the number in the file back to the name of the part. An unknown number gives
 * undefined, and its element is left out.
 */
const partNames = new Map(
  Object.entries(ST_slicerStyleType).map(([name, type]) => [type as number, name as SlicerPart]),
);

export const styleRecord = (workbook: Workbook, item: number): Uint8Array | undefined =>
  keptOf(workbook.fileStyles).find((one) => one.item === item)?.bytes;
/** The formats in a list of the styles table, by their places. */
export function formatsIn(workbook: Workbook, item: number): CellXfs[] {
  // Elements point to formats by place, so each item has to be pushed in turn, whatever its kind.
  // Leaving one out would shift those behind it.
  const formats: CellXfs[] = [];
  const list = styleRecord(workbook, item);
  if (!list) return formats;
  const stream = new FT_Stream2(list);
  const input = { stream, result: new DocReadResult() };
  items.read(stream, list.length, (_item, length) => void formats.push(readDxf(input, length)));
  return formats;
}
/** The frame and the header of a style are told by a style of tables with the same name. */
export function frameLook(workbook: Workbook, name: string): { wholeTable?: CellXfs; headerRow?: CellXfs } {
  // Parts that the table style lacks don't become keys, and an unknown name gives an empty object.
  const { wholeTable, headerRow } = workbook.TableStyles.CustomStyles.get(name) ?? {};
  return { ...(wholeTable && { wholeTable: wholeTable.dxf }), ...(headerRow && { headerRow: headerRow.dxf }) };
}

class SlicerStyles {
  /**
   * Looks made from designs are held apart from those of the file, so that asking for one doesn't
   * add its name to the list of names a second time.
   */
  private readonly own = new Map<string, SlicerLook>();
  private readonly presets = new Map<string, SlicerLook>();
  readonly usual: string;

  constructor(workbook: Workbook) {
    const record = styleRecord(workbook, c_oSerStylesTypes.SlicerStyles);
    const read = record && readDrawn(ownStyles, record);
    // The places in slicer styles count in this list, not in the one that table styles use.
    const formats = read ? formatsIn(workbook, c_oSerStylesTypes.ExtDxfs) : [];
    for (const { name, elements } of read?.styles ?? []) {
      // The object is made anew for each call, so the formats of the buttons can be added to it.
      const look: Partial<Record<SlicerPart, CellXfs>> = frameLook(workbook, name);
      for (const { type, dxfId } of elements) {
        const [part, format] = [partNames.get(type), formats[dxfId]];
        if (part && format) look[part] = format;
      }
      this.own.set(name, look);
    }
    // A default that names no known style is ignored in favour of the usual one.
    this.usual = read?.usual && (this.own.has(read.usual) || offered.has(read.usual)) ? read.usual : usual;
  }

  get names(): string[] {
    return [...this.own.keys(), ...offered.keys()];
  }

  get(name: string | null): SlicerLook {
    const wanted = name ?? this.usual;
    // The file's own style is looked up first, so it wins over an offered one of the same name.
    const own = this.own.get(wanted) ?? this.presets.get(wanted);
    if (own) return own;
    const [design, accent] = offered.get(wanted) ?? offered.get(usual)!;
    const look = Object.fromEntries(
      Object.entries(design).map(([part, format]) => [part, formatOfText(format, accent)]),
    ) as SlicerLook;
    // Stored under the wanted name even if that is unknown, so the fallback is worked out once for
    // it, too.
    this.presets.set(wanted, look);
    return look;
  }
}

/**
 * Reading the styles and making the looks happens once for a workbook, and the weak key lets both
 * go together with it.
 */
const known = new WeakMap<Workbook, SlicerStyles>();
export function slicerStylesOf(workbook: Workbook): SlicerStyles {
  const styles = known.get(workbook) ?? new SlicerStyles(workbook);
  known.set(workbook, styles);
  return styles;
}
