import { c_oKweFill, c_oKweFillGradType, GradPathKind } from '../../base/codes/drawing.ts';
import { interfaceRecord } from '../../base/records/interfaceRecord.ts';
import { CColorMod } from '../colors/CColorModifiers.ts';
import type { CUniColor } from '../colors/CUniColor.ts';
import { CBlipFill, CBlipFillStretch, CBlipFillTile } from '../fills/CBlipFill.ts';
import { CUniFill } from '../fills/CUniFill.ts';
import {
  CGradFill,
  CGrpFill,
  CGs,
  CNoFill,
  CPattFill,
  CSolidFill,
  type FillKind,
  GradLin,
  GradPath,
} from '../fills/fillKinds.ts';
import { g_oUserTexturePresets } from '../presets/g_oUserTexturePresets.ts';
import { CorrectUniColor, CreateKweColor, CreateKweColorByIndex, type kwe_CColor } from './kwe_CColor.ts';

// The fills of drawings as the interface shows and chooses them. What is null is not chosen, or differs in a selection.

/** How a picture fills a shape. */
export const c_oKweFillBlipType = { STRETCH: 1, TILE: 2 } as const;

export class kwe_CFillSolid extends interfaceRecord({ color: null as kwe_CColor | null }) {}

export class kwe_CFillHatch extends interfaceRecord({
  PatternType: null as number | null,
  fgClr: null as kwe_CColor | null,
  bgClr: null as kwe_CColor | null,
}) {}

export class kwe_CFillGrad extends interfaceRecord({
  Colors: null as kwe_CColor[] | null,
  /** Where each colour stands, in thousandths of a percent. */
  Positions: null as number[] | null,
  GradType: null as number | null,
  /** In 60000ths of a degree. */
  LinearAngle: null as number | null,
  LinearScale: null as boolean | null,
  PathType: null as number | null,
}) {}

export class kwe_CFillBlip extends interfaceRecord({
  type: c_oKweFillBlipType.STRETCH as number,
  url: '' as string | null,
  /** One of the textures that the interface offers. */
  texture_id: null as number | null,
}) {}

export type InterfaceFill = kwe_CFillSolid | kwe_CFillHatch | kwe_CFillGrad | kwe_CFillBlip;

export class kwe_CShapeFill extends interfaceRecord({
  /** A `c_oKweFill` number. */
  type: null as number | null,
  fill: null as InterfaceFill | null,
  /** The opacity, from 0 to 255. */
  transparent: null as number | null,
}) {
  /** Fills with the picture of an address. */
  fillBlipFill(url: string, textureType?: number | null): void {
    const picture = new kwe_CFillBlip();
    picture.url = url;
    if (textureType) picture.type = textureType;
    this.type = c_oKweFill.FILL_TYPE_BLIP;
    this.fill = picture;
  }
}

const chosenColor = (color: CUniColor | undefined): kwe_CColor | null => (color ? CreateKweColor(color) : null);

function interfaceFill(fill: FillKind): InterfaceFill | null {
  if (fill instanceof CSolidFill) return Object.assign(new kwe_CFillSolid(), { color: chosenColor(fill.color) });
  if (fill instanceof CPattFill) {
    const { ftype = null, fgClr, bgClr } = fill;
    return Object.assign(new kwe_CFillHatch(), {
      PatternType: ftype,
      fgClr: chosenColor(fgClr),
      bgClr: chosenColor(bgClr),
    });
  }
  if (fill instanceof CGradFill) {
    const { colors, lin, path } = fill;
    return Object.assign(new kwe_CFillGrad(), {
      Colors: colors.map((stop) => CreateKweColor(stop.color)),
      Positions: colors.map(({ pos = 0 }) => pos),
      GradType: path ? c_oKweFillGradType.GRAD_PATH : c_oKweFillGradType.GRAD_LINEAR,
      LinearAngle: lin?.angle ?? null,
      LinearScale: lin?.scale ?? null,
      PathType: path?.path ?? null,
    });
  }
  if (fill instanceof CBlipFill) {
    const type = fill.tile ? c_oKweFillBlipType.TILE : c_oKweFillBlipType.STRETCH;
    return Object.assign(new kwe_CFillBlip(), { type, url: fill.RasterImageId ?? null });
  }
  return null;
}

/** A drawing's fill for the interface, in the colours that were last computed. */
export function CreateKweFill(unifill: CUniFill | null | undefined): kwe_CShapeFill {
  const result = new kwe_CShapeFill();
  if (!unifill) return result;
  result.transparent = unifill.transparent ?? null;
  if (!unifill.fill) return result;
  result.type = unifill.fill.type;
  result.fill = interfaceFill(unifill.fill);
  return result;
}

/** A linear gradient between two places of the palette. */
export function CreateKweGradFillByIndex(first: number, second: number, angle: number): kwe_CShapeFill {
  const gradient = new kwe_CFillGrad();
  gradient.GradType = c_oKweFillGradType.GRAD_LINEAR;
  gradient.LinearAngle = angle;
  gradient.LinearScale = true;
  gradient.Colors = [CreateKweColorByIndex(first), CreateKweColorByIndex(second)];
  gradient.Positions = [0, 100_000];
  const fill = new kwe_CShapeFill();
  fill.type = c_oKweFill.FILL_TYPE_GRAD;
  fill.fill = gradient;
  return fill;
}

/** The current record when it is of the kind, or a new one. */
const start = <T extends FillKind>(current: FillKind | undefined, Class: new () => T): T =>
  current instanceof Class ? (current.createDuplicate() as T) : new Class();

function solidFill(chosen: kwe_CFillSolid | null, current: FillKind | undefined, editorId: number): CSolidFill {
  const fill = start(current, CSolidFill);
  fill.color = CorrectUniColor(chosen?.color, fill.color, editorId) ?? undefined;
  return fill;
}

function patternFill(chosen: kwe_CFillHatch | null, current: FillKind | undefined, editorId: number): CPattFill {
  const fill = start(current, CPattFill);
  fill.ftype = chosen?.PatternType ?? fill.ftype;
  fill.fgClr = CorrectUniColor(chosen?.fgClr, fill.fgClr, editorId) ?? undefined;
  fill.bgClr = CorrectUniColor(chosen?.bgClr, fill.bgClr, editorId) ?? undefined;
  return fill;
}

function gradientFill(chosen: kwe_CFillGrad | null, current: FillKind | undefined, editorId: number): CGradFill {
  const fill = start(current, CGradFill);
  const { Colors, Positions, GradType, LinearAngle, LinearScale, PathType } = chosen ?? new kwe_CFillGrad();
  if (Colors && Positions && Colors.length === Positions.length) {
    const isInPlace = String(fill.colors.map(({ pos }) => pos)) === String(Positions);
    // A gradient that is chosen as a whole has nothing of the one before.
    const former = GradType === null && isInPlace ? fill.colors : [];
    fill.colors = Colors.map((stopColor, i) => {
      const stop = new CGs();
      stop.color = CorrectUniColor(stopColor, null, editorId) ?? undefined;
      // Another colour in the same place lets as much through as the one before.
      const alpha = former[i]?.color?.getModValue('alpha');
      if (alpha !== undefined && stop.color?.getModValue('alpha') === undefined)
        stop.color?.addColorMod(new CColorMod('alpha', alpha));
      stop.pos = Positions[i];
      return stop;
    });
  }
  if (GradType === c_oKweFillGradType.GRAD_LINEAR) {
    const lin = fill.lin?.createDuplicate() ?? new GradLin();
    lin.angle = LinearAngle ?? lin.angle;
    lin.scale = LinearScale ?? lin.scale;
    fill.lin = lin;
    fill.path = undefined;
  } else if (GradType === c_oKweFillGradType.GRAD_PATH) {
    const path = fill.path?.createDuplicate() ?? new GradPath();
    path.path = PathType ?? path.path ?? GradPathKind.circle;
    fill.path = path;
    fill.lin = undefined;
  }
  return fill;
}

/** A chosen texture is repeated unless the choice says otherwise. Another picture is not cropped as the old one was. */
function pictureFill(chosen: kwe_CFillBlip | null, current: FillKind | undefined): CBlipFill {
  const fill = start(current, CBlipFill);
  const texture = chosen?.texture_id === null ? undefined : g_oUserTexturePresets[chosen?.texture_id ?? -1];
  const picture = texture ?? chosen?.url;
  if (picture && picture !== fill.RasterImageId) {
    fill.RasterImageId = picture;
    fill.srcRect = undefined;
    fill.kept = undefined;
  }
  if (chosen?.type === c_oKweFillBlipType.TILE) {
    fill.tile ??= new CBlipFillTile();
    fill.stretch = undefined;
  } else if (chosen?.type === c_oKweFillBlipType.STRETCH) {
    fill.stretch ??= new CBlipFillStretch();
    fill.tile = undefined;
  }
  return fill;
}

/** The drawing's fill for what was chosen in the interface, on the basis of the current one, which stays as it is. */
export function CorrectUniFill(
  chosen: kwe_CShapeFill | null | undefined,
  current: CUniFill | null | undefined,
  editorId = 0,
): CUniFill | null {
  if (!chosen) return current ?? null;
  const result = current?.createDuplicate() ?? new CUniFill();
  const old = result.fill;
  const { type, fill } = chosen;
  if (type === c_oKweFill.FILL_TYPE_NOFILL) result.fill = new CNoFill();
  else if (type === c_oKweFill.FILL_TYPE_GRP) result.fill = new CGrpFill();
  else if (type === c_oKweFill.FILL_TYPE_SOLID) result.fill = solidFill(fill as kwe_CFillSolid | null, old, editorId);
  else if (type === c_oKweFill.FILL_TYPE_PATT) result.fill = patternFill(fill as kwe_CFillHatch | null, old, editorId);
  else if (type === c_oKweFill.FILL_TYPE_GRAD) result.fill = gradientFill(fill as kwe_CFillGrad | null, old, editorId);
  else if (type === c_oKweFill.FILL_TYPE_BLIP) result.fill = pictureFill(fill as kwe_CFillBlip | null, old);
  result.transparent = chosen.transparent ?? result.transparent;
  return result;
}
