import { border_None, border_Single } from '../../base/codes/borders.ts';
import { c_oDashType, type DashName, dashNames } from '../../base/codes/drawing.ts';
import { long, nested } from '../../base/records/kinds.ts';
import type { FieldKind } from '../../base/records/record.ts';
import { emuPerMM } from '../../base/units.ts';
import { formatRecord } from '../base/formatRecord.ts';
import type { ColorContext } from '../colors/colorKinds.ts';
import { type CUniFill, uniFill } from '../fills/CUniFill.ts';
import { CreateNoFillUniFill } from '../fills/createFill.ts';
import { EndArrow, LineJoin } from './lineParts.ts';

/** The width of a line that names none. */
const defaultWidth = 9525;

/** A border of a text document, as far as a line fills it. */
interface BorderLine {
  Unifill?: CUniFill | undefined;
  Size?: number | undefined;
  Value?: number | undefined;
}

/** A line and its copy share one join record: whoever wants another join gives the line a new one. */
const sharedJoin: FieldKind<LineJoin> = { ...nested<LineJoin>(() => LineJoin), copy: (join) => join };

/** How an outline is stroked. */
export class CLn extends formatRecord({
  Fill: uniFill,
  /** The dash pattern: a code of `c_oDashType`. */
  prstDash: long,
  Join: sharedJoin,
  headEnd: nested<EndArrow>(() => EndArrow),
  tailEnd: nested<EndArrow>(() => EndArrow),
  /** Where the stroke lies on the path: a `c_oKweLineAlign`. */
  algn: long,
  cap: long,
  /** A single line, a double one or more: a `c_oKweLineCompound`. */
  cmpd: long,
  /** The width in EMU. */
  w: long,
}) {
  isNoFillLine(): boolean {
    return this.Fill?.isNoFill() ?? false;
  }

  isVisible(): boolean {
    return this.Fill?.isVisible() ?? false;
  }

  getWidthMM(): number {
    return (this.w ?? defaultWidth) / emuPerMM;
  }

  calculate(...context: ColorContext): void {
    this.Fill?.calculate(...context);
  }

  /** A fill without a record says nothing. A line that is not painted has no width, whatever lay below it. */
  override merge(other: CLn | null | undefined): void {
    if (!other) return;
    const { Fill } = this;
    super.merge(other as this);
    if (!other.Fill?.fill) this.Fill = Fill;
    if (other.Join) this.Join = other.Join.createDuplicate();
    if ((other.w ?? undefined) === undefined && other.isNoFillLine()) this.w = 0;
  }

  /** With `saveFormatting` the copy's fill keeps its computed colours and no longer asks a theme. */
  override createDuplicate(saveFormatting = false): this {
    const copy = super.createDuplicate();
    if (saveFormatting) copy.Fill = this.Fill?.saveSourceFormatting();
    return copy;
  }

  /** The join is common where both lines hold the same record, as a line and its copy do. */
  override compare(other: CLn | null | undefined): this | undefined {
    const common = super.compare(other as this);
    if (!common || !other) return undefined;
    common.Fill = this.Fill?.compare(other.Fill);
    common.Join = this.Join === other.Join ? this.Join : undefined;
    common.headEnd = this.headEnd?.compare(other.headEnd);
    common.tailEnd = this.tailEnd?.compare(other.tailEnd);
    return common;
  }

  /** The code of a dash pattern; that of a solid line for an unknown name. */
  GetDashCode(name: string): number {
    return Object.hasOwn(c_oDashType, name) ? c_oDashType[name as DashName] : c_oDashType.solid;
  }

  GetDashByCode(code: number): DashName | undefined {
    return dashNames[code];
  }

  /** Gives a border of a table or a paragraph the line's fill and width. */
  fillDocumentBorder(border: BorderLine): void {
    border.Unifill = this.Fill;
    border.Size = this.getWidthMM();
    border.Value = this.isNoFillLine() ? border_None : border_Single;
  }

  /** A copy with the new id of the picture in the line's fill; null where the map has none for it. */
  reassignImageUrl(ids: Readonly<Record<string, string>>): CLn | null {
    const Fill = this.Fill?.reassignImageUrl(ids);
    if (!Fill) return null;
    const copy = this.createDuplicate();
    copy.Fill = Fill;
    return copy;
  }
}

export const ln: FieldKind<CLn> = { ...nested<CLn>(() => CLn), common: (first, second) => first.compare(second) };

function lineOf(fill: CUniFill, w?: number): CLn {
  const line = new CLn();
  line.Fill = fill;
  line.w = w;
  return line;
}

export const CreateNoFillLine = (): CLn => lineOf(CreateNoFillUniFill());

/** A line of a fill and a width in millimetres; what stands between the two is not used. */
export const CreatePenFromParams = (
  fill: CUniFill,
  _style?: unknown,
  _cap?: unknown,
  _join?: unknown,
  _lineWidth?: unknown,
  width = 0,
): CLn => lineOf(fill, Math.trunc(width * emuPerMM));

/** A line of a width in EMU, for scripts. */
export const builder_CreateLine = (width: number, options: { UniFill: CUniFill }): CLn =>
  lineOf(options.UniFill, width);
