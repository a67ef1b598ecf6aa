import { interfaceRecord } from '../../base/records/interfaceRecord.ts';
import type { kwe_CShadowProperty } from '../effects/kwe_CShadowProperty.ts';
import { CompareUniFill, type CUniFill } from '../fills/CUniFill.ts';
import type { CLn } from '../lines/CLn.ts';
import type { kwe_CPaddings } from './drawingProperties.ts';
import { CreateKweFill, type kwe_CShapeFill } from './fills.ts';
import { CreateKweStroke, type kwe_CStroke } from './strokes.ts';

/** How the text of word art looks. */
export interface TextArtProperties {
  Fill?: CUniFill | null | undefined;
  Line?: CLn | null | undefined;
  /** The name of the preset text warp. */
  Form?: string | null | undefined;
}

/** The same for the interface. */
export class kwe_TextArtProperties extends interfaceRecord({
  Fill: null as kwe_CShapeFill | null | undefined,
  Line: null as kwe_CStroke | null | undefined,
  Form: null as string | null | undefined,
  /** A look that the interface offers as a whole. */
  Style: null as number | null,
}) {}

/** What the interface shows and sets of the selected shapes. What is null is not set, or differs between them. */
export class kwe_CShapeProperty extends interfaceRecord({
  /** The preset geometry. */
  type: null as string | null,
  fill: null as kwe_CShapeFill | null,
  stroke: null as kwe_CStroke | null,
  /** Null takes the shadow away; unset leaves it. */
  shadow: undefined as kwe_CShadowProperty | null | undefined,
  textArtProperties: null as kwe_TextArtProperties | null,
  lockAspect: null as boolean | null,
  /** Where the text stands in the shape: a `VERTICAL_ANCHOR_TYPE_`. */
  verticalTextAlign: null as number | null,
  /** The direction of its lines: an `nVertTT`. */
  vert: null as number | null,
  /** A `text_fit_`: whether the text or the shape gives way. */
  textFitType: null as number | null,
  paddings: null as kwe_CPaddings | null,
  /** The columns of its text, and the millimetres between them. */
  columnNumber: null as number | null,
  columnSpace: null as number | null,
  /** Some kinds of drawings cannot be filled. */
  canFill: null as boolean | null,
  /** The shape is a part of a diagram, which places it. */
  isFromSmartArtInternal: false,
  /** Lines and pictures have no text. */
  canHoldText: false,
}) {}

/** The common part of two texts' looks; null where one has none. */
export function CompareTextArtProperties(
  first: TextArtProperties | null | undefined,
  second: TextArtProperties | null | undefined,
): TextArtProperties | null {
  if (!first || !second) return null;
  return {
    Fill: first.Fill && second.Fill ? CompareUniFill(first.Fill, second.Fill) : undefined,
    Line: first.Line && second.Line ? first.Line.compare(second.Line) : undefined,
    Form: first.Form === second.Form ? first.Form : undefined,
  };
}

/** A drawing, as far as the interface is told about it. */
export interface ShownDrawing {
  /** The fill and the outline as they were last computed. */
  readonly brush?: CUniFill | null;
  readonly pen?: CLn | null;
  getNoChangeAspect(): boolean;
}

export function CreateKweShapeProp(drawing?: ShownDrawing | null): kwe_CShapeProperty {
  const result = new kwe_CShapeProperty();
  if (!drawing) return result;
  result.fill = CreateKweFill(drawing.brush);
  result.stroke = CreateKweStroke(drawing.pen);
  result.lockAspect = drawing.getNoChangeAspect();
  return result;
}

export function CreateKweTextArtProps(look?: TextArtProperties | null): kwe_TextArtProperties | undefined {
  if (!look) return undefined;
  const result = new kwe_TextArtProperties();
  if (look.Fill) result.kwe_putFill(CreateKweFill(look.Fill));
  if (look.Line) result.kwe_putLine(CreateKweStroke(look.Line, false));
  result.kwe_putForm(look.Form);
  return result;
}
