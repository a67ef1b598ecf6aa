import {
  c_oKwePageOrientation,
  DocGridKind,
  section_borders_DisplayAllPages,
  section_borders_OffsetFromText,
  section_borders_ZOrderFront,
} from '../../common/base/codes/binary/documentProperties.ts';
import { c_oKweNumberingFormat } from '../../common/base/codes/numberingFormats.ts';
import { byte, double, given, long } from '../../common/base/records/kinds.ts';
import type { FieldKind, GivenField } from '../../common/base/records/record.ts';
import { wordRecord } from '../../common/base/records/wordRecord.ts';
import { g_dKoef_pt_to_mm } from '../../common/base/units.ts';
import { CDocumentBorder, documentBorder } from '../../common/formatting/CDocumentBorder.ts';

const startingWith = <T>(kind: FieldKind<T>, value: T): GivenField<T> => given(kind, () => value);

/** A4. */
export class SectionPageSize extends wordRecord({
  W: startingWith(double, 210),
  H: startingWith(double, 297),
  Orient: startingWith(byte, c_oKwePageOrientation.PagePortrait),
}) {
  /** The number by which printers know the paper that the file was made for, and the sides of that. */
  paper: { readonly code: number; readonly sides: readonly number[] } | null = null;

  /** The shorter side and the longer one. */
  get sides(): number[] {
    return [this.W, this.H].sort((one, other) => one - other);
  }
}

export class SectionPageMargins extends wordRecord({
  Left: startingWith(double, 30),
  /** A negative one holds even where the header is taller. */
  Top: startingWith(double, 20),
  Right: startingWith(double, 15),
  Bottom: startingWith(double, 20),
  /** From the edge of the page to the header and to the footer. */
  Header: startingWith(double, 12.5),
  Footer: startingWith(double, 12.5),
  Gutter: startingWith(double, 0),
}) {}

const border = given(documentBorder, () => new CDocumentBorder());

export class SectionPageBorders extends wordRecord({
  Top: border,
  Left: border,
  Right: border,
  Bottom: border,
  Display: startingWith(byte, section_borders_DisplayAllPages),
  OffsetFrom: startingWith(byte, section_borders_OffsetFromText),
  ZOrder: startingWith(byte, section_borders_ZOrderFront),
}) {}

/** The start that lets page numbers run on from the section before. */
export const continuedNumbering = -1;

export class SectionPageNumType extends wordRecord({
  Start: startingWith(long, continuedNumbering),
  Format: startingWith(long, c_oKweNumberingFormat.Decimal),
  /** The level of the heading whose number stands before that of the page, and what stands between them. */
  ChapStyle: long,
  ChapSep: byte,
}) {}

/** Files count what is between letters in such parts. */
const partsOfPoint = 4096;

/** The grid of a page: lines of text take whole rows of it. */
export class SectionDocGrid extends wordRecord({
  /** One of `DocGridKind`. */
  Type: startingWith(byte, DocGridKind.default),
  /** The height of a row. */
  LinePitch: startingWith(double, 0),
  CharSpace: long,
}) {
  /** The height of a row where lines keep to the grid, else 0. */
  getLinePitch(): number {
    return this.Type === DocGridKind.default ? 0 : Math.max(0, this.LinePitch);
  }

  /** What stands between the squares of East Asian letters; below nothing where they stand closer than they are wide. */
  getCharSpace(): number {
    const isOfLetters = this.Type === DocGridKind.linesAndChars || this.Type === DocGridKind.snapToChars;
    return isOfLetters ? ((this.CharSpace ?? 0) / partsOfPoint) * g_dKoef_pt_to_mm : 0;
  }
}

/** The numbers beside the lines. */
export class SectionLnNumType extends wordRecord({
  /** Only each such line shows its number. */
  CountBy: long,
  /** From the text to the number; unset, it is up to the program. */
  Distance: double,
  /** The number before that of the first line. */
  Start: long,
  Restart: byte,
}) {
  constructor(countBy?: number, distance?: number, start?: number, restart?: number) {
    super();
    this.CountBy = countBy;
    this.Distance = distance;
    this.Start = start;
    this.Restart = restart;
  }

  GetCountBy(): number | undefined {
    return this.CountBy;
  }
  GetDistance(): number | undefined {
    return this.Distance;
  }
  GetStart(): number | undefined {
    return this.Start;
  }
  GetRestart(): number | undefined {
    return this.Restart;
  }
}
