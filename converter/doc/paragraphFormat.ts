import { paragraphOrder } from '../docx/propertyOrder.ts';
import { type XmlElement, xml } from '../xml/XmlElement.ts';
import type { Bytes } from './Bytes.ts';
import { Properties } from './Properties.ts';
import { beforeChange, type TakeProperty } from './sprms.ts';
import { readTime } from './tables.ts';
import {
  type Attributes,
  type FloatPlace,
  floatPlace,
  longBorder,
  longShading,
  shortBorder,
  shortShading,
  textDirections,
} from './values.ts';

const borderOrder = ['w:top', 'w:left', 'w:bottom', 'w:right', 'w:between', 'w:bar'];

interface Edit {
  readonly author: number;
  readonly date: string | undefined;
}

export interface ParagraphFormat {
  readonly properties: XmlElement | undefined;
  /** The number of tables around the paragraph. */
  readonly depth: number;
  readonly endsInnerCell: boolean;
  readonly endsRow: boolean;
  /** Who changed the properties, and those before. */
  readonly changed?: Edit & { readonly before: XmlElement | undefined };
  /** Who numbered it otherwise, and the number that it had before; nothing for one that had none. */
  readonly renumbered?: (Edit & { readonly before: string | undefined }) | undefined;
}

const flags: Readonly<Record<number, string>> = {
  9221: 'w:keepLines',
  9222: 'w:keepNext',
  9223: 'w:pageBreakBefore',
  9228: 'w:suppressLineNumbers',
  9258: 'w:suppressAutoHyphens',
  9265: 'w:widowControl',
  9267: 'w:kinsoku',
  9268: 'w:wordWrap',
  9269: 'w:overflowPunct',
  9270: 'w:topLinePunct',
  9271: 'w:autoSpaceDE',
  9272: 'w:autoSpaceDN',
  9281: 'w:bidi',
  9287: 'w:snapToGrid',
  9288: 'w:adjustRightInd',
  9314: 'w:suppressOverlap',
  9325: 'w:contextualSpacing',
  9328: 'w:mirrorIndents',
};

const alignments: Readonly<Record<number, string>> = {
  0: 'left',
  1: 'center',
  2: 'right',
  3: 'both',
  4: 'distribute',
  5: 'mediumKashida',
  7: 'highKashida',
  8: 'lowKashida',
  9: 'thaiDistribute',
};
/** Parts the properties before a change from those after it. */
const wall = 9828;
const lineAlignments = ['top', 'center', 'baseline', 'bottom', 'auto'];
const tightWraps = ['none', 'allLines', 'firstAndLastLine', 'firstLineOnly', 'lastLineOnly'];
const frameWraps = ['auto', 'notBeside', 'around', 'none', 'tight', 'through'];
const tabKinds = ['left', 'center', 'right', 'decimal', 'bar', 'left', 'num'];
const tabLeaders = ['none', 'dot', 'hyphen', 'underscore', 'heavy', 'middleDot'];

interface Frame extends FloatPlace {
  width?: number;
  height?: number;
  wrap?: number;
  dropCap?: number;
  across?: number;
  down?: number;
  isLocked?: boolean;
}

class ParagraphReader {
  readonly to = new Properties();
  readonly indents: Attributes = {};
  readonly spacing: Attributes = {};
  readonly frame: Frame = {};
  readonly tabs = new Map<number, Attributes>();
  readonly borders: Record<string, Attributes | undefined> = {};
  /** Which side text is aligned to, as older editions say it: of the page, not of the reading. */
  physicalAlignment: number | undefined;
  isInTable = false;
  depth: number | undefined;
  endsInnerCell = false;
  endsRow = false;
  change: Edit | undefined;
  renumbered: ParagraphFormat['renumbered'];

  firstLine(value: number): void {
    this.indents['w:hanging'] = value < 0 ? -value : undefined;
    this.indents['w:firstLine'] = value < 0 ? undefined : value;
  }

  changeTabs(value: Bytes, hasTolerances: boolean): void {
    const removed = value.u8(0);
    for (let i = 0; i < removed; i++) this.tabs.set(value.i16(1 + i * 2), { 'w:val': 'clear' });
    const at = 1 + removed * (hasTolerances ? 4 : 2);
    const added = value.u8(at);
    for (let i = 0; i < added; i++) {
      const kind = value.u8(at + 1 + added * 2 + i);
      const leader = tabLeaders[(kind >> 3) & 7];
      this.tabs.set(value.i16(at + 1 + i * 2), {
        'w:val': tabKinds[kind & 7] ?? 'left',
        'w:leader': leader === 'none' ? undefined : leader,
      });
    }
  }

  finish(): void {
    const { to, frame } = this;
    const list = (name: string, children: readonly XmlElement[]): void => {
      if (children.length > 0) to.obtain(name).children = [...children];
    };
    if (Object.keys(this.indents).length > 0) to.set('w:ind', this.indents);
    if (Object.keys(this.spacing).length > 0) to.set('w:spacing', this.spacing);
    if (this.physicalAlignment !== undefined) {
      const side = this.physicalAlignment;
      const reading = to.get('w:bidi');
      const isTurned = reading !== undefined && reading.get('w:val') !== '0' && (side === 0 || side === 2);
      to.value('w:jc', alignments[isTurned ? 2 - side : side]);
    }
    list(
      'w:tabs',
      [...this.tabs].sort(([a], [b]) => a - b).map(([place, tab]) => xml('w:tab', { ...tab, 'w:pos': place })),
    );
    list(
      'w:pBdr',
      borderOrder.flatMap((side) =>
        side in this.borders ? [xml(side, this.borders[side] ?? { 'w:val': 'nil' })] : [],
      ),
    );
    if (frame.x || frame.y || frame.width || frame.height || frame.dropCap) this.addFrame();
  }

  private addFrame(): void {
    const { frame } = this;
    const place = floatPlace(frame);
    const height = frame.height ?? 0;
    const dropCap = frame.dropCap ?? 0;
    this.to.set('w:framePr', {
      'w:dropCap': [undefined, 'drop', 'margin'][dropCap & 7],
      'w:lines': dropCap & 7 ? dropCap >> 3 : undefined,
      'w:w': frame.width || undefined,
      'w:h': height & 0x7fff || undefined,
      'w:vSpace': frame.down || undefined,
      'w:hSpace': frame.across || undefined,
      'w:wrap': frameWraps[frame.wrap ?? 0],
      'w:hAnchor': place['horizontalAnchor'],
      'w:vAnchor': place['verticalAnchor'],
      'w:x': place['x'],
      'w:xAlign': place['xWord'],
      'w:y': place['y'],
      'w:yAlign': place['yWord'],
      'w:hRule': height & 0x7fff ? (height & 0x8000 ? 'atLeast' : 'exact') : undefined,
      'w:anchorLock': frame.isLocked ? 1 : undefined,
    });
  }
}

type Apply = (reader: ParagraphReader, value: Bytes) => void;

const indent =
  (name: string): Apply =>
  ({ indents }, value) => {
    indents[name] = value.i16(0);
  };
/** Moves what stands there already, never out of the margin. */
const nest: Apply = ({ indents }, value) => {
  indents['w:left'] = Math.max(Number(indents['w:left'] ?? 0) + value.i16(0), 0);
};
const space =
  (name: string): Apply =>
  ({ spacing }, value) => {
    spacing[name] = value.u16(0);
  };
const automatic =
  (name: string): Apply =>
  ({ spacing }, value) => {
    spacing[name] = value.u8(0);
  };
const border =
  (side: string, read: typeof shortBorder): Apply =>
  ({ borders }, value) => {
    borders[side] = read(value);
  };
const framed =
  (name: 'x' | 'y' | 'width' | 'across' | 'down'): Apply =>
  ({ frame }, value) => {
    frame[name] = value.i16(0);
  };
const noteChange: Apply = (reader, value) => {
  if (value.u8(0)) reader.change = { author: value.u16(1), date: readTime(value.u32(3)) };
};
/** A number as files of the open standard have it: its parts in their kinds, each with the letters behind it. */
const noteNumber: Apply = (reader, value) => {
  if (!value.u8(0) || value.length < 66) return;
  const letters = Array.from(value.letters(66, Math.min(value.u16(64), 31)), (letter) => {
    const level = letter.charCodeAt(0);
    return level < 9 ? `%${level + 1}:${value.u32(28 + 4 * level)}:${value.u8(17 + level)}:` : letter;
  });
  const before = letters.join('') || undefined;
  reader.renumbered = { author: value.u16(2), date: readTime(value.u32(4)), before };
};
const firstLine: Apply = (reader, value) => reader.firstLine(value.i16(0));

const rules: Readonly<Record<number, Apply>> = {
  50751: noteChange,
  50799: noteChange,
  50757: noteNumber,
  9219: (reader, value) => {
    reader.physicalAlignment = value.u8(0);
  },
  9313: (reader, value) => {
    reader.physicalAlignment = undefined;
    reader.to.value('w:jc', alignments[value.u8(0)]);
  },
  9738: ({ to }, value) => {
    const numbering = to.obtain('w:numPr');
    const level = xml('w:ilvl', { 'w:val': Math.min(value.u8(0), 8) });
    numbering.children = [level, ...numbering.all('w:numId')];
  },
  17931: ({ to }, value) => {
    const use = value.u16(0);
    const numbering = to.obtain('w:numPr');
    // Negative ones are of text whose numbers were taken away.
    const number = xml('w:numId', { 'w:val': use < 0x7ff ? use : 0 });
    numbering.children = [...numbering.all('w:ilvl'), number];
  },
  33806: indent('w:right'),
  33885: indent('w:right'),
  33807: indent('w:left'),
  33886: indent('w:left'),
  17936: nest,
  18015: nest,
  33809: firstLine,
  33888: firstLine,
  17493: indent('w:rightChars'),
  17494: indent('w:leftChars'),
  17495: ({ indents }, value) => {
    const letters = value.i16(0);
    indents[letters < 0 ? 'w:hangingChars' : 'w:firstLineChars'] = Math.abs(letters);
  },
  25618: ({ spacing }, value) => {
    const line = value.i16(0);
    const isMultiple = value.u16(2) !== 0 || line === 0;
    spacing['w:line'] = Math.abs(line) || 240;
    spacing['w:lineRule'] = isMultiple ? 'auto' : line < 0 ? 'exact' : 'atLeast';
  },
  42003: space('w:before'),
  42004: space('w:after'),
  17496: space('w:beforeLines'),
  17497: space('w:afterLines'),
  9307: automatic('w:beforeAutospacing'),
  9308: automatic('w:afterAutospacing'),
  50701: (reader, value) => reader.changeTabs(value, false),
  50709: (reader, value) => reader.changeTabs(value, true),
  9238: (reader, value) => {
    reader.isInTable = value.u8(0) !== 0;
  },
  9239: (reader, value) => {
    reader.endsRow = value.u8(0) !== 0;
  },
  26185: (reader, value) => {
    reader.depth = value.i32(0);
  },
  9291: (reader, value) => {
    reader.endsInnerCell = value.u8(0) !== 0;
  },
  9292: (reader, value) => {
    if (value.u8(0)) reader.endsRow = true;
  },
  33816: framed('x'),
  33817: framed('y'),
  33818: framed('width'),
  33839: framed('across'),
  33838: framed('down'),
  9755: ({ frame }, value) => {
    frame.anchors = value.u8(0);
  },
  9251: ({ frame }, value) => {
    frame.wrap = value.u8(0);
  },
  17451: ({ frame }, value) => {
    frame.height = value.u16(0);
  },
  17452: ({ frame }, value) => {
    frame.dropCap = value.u16(0);
  },
  9264: ({ frame }, value) => {
    frame.isLocked = value.u8(0) !== 0;
  },
  25636: border('w:top', shortBorder),
  25637: border('w:left', shortBorder),
  25638: border('w:bottom', shortBorder),
  25639: border('w:right', shortBorder),
  25640: border('w:between', shortBorder),
  26153: border('w:bar', shortBorder),
  50766: border('w:top', longBorder),
  50767: border('w:left', longBorder),
  50768: border('w:bottom', longBorder),
  50769: border('w:right', longBorder),
  50770: border('w:between', longBorder),
  50771: border('w:bar', longBorder),
  17453: ({ to }, value) => to.replace('w:shd', shortShading(value.u16(0))),
  50765: ({ to }, value) => to.replace('w:shd', longShading(value)),
  17466: ({ to }, value) => to.value('w:textDirection', textDirections[value.u16(0)]),
  17465: ({ to }, value) => to.value('w:textAlignment', lineAlignments[value.u16(0)]),
  9792: ({ to }, value) => to.value('w:outlineLvl', Math.min(value.u8(0), 9)),
  9329: ({ to }, value) => to.value('w:textboxTightWrap', tightWraps[value.u8(0)]),
};

/** Reads what a walk through the properties of a paragraph hands over. */
export function readParagraphFormat(style: string | undefined, each: (take: TakeProperty) => void): ParagraphFormat {
  const reader = new ParagraphReader();
  reader.to.value('w:pStyle', style);
  each((code, value) => {
    const flag = flags[code];
    if (flag) reader.to.flag(flag, value.u8(0) !== 0);
    else rules[code]?.(reader, value);
  });
  reader.finish();
  const depth = reader.depth ?? (reader.isInTable ? 1 : 0);
  const before = reader.change && beforeChange(each, wall);
  return {
    properties: reader.to.toXml('w:pPr', paragraphOrder),
    depth: Math.min(Math.max(depth, 0), 20),
    endsInnerCell: reader.endsInnerCell,
    endsRow: reader.endsRow,
    renumbered: reader.renumbered,
    ...(before && { changed: { ...reader.change!, before: readParagraphFormat(style, before).properties } }),
  };
}
