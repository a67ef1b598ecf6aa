import { HorizontalAlignmentCode, stackedLetters } from '../../common/base/codes/cellFormatting.ts';
import { align_Distributed, align_Justify } from '../../common/base/codes/textFormatting.ts';
import { type Keeping, mergeKept } from '../../common/base/records/keptItems.ts';
import { bool, byte, long } from '../../common/base/records/kinds.ts';
import type { AttributeGetter } from '../../common/xml/EasySAXParser.ts';
import { FromXml_ST_HorizontalAlignment, FromXml_ST_VerticalAlignment } from './enumerations.ts';
import { absent, formatPart } from './formatPart.ts';
import { attributesOf, getBoolFromXml, getNumFromXml } from './xmlValues.ts';

const names = ['hor', 'indent', 'RelativeIndent', 'readingOrder', 'shrink', 'angle', 'ver', 'wrap', 'horCode'] as const;
type AlignValues = { [Name in (typeof names)[number]]: Align[Name] };

export class Align extends formatPart({
  /** An `align_…`; null where numbers stand at the end of the cell and texts at its start. */
  hor: absent(byte),
  indent: absent(long),
  RelativeIndent: absent(long),
  /** 0 as the text has it, 1 from left to right, 2 from right to left. */
  readingOrder: absent(long),
  shrink: absent(bool),
  /** Degrees: to 90 upwards, from 91 on downwards less 90, 255 for letters below each other. */
  angle: absent(long),
  ver: absent(byte),
  wrap: absent(bool),
  /** The file's own code where several are one `hor` here. It counts for as long as `hor` is what it stands for. */
  horCode: absent(byte),
}) {
  /** The places that other code knows the properties by. */
  static readonly Properties = {
    Horizontal: 0,
    Indent: 1,
    RelativeIndent: 2,
    ShrinkToFit: 4,
    TextRotation: 5,
    Vertical: 6,
    WrapText: 7,
  } as const;

  constructor(values?: Partial<AlignValues> & Keeping) {
    super();
    if (!values) return;
    for (const name of names) assign(this, name, values[name] ?? null);
    if (values.kept) this.kept = values.kept;
  }

  readAttributes(attributes: AttributeGetter): void {
    const values = attributesOf(attributes);
    const hor = FromXml_ST_HorizontalAlignment(values['horizontal'] ?? '', true);
    if (hor !== null) this.hor = hor;
    const ver = FromXml_ST_VerticalAlignment(values['vertical'] ?? '');
    if (ver >= 0) this.ver = ver;
    this.angle = getNumFromXml(values['textRotation'], this.angle);
    this.indent = getNumFromXml(values['indent'], this.indent);
    this.RelativeIndent = getNumFromXml(values['relativeIndent'], this.RelativeIndent);
    this.readingOrder = getNumFromXml(values['readingOrder'], this.readingOrder);
    if (values['wrapText'] !== undefined) this.wrap = getBoolFromXml(values['wrapText']);
    if (values['shrinkToFit'] !== undefined) this.shrink = getBoolFromXml(values['shrinkToFit']);
  }

  /** An alignment with what either of the two says; this one decides where both do. */
  merge(other: Align): Align {
    const align = new Align(other);
    for (const name of names) if (this[name] !== null) assign(align, name, this[name]);
    if (this.kept) align.kept = mergeKept(other.kept, this.kept);
    return align;
  }

  /** What differs from the other; null where nothing does. */
  getDif(other: Align): Align | null {
    const difference = new Align(this);
    let isSame = !this.kept;
    for (const name of names) {
      if (this[name] === other[name]) assign(difference, name, null);
      else isSame = false;
    }
    return isSame ? null : difference;
  }
}

function assign<Name extends keyof AlignValues>(align: AlignValues, name: Name, value: AlignValues[Name]): void {
  align[name] = value;
}

/** Whether all lines of a text fill their cell, the last one, too. */
export const isDistributed = (align: Align | null): boolean =>
  align?.hor === align_Distributed ||
  (align?.hor === align_Justify && align.horCode === HorizontalAlignmentCode.Distributed);

/** Whether a cell shows its text as often as it has room for it. */
export const isRepeated = (align: Align | null | undefined): boolean =>
  align?.hor === align_Justify && align.horCode === HorizontalAlignmentCode.Fill;

/** The turn of a text in degrees against the clock, or `stackedLetters`. */
export function turnOf(align: Align | null): number {
  const angle = align?.angle ?? 0;
  return angle > 90 && angle !== stackedLetters ? 90 - angle : angle;
}
