import { LineEndSize, LineEndType } from '../../base/codes/drawing.ts';
import { interfaceRecord } from '../../base/records/interfaceRecord.ts';
import { g_dKoef_mm_to_emu } from '../../base/units.ts';
import { CreateNoFillUniFill, CreateUniFillByUniColor } from '../fills/createFill.ts';
import { CSolidFill } from '../fills/fillKinds.ts';
import { CLn } from '../lines/CLn.ts';
import { EndArrow, LineJoin } from '../lines/lineParts.ts';
import { CorrectUniColor, CreateKweColor, type kwe_CColor } from './kwe_CColor.ts';

export const c_oKweStrokeType = { STROKE_NONE: 0, STROKE_COLOR: 1 } as const;

/** A drawing's outline as the interface shows and chooses it. What is null is not chosen, or differs in a selection. */
export class kwe_CStroke extends interfaceRecord({
  /** A `c_oKweStrokeType`. */
  type: null as number | null,
  /** In millimetres. */
  width: null as number | null,
  color: null as kwe_CColor | null,
  prstDash: null as number | null,
  LineJoin: null as number | null,
  LineCap: null as number | null,
  LineBeginStyle: null as number | null,
  /** One of nine sizes: three times the `LineEndSize` of the width, and that of the length. */
  LineBeginSize: null as number | null,
  LineEndStyle: null as number | null,
  LineEndSize: null as number | null,
  /** A closed outline has no ends. */
  canChangeArrows: false,
  /** The opacity, from 0 to 255. */
  transparent: null as number | null,
}) {}

const sizeCount = 3;

const endStyle = (end: EndArrow | undefined): number => end?.type ?? LineEndType.None;
const endSize = (end: EndArrow | undefined): number =>
  (end?.w ?? LineEndSize.Mid) * sizeCount + (end?.len ?? LineEndSize.Mid);

/** A drawing's outline for the interface, in the colours that were last computed. */
export function CreateKweStroke(line: CLn | null | undefined, canChangeArrows = false): kwe_CStroke {
  const stroke = new kwe_CStroke();
  const fill = line?.Fill?.fill;
  if (!line || !fill) return stroke;
  stroke.canChangeArrows = canChangeArrows;
  if (line.isNoFillLine()) {
    stroke.type = c_oKweStrokeType.STROKE_NONE;
    return stroke;
  }
  stroke.type = c_oKweStrokeType.STROKE_COLOR;
  stroke.color = fill instanceof CSolidFill && fill.color ? CreateKweColor(fill.color) : null;
  stroke.transparent = line.Fill?.transparent ?? null;
  stroke.width = line.w === undefined ? null : line.getWidthMM();
  stroke.prstDash = line.prstDash ?? null;
  stroke.LineJoin = line.Join?.type ?? null;
  stroke.LineCap = line.cap ?? null;
  stroke.LineBeginStyle = endStyle(line.headEnd);
  stroke.LineBeginSize = endSize(line.headEnd);
  stroke.LineEndStyle = endStyle(line.tailEnd);
  stroke.LineEndSize = endSize(line.tailEnd);
  return stroke;
}

function correctedEnd(style: number | null, size: number | null, current: EndArrow | undefined): EndArrow | undefined {
  if (style === null && size === null) return current;
  const end = current?.createDuplicate() ?? new EndArrow();
  end.type = style ?? end.type;
  if (size === null) return end;
  end.w = Math.trunc(size / sizeCount);
  end.len = size % sizeCount;
  return end;
}

/** The drawing's line for what was chosen in the interface, on the basis of the current one, which stays as it is. */
export function CorrectUniStroke(
  chosen: kwe_CStroke | null | undefined,
  current: CLn | null | undefined,
  editorId = 0,
): CLn | null {
  // The opacity alone makes no line.
  const isLine = current || chosen?.color || [chosen?.type, chosen?.width].some((value) => value !== null);
  if (!chosen || !isLine) return current ?? null;
  const line = current?.createDuplicate() ?? new CLn();
  if (chosen.type === c_oKweStrokeType.STROKE_NONE) {
    line.Fill = CreateNoFillUniFill();
    return line;
  }
  if (chosen.color) {
    const old = line.Fill?.fill instanceof CSolidFill ? line.Fill.fill.color : null;
    const color = CorrectUniColor(chosen.color, old, editorId);
    const transparent = line.Fill?.transparent;
    line.Fill = color ? CreateUniFillByUniColor(color) : undefined;
    if (line.Fill) line.Fill.transparent = transparent;
  }
  if (line.Fill && chosen.transparent !== null) line.Fill.transparent = chosen.transparent;
  if (chosen.width !== null) line.w = Math.round(chosen.width * g_dKoef_mm_to_emu);
  line.prstDash = chosen.prstDash ?? line.prstDash;
  line.cap = chosen.LineCap ?? line.cap;
  if (chosen.LineJoin !== null) line.Join = new LineJoin(chosen.LineJoin);
  line.headEnd = correctedEnd(chosen.LineBeginStyle, chosen.LineBeginSize, line.headEnd);
  line.tailEnd = correctedEnd(chosen.LineEndStyle, chosen.LineEndSize, line.tailEnd);
  return line;
}
