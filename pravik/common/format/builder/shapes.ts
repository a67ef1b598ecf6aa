import {
  g_clr_accent1,
  g_clr_accent2,
  g_clr_accent3,
  g_clr_accent4,
  g_clr_accent5,
  g_clr_accent6,
  g_clr_bg1,
  g_clr_bg2,
  g_clr_dk1,
  g_clr_dk2,
  g_clr_lt1,
  g_clr_lt2,
  g_clr_tx1,
  g_clr_tx2,
} from '../../base/codes/schemeColors.ts';
import { KweFormat } from '../../base/namespaces.ts';
import { CreateSchemeUnicolorWithMods, type CUniColor } from '../colors/CUniColor.ts';
import { CBlipFill, CBlipFillStretch, CBlipFillTile } from '../fills/CBlipFill.ts';
import { CUniFill } from '../fills/CUniFill.ts';
import type { CLn } from '../lines/CLn.ts';
import type { CSpPr } from '../shape/CSpPr.ts';
import type { CTheme } from '../theme/CTheme.ts';

// What scripts make drawings of.

/** A shape, as far as its making touches it. */
export interface BuiltShape {
  readonly spPr: CSpPr;
  setParent(parent: object | null): void;
  setWorksheet(worksheet: object): void;
}

/** The tool with which the user draws a new shape. */
interface ShapeTrack {
  track(event: object, x: number, y: number, isBuilder?: boolean): void;
  getShape(isWord: boolean, drawingDocument: object, controller?: object): BuiltShape;
}

interface TrackClass {
  NewShapeTrack: new (
    preset: string,
    x: number,
    y: number,
    theme: CTheme,
    master: null,
    layout: null,
    slide: null,
    page: number,
  ) => ShapeTrack;
}

/** A shape of a preset, made as if the user had drawn it. The size is in millimetres. */
export function builder_CreateShape(
  preset: string,
  width: number,
  height: number,
  fill: CUniFill,
  line: CLn,
  parent: object | null,
  theme: CTheme,
  drawingDocument: object,
  isWord: boolean,
  worksheet?: object | null,
): BuiltShape {
  const { NewShapeTrack } = KweFormat as unknown as TrackClass;
  const track = new NewShapeTrack(preset, 0, 0, theme, null, null, null, 0);
  track.track({}, width, height, true);
  const shape = track.getShape(isWord, drawingDocument);
  shape.setParent(parent);
  if (worksheet) shape.setWorksheet(worksheet);
  shape.spPr.setFill(fill);
  shape.spPr.setLn(line);
  return shape;
}

/** The colours that scripts know by name. */
const colorNames: Readonly<Record<string, number>> = {
  accent1: g_clr_accent1,
  accent2: g_clr_accent2,
  accent3: g_clr_accent3,
  accent4: g_clr_accent4,
  accent5: g_clr_accent5,
  accent6: g_clr_accent6,
  bg1: g_clr_bg1,
  bg2: g_clr_bg2,
  dk1: g_clr_dk1,
  dk2: g_clr_dk2,
  lt1: g_clr_lt1,
  lt2: g_clr_lt2,
  tx1: g_clr_tx1,
  tx2: g_clr_tx2,
};

export const builder_CreateSchemeColor = (name: string): CUniColor =>
  CreateSchemeUnicolorWithMods(Object.hasOwn(colorNames, name) ? colorNames[name]! : g_clr_tx2);

/** A fill with a picture: repeated ("tile"), stretched ("stretch"), or left to whoever draws it. */
export function builder_CreateBlipFill(address: string, kind: string): CUniFill {
  const picture = new CBlipFill();
  picture.setRasterImageId(address);
  if (kind === 'tile') picture.setTile(new CBlipFillTile());
  else if (kind === 'stretch') picture.setStretch(new CBlipFillStretch());
  const fill = new CUniFill();
  fill.setFill(picture);
  return fill;
}
